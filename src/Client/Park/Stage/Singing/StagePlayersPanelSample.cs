/*
 * Opens the singing contest's windows one by one with sample data. The private Show method adds a
 * crowd, puts four uids on the stage and rates singer 2 before opening the window, whereas
 * ShowEmptyStage opens the list of people without this preparation.
 */
namespace Gallery;

public sealed class StagePlayersPanelSample : Sample
{
    public void ShowPeople() => Show(UIDef.StagePeoplePrefab);

    public void ShowSeats() => Show(UIDef.UIStageActivitySingSeat);

    public void ShowModes() => Show(UIDef.UIStageActivityModeSelect);

    public void ShowVote() => Show(UIDef.UIStageActivityVoteSb);

    public void Grade() => Show(UIDef.UIStageActivityTroopGrade);

    public void ShowFireworks() => Show(UIDef.UIStageActivityTroopFireworks);

    public void ShowBouquet() => Show(UIDef.UIStageActivityTroopHandBouquet);

    public void ShowResults() => Show(UIDef.UIStageActivitySingDetails);

    public void ShowEmptyStage() => UIManager.Instance.OpenPopWindow(UIDef.StagePeoplePrefab);

    private static void Show(string window)
    {
        Crowd.AddPlayers();
        DataManager.Instance.stagePlayers = [1, 2, 3, 4];
        var contest = StageActivityManager.Instance.CurrentStageActivity;
        // This spends one of the contest's 10 votes, so a new contest shows 9 left.
        contest.TryVoteFor(2);
        contest.GetResults(2).Grade = 88;
        UIManager.Instance.OpenPopWindow(window);
    }
}
