namespace Client;

/// <summary>Tells the player that their gobang opponent has left, which ends the game.</summary>
public sealed class SubGameGobangExit : UIPopWindow
{
    public Text title;

    /// <summary>Shows the round's result as the title, because the opponent may leave before the player has seen the result.</summary>
    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var self = SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>()?.GetPlayerInfo(DataManager.Instance.uid);
        if (self is not null && SubGameGobang.GetResultText(self.Result) is { } result) title.Value = result;
    }

    public void OnClickQuit() => App.QuitToGameEntry();
}
