namespace Client;

/// <summary>A window where the contest host chooses how to judge the singers.</summary>
public sealed class StageModeSelectPanel : UIPopWindow
{
    /// <summary>Shows the results, because the singer with the fewest votes has to leave.</summary>
    public void OnClickEliminationMode() => SwitchToWindow(UIDef.UIStageActivitySingDetails);

    public void OnClickScoringMode() => SwitchToWindow(UIDef.UIStageActivityTroopGrade);

    public void OnClickVotingMode() => SwitchToWindow(UIDef.UIStageActivityVoteSb);

    private void SwitchToWindow(string window)
    {
        Close();
        UIManager.Instance.OpenPopWindow(window);
    }
}
