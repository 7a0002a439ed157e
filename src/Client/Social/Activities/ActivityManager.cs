namespace Client;

/// <summary>
/// The hosted contest that runs. The server says how far it is; this brings the player to where that needs them, and then
/// lets everybody else know.
/// </summary>
public sealed partial class ActivityManager : Singleton<ActivityManager>, IOnClear, IStartsWithWorld
{
    private const float PrisonRadius = 13.2f;
    private const float GhostArea = -310;

    public readonly Vector3 prisonPosition = new(45.9f, 2.8f, -186.1f);

    private ActivityBase? currentActivity;
    private UIMsgBox? notice;

    /// <summary>Where everybody from the woods is now: at the stage while it is open, unless a contest is played.</summary>
    public SceneType Gathering
    {
        get
        {
            // What the controllers elsewhere have last heard of the woods; the player's own state is not known outside them.
            var data = DataManager.Instance;
            var (isOpen, phase) =
                SceneMan.Instance.GetCurrentSceneController<SceneParkController>() is { } park
                    ? (park.lastStageOpenState, park.lastActState)
                : SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>() is { } home
                    ? (home.lastStageOpenState, home.lastActState)
                : (data.stageOpen, data.activityState);
            var isContest = phase is ActivityState.Start or ActivityState.Gaming or ActivityState.Result or ActivityState.Show;
            return isOpen && !isContest ? SceneType.StageScene : SceneType.MainScene;
        }
    }

    private static SceneType Here => SceneMan.Instance.GetCurrentSceneType();

    private bool PlaysOnHauntedGround => GetCurrentActivityType() == ActivityType.GhostChase
        && DataManager.Instance is { activityRole: not ActivityRole.None, activityState: ActivityState.Gaming or ActivityState.Result };

    public void Init()
    {
        EventDispatcher.Forget(this);
        EventDispatcher.Instance.AddListener<long, long>(EventType.HostPlayerUpdate, OnHostChanged);
    }

    public ActivityBase? GetCurrentActivity() => currentActivity;

    public ActivityType GetCurrentActivityType() =>
        currentActivity?.activityType ?? (ActivityType)(DataManager.Instance.gameReadyData?.GameType ?? 0);

    public void ChangeActivityState(ActivityState last)
    {
        var data = DataManager.Instance;
        var now = data.activityState;
        if (now == ActivityState.None)
        {
            // Its screen has to leave the voice rooms while it is still there.
            currentActivity?.Screen?.OnActivityStateChanged(last);
            Forget();
        }
        else if (currentActivity is null && data.gameReadyData is { } ready)
        {
            currentActivity = ActivityBase.Create((ActivityType)ready.GameType);
            currentActivity?.Init();
        }
        FixPlayerPosition(now, () =>
        {
            currentActivity?.OnActivityStateChanged(last);
            EventDispatcher.Instance.DispatchEvent(EventType.ActivityStateChanged, last);
            // Who comes in the middle of it has missed the whistle.
            if (last == ActivityState.Start && now == ActivityState.Gaming) SoundManager.Instance.Play("begin");
            else if (last == ActivityState.Gaming && now == ActivityState.Result) SoundManager.Instance.Play("over");
            // What was told of the last phase is out of date.
            GameManager.Instance.TakeBack<ActivityManager>(_ => true);
            if (notice is { IsAlive: true, m_IsClose: false }) notice.Close();
            ShowActivityStateChangeNotice(last, now, data.activityRole);
        });
    }

    /// <summary>Closes what shows the contest.</summary>
    public void Forget()
    {
        currentActivity?.Clear();
        currentActivity = null;
    }

    /// <summary>Brings the player to where a phase needs them, through another scene if it has to be.</summary>
    public void FixPlayerPosition(ActivityState now, Action? done)
    {
        var isPlayed = now is ActivityState.Start or ActivityState.Gaming or ActivityState.Result or ActivityState.Show;
        if (now is ActivityState.None or ActivityState.Ready && DataManager.Instance.stageOpen && Here != SceneType.StageScene)
        {
            GameManager.Instance.SwitchScene(SceneType.StageScene, 0, done);
            return;
        }
        if (isPlayed && Here != SceneType.MainScene)
        {
            GameManager.Instance.SwitchScene(SceneType.MainScene, 0, () => FixPlayerPosition(now, done));
            return;
        }
        UpdateSceneState();
        if (GameManager.Instance.selfPlayer is { } self) Place(self, now);
        done?.Invoke();
    }

