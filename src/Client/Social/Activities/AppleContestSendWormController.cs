/*
 * Lists the leading teams and sends a worm to the one the player picks. Each row passes its team
 * ID back to OnClickSend, which closes the window, sends the gift and tracks the ranks. While the
 * window is open, team changes update the counts in the rows, and a phase change closes it.
 */
namespace Client;

/// <summary>A window where the player chooses a team to send a worm to. The worm eats one of the team's apples.</summary>
public sealed class AppleContestSendWormController : UIPopWindow
{
    /// <summary>
    /// The player's own team counts towards this limit. If it is among the first five, four teams
    /// are left to choose from.
    /// </summary>
    private const int SendWormItemCountLimit = 5;
    private const int Worm = 2;

    public RowList list;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        list.Show(
            DataManager.Instance.GetSortedAppleTeamDataList().Take(SendWormItemCountLimit).Select(team => team.Id),
            (row, id) => row.Get<AppleContestSendWormItemController>()!.InitData(this, id));
        EventDispatcher.Instance.AddListener<int>(EventType.ActivityTeamInfoChanged, OnTeamInfoChanged);
        EventDispatcher.Instance.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
    }

    public void OnClickSend(int teamID)
    {
        Close();
        var data = DataManager.Instance;
        if (data.activityState != ActivityState.Gaming)
        {
            Util.ShowFlyText("比赛结束，无法送出虫子");
            return;
        }
        GameService.Instance.SendPlayerGift(teamID, Worm, 1);
        // Ranks start at 1, so index 0 is sent as "1". A team that isn't in the list, such as one
        // without members, gives -1 + 1 = 0.
        var order = data.GetSortedAppleTeamDataList().ConvertAll(team => team.Id);
        var map = new Dictionary<string, string>
        {
            ["self_team_rank"] = (order.IndexOf(data.selfTeamID) + 1).ToString(),
            ["target_team_rank"] = (order.IndexOf(teamID) + 1).ToString(),
            ["team_count"] = order.Count.ToString(),
        };
        if (data.gameStartData is { } start) map["contest_id"] = start.Id.ToString();
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_CONTEST_WORM, map);
    }

    private void OnTeamInfoChanged(int teamID)
    {
        // Only the numbers change. The rows keep the order they had when the window opened, even
        // if the ranking is different now.
        foreach (var row in list.Rows)
            if (row.Get<AppleContestSendWormItemController>() is { } item && item.teamID == teamID) item.UpdateCountNums();
    }

    private void OnActivityStateChanged(ActivityState previousState) => Close();
}
