namespace Client;

/// <summary>Shows a duellist's coins and balloons above their head, for players who watch the duel.</summary>
public sealed partial class PlayerTip
{
    public SceneObject? DuelStateGo;
    public Text? DuelStateCoinText;
    public Text? DuelStateHpText;

    public void ShowDuelState(int coin, int hp)
    {
        if (DuelStateGo is null) return;
        DuelStateGo.IsActive = true;
        DuelStateCoinText?.Value = $"x{coin}";
        DuelStateHpText?.Value = $"x{hp}";
    }

    public void HideDuelState() => DuelStateGo?.IsActive = false;
}
