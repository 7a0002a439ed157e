namespace Client;

/// <summary>A window where the contest host chooses how to judge the singers.</summary>
public sealed class StageModeSelectPanel : UIPopWindow
{
    /// <summary>Shows the results, because the singer with the fewest votes has to leave.</summary>
    public void OnClickEliminationMode() => GoTo(UIDef.UIStageActivitySingDetails);

    public void OnClickScoringMode() => GoTo(UIDef.UIStageActivityTroopGrade);

    public void OnClickVotingMode() => GoTo(UIDef.UIStageActivityVoteSb);

    private void GoTo(string window)
    {
        Close();
        UIManager.Instance.OpenPopWindow(window);
    }
}
