/*
 * Shows the teams before a contest, where the host can add teams and start, and team members can
 * invite others. OnOpened fills the window and adds listeners for team events. Clicks only send
 * requests, and the list is redrawn when an event reports that the teams have changed. The rows
 * receive a team ID and look up the data themselves. The window stays open when the state goes
 * from Ready to Start and closes on any other change, a test that the invitation windows share.
 */
using DefProto;

namespace Client;

/// <summary>A window that shows the teams before a contest. Players can still join and leave them.</summary>
public sealed class AppleContestTeamsInfoController : UIPopWindow
{
    private const int MinTeams = 2;

    public RowList list;
    public Text textTitle;
    public Button btnStart;
    public Button btnAddTeam;
    public Button btnInvitePlayer;
    public SceneObject info;
    public SceneObject nobody;

    /// <summary>
    /// Whether a request for a new team is pending. This blocks further requests until the
    /// request's callback runs or a team is added.
    /// </summary>
    private bool addTeaming;

    private static bool IsHost => DataManager.Instance.activityRole == ActivityRole.Host;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var activity = ActivityManager.Instance.GetCurrentActivity();
        if (activity is not null) textTitle.Value = activity.GetActivityName();
        ShowTeams();
        // During a singing contest, the activity is null, and there are no teams to show.
        info.IsActive = activity is not null;
        nobody.IsActive = activity is null;
        // Only the host can start the contest or add teams, and only if there is an activity.
        btnStart.Object.IsActive = btnAddTeam.Object.IsActive = IsHost && activity is not null;
        // The host can't invite anyone, and neither can a player without a team, whose team ID is
        // 0.
        btnInvitePlayer.Object.IsActive = !IsHost && DataManager.Instance.selfTeamID != 0;
        list.ScrollToStart();
        var events = EventDispatcher.Instance;
        events.AddListener<int, int>(EventType.ActivitySelfTeamChanged, OnSelfTeamChanged);
        events.AddListener<int>(EventType.ActivityTeamInfoChanged, OnTeamInfoChanged);
        events.AddListener<Dictionary<int, Team>>(EventType.ActivityAddTeam, OnTeamsAdded);
        events.AddListener<Dictionary<int, Team>>(EventType.ActivityRemoveTeam, OnTeamsRemoved);
        events.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
    }

    public void OnClickStart()
    {
        // The window closes even if the checks below prevent the start.
        Close();
        var data = DataManager.Instance;
        if (!IsHost || data.activityState != ActivityState.Ready) return;
        // Servers of these two types skip the check of the number of teams, so a contest can be
        // started there with fewer.
        var isFree = ServerInfo.Instance.serverType is ServerType.Dev or ServerType.Define;
        // Only teams with enough members count. With three teams of which one has enough, the
        // count is 1, which is less than 2, so the contest doesn't start.
        if (!isFree && data.teamData.Values.Count(team => team.Players.Count >= Global.TEAM_MEMBER_MIN_COUNT) < MinTeams)
            ShowTooFewTeamsMessage();
        else
        {
            // The callback ignores its arguments and shows the same message as the check above.
            GameService.Instance.GameControl(
                ActivityState.Start, ActivityManager.Instance.GetCurrentActivityType(), null, (_, _) => ShowTooFewTeamsMessage());
        }
    }

    public void OnClickAddTeam()
    {
        if (addTeaming)
        {
            Util.ShowFlyText("正在增加队伍");
            return;
        }
        if (!IsHost || DataManager.Instance.activityState != ActivityState.Ready) return;
        addTeaming = true;
        // Clear the flag here as well as in OnTeamsAdded, because without an added team, that
        // event wouldn't do it and the button would stay blocked.
        GameService.Instance.NewTeam(null, (_, _) => addTeaming = false);
    }

    public void OnClickInvitePlayer()
    {
        // The "or" belongs to the pattern, so the host is excluded in both states.
        if (!IsHost && DataManager.Instance.activityState is ActivityState.Ready or ActivityState.Start)
            UIManager.Instance.ShowSubPopWindow(UIDef.UIAppleContestInvited);
    }

    public void OnClickInfo() => UIManager.Instance.ShowSubPopWindow(UIDef.UIActivityInfo);

    /// <summary>Returns whether the countdown to the contest has just begun.</summary>
    internal static bool HasCountdownJustBegun(ActivityState previousState) =>
        previousState == ActivityState.Ready && DataManager.Instance.activityState == ActivityState.Start;

    private static void ShowTooFewTeamsMessage() => Util.ShowFlyText("可参与队伍太少，无法开始");

    /// <summary>
    /// Pass only the IDs, so that a row can fetch its team's current data again in UpdateTeam
    /// without a new list.
    /// </summary>
    private void ShowTeams() => list.Show(
        DataManager.Instance.GetSortedIdTeamDataList().Select(team => team.Id),
        (row, id) => row.Get<AppleContestTeamsInfoItemController>()!.ShowTeam(id));

    private void OnSelfTeamChanged(int selfTeamID, int lastTeamID)
    {
        // Joining or leaving a team while the window is open changes whether the player can invite
        // others, so repeat the test from OnOpened.
        btnInvitePlayer.Object.IsActive = !IsHost && selfTeamID != 0;
        ShowTeams();
    }

    private void OnTeamInfoChanged(int teamID)
    {
        // Update just the row of this team, because a change within a team neither adds nor
        // removes rows.
        foreach (var row in list.Rows)
            if (row.Get<AppleContestTeamsInfoItemController>() is { } item && item.teamID == teamID) item.UpdateTeam();
    }

    private void OnTeamsAdded(Dictionary<int, Team> addedTeams)
    {
        ShowTeams();
        addTeaming = false;
    }

    private void OnTeamsRemoved(Dictionary<int, Team> removedTeams) => ShowTeams();

    private void OnActivityStateChanged(ActivityState previousState)
    {
        // Teams can still change during the countdown, so going from Ready to Start keeps the
        // window open. Going from Start to Gaming, for example, closes it.
        if (!HasCountdownJustBegun(previousState)) Close();
    }
}
