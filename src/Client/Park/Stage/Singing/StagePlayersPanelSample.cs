namespace Gallery;

public sealed class StagePlayersPanelSample : Sample
{
    public void People() => Show(UIDef.StagePeoplePrefab);

    public void Seats() => Show(UIDef.UIStageActivitySingSeat);

    public void Modes() => Show(UIDef.UIStageActivityModeSelect);

    public void Vote() => Show(UIDef.UIStageActivityVoteSb);

    public void Grade() => Show(UIDef.UIStageActivityTroopGrade);

    public void Fireworks() => Show(UIDef.UIStageActivityTroopFireworks);

    public void Bouquet() => Show(UIDef.UIStageActivityTroopHandBouquet);

    public void Details() => Show(UIDef.UIStageActivitySingDetails);

    public void NobodyThere() => UIManager.Instance.OpenPopWindow(UIDef.StagePeoplePrefab);

    private static void Show(string window)
    {
        Crowd.AddPlayers();
        DataManager.Instance.stagePlayers = [1, 2, 3, 4];
        var contest = StageActivityManager.Instance.CurrentStageActivity;
        contest.Vote(2);
        contest.GetResults(2).Grade = 88;
        UIManager.Instance.OpenPopWindow(window);
    }
}
