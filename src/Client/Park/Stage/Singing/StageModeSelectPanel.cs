namespace Client;

/// <summary>A window where the contest host chooses how to judge the singers.</summary>
public sealed class StageModeSelectPanel : UIPopWindow
{
    /// <summary>Shows the results, so that the contest host sees which singer has the fewest votes.</summary>
    public void OnClickEliminationMode() => SwitchToWindow(UIDef.UIStageActivitySingDetails);

    public void OnClickScoringMode() => SwitchToWindow(UIDef.UIStageActivityTroopGrade);

    public void OnClickVotingMode() => SwitchToWindow(UIDef.UIStageActivityVoteSb);

    private void SwitchToWindow(string window)
    {
        Close();
        UIManager.Instance.OpenPopWindow(window);
    }
}
