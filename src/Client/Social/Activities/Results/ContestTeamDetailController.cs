using DefProto;

namespace Client;

/// <summary>A window with the scores of each member of the player's team.</summary>
public abstract class ContestTeamDetailController : UIPopWindow
{
    public RowList list;
    public Text textTitle;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        ShowTeam();
        EventDispatcher.Instance.AddListener<int>(EventType.ActivityTeamInfoChanged, OnTeamInfoChanged);
        EventDispatcher.Instance.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
    }

    public void OnClickOK() => Close();

    /// <summary>Shows the total scores of the player's team, or zeros if they have no team.</summary>
    private protected abstract void ShowTeamTotals(Team? team);

    /// <summary>Sorts the members of the player's team, best first.</summary>
    private protected abstract IEnumerable<TeamMate> SortMembers(IEnumerable<TeamMate> members);

    private void ShowTeam()
    {
        var team = DataManager.Instance.GetSelfTeamData();
        textTitle.Value = team?.Name ?? "";
        ShowTeamTotals(team);
        list.Show(
            SortMembers(team?.Players ?? Enumerable.Empty<TeamMate>()),
            (row, mate) => row.Get<ContestTeamDetailItemController>()!.ShowMember(mate), mate => mate.PlayerId);
    }

    private void OnTeamInfoChanged(int teamID)
    {
        if (teamID == DataManager.Instance.selfTeamID) ShowTeam();
    }

    private void OnActivityStateChanged(ActivityState previousState) => Close();
}
