/*
 * Holds what the contests have in common: their main window, invitations, buttons and the notices
 * for changes of phase. Create picks the subclass for an activity type, Init subscribes to team
 * events and opens the window, and Clear undoes both. Phase, role and team are read from
 * DataManager on demand, so this class keeps no copy that could become outdated. Subclasses supply
 * the name, the picture and the type, and can replace the virtual window paths and the start hint.
 */
using ActivityBtnInfo = Client.ActivityManager.ActivityBtnInfo;

namespace Client;

/// <summary>The base class of the contests in the woods, such as the ghost chase.</summary>
public abstract class ActivityBase
{
    private protected const float HintTime = 0.5f;
    private const string Icons = "UI/Common/Textures/";

    /// <summary>
    /// Maps the activity type to its class by creating one instance of each subclass just to read
    /// activityType. Subclasses therefore need a public parameterless constructor without side
    /// effects, and can't be abstract. Two subclasses with the same type would make ToDictionary
    /// throw, and the whole class would then be unusable.
    /// </summary>
    private static readonly Dictionary<ActivityType, Type> kinds = typeof(ActivityBase).Assembly.GetTypes()
        .Where(type => type.IsSubclassOf(typeof(ActivityBase)))
        .ToDictionary(type => ((ActivityBase)Activator.CreateInstance(type)!).activityType);

    private AppleContestInviteeController? inviteeController;

    public abstract ActivityType activityType { get; }

    /// <summary>The screen that stays open during the contest.</summary>
    public UITopWindow? activityUI { get; private set; }

    /// <summary>
    /// Null before the window has opened, after it has died, or if it is of another class, so
    /// callers need just one null check.
    /// </summary>
    internal ActivityBaseUI? Screen => activityUI is { IsAlive: true } open ? open as ActivityBaseUI : null;

    private protected virtual string StartHint => "活动开始啦";

    /// <summary>
    /// The default windows below suit one kind of contest. A contest with its own score panel or
    /// detail windows overrides these paths.
    /// </summary>
    private protected virtual string ScorePanel => UIDef.UIShiningLightScoreInfo;

    private protected virtual string TeamWindow => UIDef.UIShiningLightTeamDetail;

    private protected virtual string ContestWindow => UIDef.UIShiningLightDetail;

    /// <summary>
    /// Gives a new object on each call, which still needs Init. A type without a subclass gives
    /// null.
    /// </summary>
    public static ActivityBase? Create(ActivityType type) =>
        kinds.TryGetValue(type, out var kind) ? (ActivityBase)Activator.CreateInstance(kind)! : null;

    public abstract string GetActivityName();

    public abstract string GetActivityInfoImgPath();

    public virtual void Init()
    {
        // Clear must follow before this object is dropped. Otherwise the dispatcher would go on
        // calling it, and an old contest would still react to invitations.
        EventDispatcher.Instance.AddListener<int, long>(EventType.ActivityInviteeTeam, OnInviteeTeam);
        EventDispatcher.Instance.AddListener(EventType.ActivityRemoveSelfTeam, OnRemoveSelfTeam);
        UIManager.Instance.OpenLevelWindow(UIDef.UIActivityBaseUI, window => activityUI = window);
    }

    public virtual void Clear()
    {
        // Removes both listeners from Init at once, along with any that a subclass has registered
        // for this object.
        EventDispatcher.RemoveListenersOf(this);
        if (inviteeController.IsAlive()) inviteeController.Close();
        if (activityUI is { IsAlive: true } open)
        {
            open.Close();
            open.Release();
        }
        activityUI = null;
    }

    /// <summary>Makes the player stop following others when the contest begins.</summary>
    public virtual void OnActivityStateChanged(ActivityState previousState)
    {
        // Hosts are included, since the check excludes just those without a role. The base method
        // ignores previousState, which is there for overrides.
        if (DataManager.Instance is { activityState: ActivityState.Gaming, activityRole: not ActivityRole.None })
            GameManager.Instance.selfPlayer?.FollowPlayer(null);
    }

    /// <summary>Returns the path of the panel with the scores, or null if there are no scores to show.</summary>
    public string? GetScoreInfoPanelPath(ActivityState state) =>
        DataManager.Instance.selfTeamID > 0 && state is ActivityState.Gaming or ActivityState.Result ? ScorePanel : null;

    /// <summary>
    /// Chooses the buttons by phase and role. In the ready phase a host gets the team list and the
    /// end button, while others get the team list. During the game and the result, a player gets
    /// two buttons, a host gets the contest details, and someone without a role gets none. The
    /// host's case must stay first, because the next one also matches the ready phase.
    /// </summary>
    public List<ActivityBtnInfo> GetActivityBtnInfos()
    {
        var role = DataManager.Instance.activityRole;
        var teams = new ActivityBtnInfo(Icons + "img_icon_see", OnClickTeamInfos, "队伍");
        return DataManager.Instance.activityState switch
        {
            ActivityState.Ready when role == ActivityRole.Host =>
                [teams, new ActivityBtnInfo(Icons + "img_icon_end", OnClickEndActivity, "结束")],
            ActivityState.Ready or ActivityState.Start => [teams],
            ActivityState.Gaming or ActivityState.Result when role != ActivityRole.None =>
            [
                .. role == ActivityRole.Player
                    ? [new ActivityBtnInfo(Icons + "img_icon_team_details", OnClickTeamDetails, "我的队")]
                    : Array.Empty<ActivityBtnInfo>(),
                new ActivityBtnInfo(Icons + "img_icon_contest_details", OnClickContestDetails, "战况"),
            ],
            _ => [],
        };
    }

