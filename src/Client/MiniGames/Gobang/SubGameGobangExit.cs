namespace Client;

/// <summary>The other player has gone; nobody plays alone.</summary>
public sealed class SubGameGobangExit : UIPopWindow
{
    public Text title;

    /// <summary>Whoever goes as soon as a round is decided leaves the other its result.</summary>
    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var self = SubGameManager.Instance.GetCurrentSubGame<SubGameGobang>()?.GetPlayerInfo(DataManager.Instance.uid);
        if (self is not null && SubGameGobang.Describe(self.Result) is { } result) title.Value = result;
    }

    public void OnClickQuit() => App.QuitToGameEntry();
}
