/*
 * Shows the teams as rows, and in the Result state also the winner in a separate place above the
 * usual list content. Subclasses supply the sorted teams and the winner's wording, while the row
 * controllers fill in the scores. Once open, the window follows team and state events: new scores
 * refresh single rows, and the end of the game rebuilds everything.
 */
using DefProto;

namespace Client;

/// <summary>A window that compares the teams of a contest, and shows the winner when it is over.</summary>
public abstract class ContestDetailController : UIPopWindow
{
    public RowList list;
    public ContestDetailItemController winnerTeam;
    public Text textTitle;
    public Text textContestResult;
    public Text textDefeat;
    public SceneObject result;

    /// <summary>All teams that have members, best first.</summary>
    private protected abstract List<Team> Teams { get; }

    /// <summary>
    /// Goes between the team's name and "比赛第一名" in the winner's sentence.
    /// </summary>
    private protected virtual string WinnerPhrase => Name;

    private static string Name => ActivityManager.Instance.GetCurrentActivity()?.GetActivityName() ?? "";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        textTitle.Value = Name;
        ShowTeams();
        EventDispatcher.Instance.AddListener<int>(EventType.ActivityTeamInfoChanged, OnTeamInfoChanged);
        EventDispatcher.Instance.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
    }

    public void OnClickOK() => Close();

    private void ShowTeams()
    {
        var data = DataManager.Instance;
        // Stays null outside the Result state, so result data is ignored while a game runs.
        var outcome = data.activityState == ActivityState.Result ? data.gameResultData : null;
        result.IsActive = outcome is not null;
        // The final results open by themselves, so an accidental click outside the window must not close them.
        CanCloseByMask = outcome is null;
        if (outcome is not null)
        {
            textContestResult.Value =
                data.GetTeamData(outcome.WinnerId) is { } winner ? $"恭喜队伍[{winner.Name}]{WinnerPhrase}比赛第一名。" : "";
            // The team check keeps the defeat text from players without a team, even if selfTeamID
            // happens to equal DefeatId.
            textDefeat.Object.IsActive = outcome.DefeatId == data.selfTeamID && data.GetSelfTeamData() is not null;
            winnerTeam.ShowTeam(outcome.WinnerId);
        }
        // The winner is left out because winnerTeam shows it. Without an outcome, the comparison
        // is with null and keeps every team.
        list.Show(Teams.Select(team => team.Id).Where(id => id != outcome?.WinnerId), (row, id) =>
        {
            var item = row.Get<ContestDetailItemController>()!;
            item.ShowTeam(id);
            item.SetHighlighted(id == data.selfTeamID);
        });
        list.ScrollToStart();
    }

    private void OnTeamInfoChanged(int teamID)
    {
        // Refreshes scores only. Rows keep their order until ShowTeams runs again.
        foreach (var row in list.Rows)
            if (row.Get<ContestDetailItemController>() is { } item && item.teamID == teamID) item.UpdateScores();
    }

    private void OnActivityStateChanged(ActivityState previousState)
    {
        // Only the change from Gaming to Result keeps the window open, now with the outcome.
        if (previousState == ActivityState.Gaming && DataManager.Instance.activityState == ActivityState.Result) ShowTeams();
        else Close();
    }
}
