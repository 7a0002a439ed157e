namespace Client;

/// <summary>Shows a duellist's coins and balloons above their head, for players who watch the duel.</summary>
public sealed partial class PlayerTip
{
    public SceneObject? DuelStateGo;
    public Text? DuelStateCoinText;
    public Text? DuelStateHpText;

    public void ShowDuelState(int coinCount, int balloonCount)
    {
        if (DuelStateGo is null) return;
        DuelStateGo.IsActive = true;
        DuelStateCoinText?.Value = $"x{coinCount}";
        DuelStateHpText?.Value = $"x{balloonCount}";
    }

    public void HideDuelState() => DuelStateGo?.IsActive = false;
}
