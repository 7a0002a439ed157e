namespace Client;

/// <summary>Manages the current contest, and moves the player to the right place for each phase.</summary>
public sealed partial class ActivityManager : Singleton<ActivityManager>, IOnClear, IStartsWithWorld
{
    private const float PrisonRadius = 13.2f;
    private const float GhostArea = -310;

    public readonly Vector3 prisonPosition = new(45.9f, 2.8f, -186.1f);

    private ActivityBase? currentActivity;
    private UIMsgBox? notice;

    /// <summary>The scene where players gather. This is the stage if it is open and there is no contest, and otherwise the woods.</summary>
    public SceneType Gathering
    {
        get
        {
            // In the park and the pet home, the contest data isn't up to date, so use the scene controller's copy.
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

    private bool IsInGhostChase => GetCurrentActivityType() == ActivityType.GhostChase
        && DataManager.Instance is { activityRole: not ActivityRole.None, activityState: ActivityState.Gaming or ActivityState.Result };

    public void Init()
    {
        EventDispatcher.RemoveListenersOf(this);
        EventDispatcher.Instance.AddListener<long, long>(EventType.HostPlayerUpdate, OnContestHostChanged);
    }

    public ActivityBase? GetCurrentActivity() => currentActivity;

    public ActivityType GetCurrentActivityType() =>
        currentActivity?.activityType ?? (ActivityType)(DataManager.Instance.gameReadyData?.GameType ?? 0);

    public void ChangeActivityState(ActivityState previousState)
    {
        var data = DataManager.Instance;
        var now = data.activityState;
        if (now == ActivityState.None)
        {
            // Let the contest's screen leave the voice room before it closes.
            currentActivity?.Screen?.OnActivityStateChanged(previousState);
            CloseContest();
        }
        else if (currentActivity is null && data.gameReadyData is { } ready)
        {
            currentActivity = ActivityBase.Create((ActivityType)ready.GameType);
            currentActivity?.Init();
        }
        FixPlayerPosition(now, () =>
        {
            currentActivity?.OnActivityStateChanged(previousState);
            EventDispatcher.Instance.DispatchEvent(EventType.ActivityStateChanged, previousState);
            // Don't play the sound for players who join a contest in progress.
            if (previousState == ActivityState.Start && now == ActivityState.Gaming) SoundManager.Instance.Play("begin");
            else if (previousState == ActivityState.Gaming && now == ActivityState.Result) SoundManager.Instance.Play("over");
            // Remove messages about the previous phase, because they are out of date.
            GameManager.Instance.RemoveQuestions<ActivityManager>(_ => true);
            if (notice is { IsAlive: true, m_IsClose: false }) notice.Close();
            ShowActivityStateChangeNotice(previousState, now, data.activityRole);
        });
    }

    /// <summary>Closes all windows of the current contest.</summary>
    public void CloseContest()
    {
        currentActivity?.Clear();
        currentActivity = null;
    }

    /// <summary>Moves the player to the right place for a phase of the contest, which may be in another scene.</summary>
    public void FixPlayerPosition(ActivityState newState, Action? done)
    {
        var isPlayed = newState is ActivityState.Start or ActivityState.Gaming or ActivityState.Result or ActivityState.Show;
        if (newState is ActivityState.None or ActivityState.Ready && DataManager.Instance.stageOpen && Here != SceneType.StageScene)
        {
            GameManager.Instance.SwitchScene(SceneType.StageScene, 0, done);
            return;
        }
        if (isPlayed && Here != SceneType.MainScene)
        {
            GameManager.Instance.SwitchScene(SceneType.MainScene, 0, () => FixPlayerPosition(newState, done));
            return;
        }
        UpdateSceneState();
        if (GameManager.Instance.selfPlayer is { } self) MovePlayerForPhase(self, newState);
        done?.Invoke();
    }

    /// <summary>Shows the haunted woods to the players and the host of a ghost chase, and the normal woods to everyone else.</summary>
    public void UpdateSceneState() => GameManager.Instance.SetGameSceneState(IsInGhostChase ? 2 : 1);

    public bool InPrison(Vector3 position) => Vector3.Distance(position, prisonPosition) <= PrisonRadius;

    public bool InGhostScene(Vector3 position) => position.X <= GhostArea;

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

    /// <summary>Tells the player that they can't leave during a contest. If they can quit it, explains how.</summary>
    public void ShowWhyPlayerMustStay()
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

    /// <summary>Shows a message about the contest as soon as the player is free.</summary>
    internal void Notice(string text) => GameManager.Instance.AskWhenFree(this, () => notice = UIManager.Instance.ShowMsgBox(text, "好的"));

    /// <summary>Asks the player to join a team, unless they have already joined one.</summary>
    internal void AskToJoinTeam(string text) => GameManager.Instance.AskWhenFree(this, () =>
    {
        if (HasJoined()) return;
        notice = UIManager.Instance.ShowMsgBox(text, "好的");
        AutoClose.When(notice, HasJoined);

        static bool HasJoined() => DataManager.Instance.activityRole != ActivityRole.None;
    });

    /// <summary>Tells the player that they are the contest host now, and how to start a contest.</summary>
    private void OnContestHostChanged(long previousHostUid, long newHostUid)
    {
        if (newHostUid == DataManager.Instance.uid) GameManager.Instance.AskWhenFree(EventType.HostPlayerUpdate, () =>
        {
            if (DataManager.Instance.activityRole != ActivityRole.Host || GameManager.Instance.OtherPlayers.Count == 0) return;
            // The previous host may already have opened a contest.
            var firstStep = currentActivity is null ? "先点“办活动”，\n人齐了再点" : "\n人齐了就点";
            var news = $"现在由你来主持：{firstStep}“队伍”里的“开始活动”。\n想和大家一起玩，\n就在聊天里说“我不想主持”。";
            // Close the message if someone else has become the contest host in the meantime.
            AutoClose.When(UIManager.Instance.ShowMsgBox(news, "好的"), () => DataManager.Instance.activityRole != ActivityRole.Host);
        });
    }

    private void MovePlayerForPhase(SelfPlayer self, ActivityState state)
    {
        var data = DataManager.Instance;
        switch (state)
        {
            case ActivityState.None or ActivityState.Start:
            case ActivityState.Ready when Here != SceneType.StageScene:
                if (SelfInGhostScene() || SelfInPrison()) self.FixedMove();
                break;
            case ActivityState.Gaming or ActivityState.Result when !IsInGhostChase:
                if (SelfInGhostScene() || SelfInPrison()) self.FixedMove();
                break;
            case ActivityState.Show when data.gameResultData is { } result:
                if (data.selfTeamID == result.DefeatId) self.BeginPunish();
                else if (SelfInGhostScene()) self.FixedMove();
                break;
        }
    }
}