    /// <summary>
    /// Matches the exact step from one phase to the next together with the role. Steps that aren't
    /// listed, such as a jump from ready straight to the game, show nothing.
    /// </summary>
    public void ShowActivityStateChangeNotice(ActivityState oldState, ActivityState newState, ActivityRole role)
    {
        var data = DataManager.Instance;
        switch (oldState, newState, role)
        {
            case (ActivityState.None, ActivityState.Ready, ActivityRole.None):
                ActivityManager.Instance.AskToJoinTeam(
                    $"主持人已开启活动，大家一起组队玩耍吧。队伍达到{Global.TEAM_MEMBER_MIN_COUNT}人才可参与活动。\n"
                    + "想换个玩法或自己来主持，在聊天里跟主持人说一声。");
                break;
            // Warns just the members of a team that is too small. With a minimum of 3, a team of 2
            // gets the notice and a team of 3 doesn't. Missing team data doesn't match either.
            case (ActivityState.Ready, ActivityState.Start, ActivityRole.Player)
                when data.GetSelfTeamData() is { Players.Count: < Global.TEAM_MEMBER_MIN_COUNT }:
                ActivityManager.Instance.Notice("活动即将开始，您所在队伍人数不足3人，将无法参与活动，请及时调整队伍。");
                break;
            case (ActivityState.Ready, ActivityState.Start, ActivityRole.None):
                ActivityManager.Instance.AskToJoinTeam($"活动即将开始，请尽快组队。队伍达到{Global.TEAM_MEMBER_MIN_COUNT}人才可参与活动。");
                break;
            // The role doesn't matter here, because the return to the ready phase delays the start
            // for everybody.
            case (ActivityState.Start, ActivityState.Ready, _):
                Util.ShowFlyText("有人离开了，人数不够，等队伍凑齐再开始", 3);
                break;
            case (ActivityState.Start, ActivityState.Gaming, ActivityRole.Player):
                Util.ShowFlyText(StartHint);
                break;
            // The details go through AskWhenFree instead of opening directly, since the contest
            // can end while the player is busy with something else.
            case (ActivityState.Gaming, ActivityState.Result, ActivityRole.Player or ActivityRole.Host):
                GameManager.Instance.AskWhenFree(ActivityManager.Instance, OnClickContestDetails);
                break;
            // Without a result the winner is null, which equals no team number, so nobody is told
            // that they won.
            case (ActivityState.Result, ActivityState.Show, ActivityRole.Player) when data.selfTeamID == data.gameResultData?.WinnerId:
                Util.ShowFlyText("已免费赠送您锤子道具，可以点击失败玩家使用");
                break;
            case (ActivityState.Show, ActivityState.Ready, ActivityRole.Player):
                ActivityManager.Instance.Notice("惩罚结束，可以开始下一轮活动啦。");
                break;
            case (ActivityState.Show, ActivityState.Ready, ActivityRole.None):
                ActivityManager.Instance.Notice("上一轮活动已结束，现在可以参与下一轮活动啦。");
                break;
        }
    }

    public void OnClickTeamInfos() => UIManager.Instance.OpenPopWindow(UIDef.UIAppleContestTeamsInfo);

    public void OnClickTeamDetails() => UIManager.Instance.OpenPopWindow(TeamWindow);

    public void OnClickContestDetails() => UIManager.Instance.OpenPopWindow(ContestWindow);

    /// <summary>
    /// Answer 0 is the first label, which confirms. The contest ends by asking the server for the
    /// phase None; nothing is changed locally here.
    /// </summary>
    public void OnClickEndActivity() => UIManager.Instance.ShowMsgBox("结束比赛将会通知家族成员离开星屿家苑，是否结束？", "结束|取消", answer =>
    {
        if (answer is 0) GameService.Instance.GameControl(ActivityState.None, ActivityType.Default);
    });

    private void OnInviteeTeam(int teamId, long inviterUid)
    {
        // An open invitation list adds new invitations by itself.
        if (inviteeController is { IsAlive: true, Object.IsDying: false }) return;
        // Also reached while an earlier list is being destroyed, as that one can't take new
        // invitations any more. The callback stores the new window, so that the next invitation
        // finds it open.
        UIManager.Instance.OpenLevelWindow(
            UIDef.UIAppleContestInvitee, window => inviteeController = window as AppleContestInviteeController,
            new AppleContestInviteeController.Arg(teamId, inviterUid));
    }

    private void OnRemoveSelfTeam() => Util.ShowFlyText("你的队伍已解散，快去加入其它队伍吧");
}