    /// <summary>Shows the haunted ground to those who play there, and the woods to everybody else.</summary>
    public void UpdateSceneState() => GameManager.Instance.SetGameSceneState(PlaysOnHauntedGround ? 2 : 1);

    public bool InPrison(Vector3 pos) => Vector3.Distance(pos, prisonPosition) <= PrisonRadius;

    public bool InGhostScene(Vector3 pos) => pos.X <= GhostArea;

    public bool SelfInPrison() =>
        Here == SceneType.MainScene && GameManager.Instance.selfPlayer is { } self && InPrison(self.Transform.Position);

    public bool SelfInGhostScene() =>
        Here == SceneType.MainScene && GameManager.Instance.selfPlayer is { } self && InGhostScene(self.Transform.Position);

    public void ShowActivityStateChangeNotice(ActivityState oldState, ActivityState newState, ActivityRole role)
    {
        if (oldState == ActivityState.Unknown) return;
        if (oldState == ActivityState.Ready && newState == ActivityState.None) Notice("主持人已结束当前活动");
        else currentActivity?.ShowActivityStateChangeNotice(oldState, newState, role);
    }

    public void OnClear() { }

    /// <summary>Tells a player who wants to go that the contest needs them, and how they can go nevertheless.</summary>
    public void KeepHere()
    {
        var wayOut = DataManager.Instance switch
        {
            { activityRole: ActivityRole.Host, activityState: ActivityState.Ready } => "\n想现在走，先点“结束”。",
            { activityRole: ActivityRole.Host, activityState: ActivityState.Show } => "\n想现在走，先点“结束惩罚”。",
            { activityRole: ActivityRole.Player, activityState: ActivityState.Ready } => "\n想现在走，先点“队伍”，再点“离开”。",
            _ => "",
        };
        UIManager.Instance.ShowMsgBox("活动中，请稍后再离开。" + wayOut, "好的");
    }

    /// <summary>Tells the player how it goes on, until they have read it or it has gone on again.</summary>
    internal void Notice(string text) => GameManager.Instance.AskWhenFree(this, () => notice = UIManager.Instance.ShowMsgBox(text, "好的"));

    /// <summary>Calls a player to the teams. Who has joined one by then, in its window or a moment ago, needs no call.</summary>
    internal void CallToTeams(string text) => GameManager.Instance.AskWhenFree(this, () =>
    {
        if (IsIn()) return;
        notice = UIManager.Instance.ShowMsgBox(text, "好的");
        AutoClose.When(notice, IsIn);

        static bool IsIn() => DataManager.Instance.activityRole != ActivityRole.None;
    });

    /// <summary>Without their host, all the others would wait for a contest that never begins.</summary>
    private void OnHostChanged(long before, long host)
    {
        if (host == DataManager.Instance.uid) GameManager.Instance.AskWhenFree(EventType.HostPlayerUpdate, () =>
        {
            if (DataManager.Instance.activityRole != ActivityRole.Host || GameManager.Instance.OtherPlayers.Count == 0) return;
            const string News = "现在由你来主持：先点“办活动”，\n人齐了再点“队伍”里的“开始活动”。\n想和大家一起玩，\n就在聊天里说“我不想主持”。";
            // Whoever is away for a while finds that somebody else hosts by now.
            AutoClose.When(UIManager.Instance.ShowMsgBox(News, "好的"), () => DataManager.Instance.activityRole != ActivityRole.Host);
        });
    }

    private void Place(SelfPlayer self, ActivityState state)
    {
        var data = DataManager.Instance;
        switch (state)
        {
            case ActivityState.None or ActivityState.Start:
            case ActivityState.Ready when Here != SceneType.StageScene:
                if (SelfInGhostScene() || SelfInPrison()) self.FixedMove();
                break;
            case ActivityState.Gaming or ActivityState.Result when !PlaysOnHauntedGround:
                if (SelfInGhostScene() || SelfInPrison()) self.FixedMove();
                break;
            case ActivityState.Show when data.gameResultData is { } result:
                if (data.selfTeamID == result.DefeatId) self.BeginPunish();
                else if (SelfInGhostScene()) self.FixedMove();
                break;
        }
    }
}
