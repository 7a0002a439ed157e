namespace Client;

/// <summary>How the singers are judged.</summary>
public sealed class StageModeSelectPanel : UIPopWindow
{
    /// <summary>Whoever has the fewest votes goes: the host sees how they stand.</summary>
    public void OnClickEliminationMode() => GoTo(UIDef.UIStageActivitySingDetails);

    public void OnClickScoringMode() => GoTo(UIDef.UIStageActivityTroopGrade);

    public void OnClickVotingMode() => GoTo(UIDef.UIStageActivityVoteSb);

    private void GoTo(string window)
    {
        Close();
        UIManager.Instance.OpenPopWindow(window);
    }
}
