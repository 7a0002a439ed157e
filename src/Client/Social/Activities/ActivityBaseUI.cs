/*
 * Keeps the contest screen in step with the contest data through events. Opening it registers the
 * listeners, and each phase change then runs OnActivityStateChanged, which refreshes voice,
 * punishment panel, team banners, text, score panel and camera in turn. The refresh methods work
 * out what to show from DataManager each time, so they can run again without harm. Close, OnClosed
 * and OnDestroy all end in OnClosed, where isOpen lets the cleanup run once per opening.
 */
using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>The screen that stays open during a contest, with the time, the scores, and buttons for the losers' punishment.</summary>
public sealed partial class ActivityBaseUI : UITopWindow
{
    public Button passButton;
    public Button endButton;
    public PunishVoiceBannerController winnerBanner;
    public PunishVoiceBannerController loserBanner;
    public SceneObject punishPanel;
    public SceneObject wayOut;
    public SceneObject scoreInfoContainer;

    private VoiceBannerController? teamVoiceBanner;
    private SceneObject? scoreInfo;
    /// <summary>
    /// The path that scoreInfo was loaded from. UpdateTeamInfoScoreState compares it with the path
    /// for the new phase, so both fields must change together.
    /// </summary>
    private string? scoreInfoPath;
    private bool lastMicStatus;
    private bool isOpen;

    private static VoiceRoomManager Rooms => VoiceRoomManager.Instance;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        isOpen = true;
        // The banners and the panel start hidden, and the handlers registered below show them when
        // the phase and role call for it.
        winnerBanner.Close();
        loserBanner.Close();
        punishPanel.IsActive = false;
        var events = EventDispatcher.Instance;
        events.AddListener<ActivityState>(EventType.ActivityStateChanged, OnActivityStateChanged);
        events.AddListener(EventType.ActivityRoleChanged, RefreshActivityPunishPanel);
        events.AddListener(EventType.ActivityRoleChanged, RefreshShowText);
        events.AddListener<int, int>(EventType.ActivitySelfTeamChanged, OnActivitySelfTeamChanged);
        events.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
        events.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
        var data = DataManager.Instance;
        // Join the team's voice room. During the losers' punishment, all teams use a shared room instead.
        if (data.activityState != ActivityState.Show) OnActivitySelfTeamChanged(data.selfTeamID, 0);
    }

    public override void Close() => OnClosed();

    public override void OnClosed()
    {
        if (!isOpen) return;
        // Cleared before the rest of the cleanup, so that a nested call to Close or OnClosed
        // returns at once.
        isOpen = false;
        base.OnClosed();
        winnerBanner.Close();
        loserBanner.Close();
        GlobalHostVoice.Instance?.EnalbePunishVoice(false);
        ClearTeamVoiceBanner();
    }

    public void OnActivityStateChanged(ActivityState previousState)
    {
        // Voice and camera need the previous phase because they depend on which phase was left,
        // while the other steps read just the current data.
        RefreshStateVoice(previousState);
        RefreshActivityPunishPanel();
        RefreshActivityVoiceBanner();
        RefreshShowText();
        UpdateTeamInfoScoreState();
        RefreshStateCamera(previousState);
    }

    public void OnClickPassButton()
    {
        var data = DataManager.Instance;
        // The pattern turns away missing show data as well as a vote already cast, so show is not
        // null below.
        if (data.activityRole != ActivityRole.Player || data.gameShowData is not { Voted: false } show) return;
        GameService.Instance.ShowVote();
        // Marked here without waiting for a reply, so a second click fails the check above and
        // RefreshActivityPunishPanel keeps the button disabled.
        show.Voted = true;
        passButton.IsInteractable = false;
    }

    public void OnClickEndButton()
    {
        if (DataManager.Instance.activityRole != ActivityRole.Host) return;
        UIManager.Instance.ShowMsgBox("结束惩罚，进入下一轮的准备阶段？", "结束|取消", answer =>
        {
            // The answer 0 is the first option, “结束”. Any other answer, including null, leaves the
            // punishment running.
            if (answer is not 0) return;
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_CONTEST_SHOW_OVER, GetPunishmentTrackingData());
            GameService.Instance.GameControl(ActivityState.Ready, ActivityManager.Instance.GetCurrentActivityType());
        });
    }

    protected override void OnFrame() => UpdateShowText();

    protected override void OnDestroy() => OnClosed();

    /// <summary>
    /// An entry is added only if its data exists. With show data of Cur 3 and Max 10 but no start
    /// data, the map has show_score "3" and show_max_score "10" but no contest_id.
    /// </summary>
    private static Dictionary<string, string> GetPunishmentTrackingData()
    {
        var data = DataManager.Instance;
        var map = new Dictionary<string, string>();
        if (data.gameStartData is { } start) map["contest_id"] = $"{start.Id}";
        if (data.gameReadyData is { } ready) map["contest_type"] = $"Type{ready.GameType}";
        if (data.gameShowData is { } show) (map["show_score"], map["show_max_score"]) = ($"{show.Cur}", $"{show.Max}");
        return map;
    }

    private void RefreshActivityPunishPanel()
    {
        var data = DataManager.Instance;
        var isShow = data.activityState == ActivityState.Show && data.activityRole != ActivityRole.None;
        // Without a result, DefeatId is null and the comparison is false, so nobody counts as a
        // loser yet.
        var hasLost = data.selfTeamID == data.gameResultData?.DefeatId;
        wayOut.IsActive = isShow && hasLost;
        // The panel is also active in Ready and Start, for every role, but isShow is false then
        // and both buttons stay hidden.
        punishPanel.IsActive = isShow || data.activityState is ActivityState.Ready or ActivityState.Start;
        if (!punishPanel.IsActive) return;
        var isHost = data.activityRole == ActivityRole.Host;
        endButton.Object.IsActive = isShow && isHost;
        // Besides the winners, players of teams that neither won nor lost get this button too.
        passButton.Object.IsActive = isShow && !isHost && !hasLost;
        passButton.IsInteractable = data.gameShowData is not { Voted: true };
    }

    private void RefreshActivityVoiceBanner()
    {
        var data = DataManager.Instance;
        // Spectators, and participants without a result yet, fall through to the code that closes
        // the banners.
        if (data.activityState == ActivityState.Show && data.activityRole != ActivityRole.None && data.gameResultData is { } result)
        {
            winnerBanner.Init(data.GetTeamPlayerData(result.WinnerId) ?? [], result.WinnerId);
            loserBanner.Init(data.GetTeamPlayerData(result.DefeatId) ?? [], result.DefeatId);
            GlobalHostVoice.Instance?.EnalbePunishVoice(true);
            return;
        }
        winnerBanner.Close();
        loserBanner.Close();
        GlobalHostVoice.Instance?.EnalbePunishVoice(false);
    }

    private void UpdateTeamInfoScoreState()
    {
        var path = ActivityManager.Instance.GetCurrentActivity()?.GetScoreInfoPanelPath(DataManager.Instance.activityState);
        // Phases that share a panel keep the loaded one. Two null paths also match, so nothing
        // happens while there is no panel to show.
        if (path == scoreInfoPath) return;
        Util.DestroySceneObject(scoreInfo);
        scoreInfo = path is null ? null : ResourceManager.Instance.LoadSceneObject(path);
        scoreInfoPath = path;
        scoreInfo?.SetParent(scoreInfoContainer);
    }

    private static void RefreshStateCamera(ActivityState previousState)
    {
        var data = DataManager.Instance;
        if (data.activityRole == ActivityRole.None) return;
        var hasLost = data.selfTeamID == data.gameResultData?.DefeatId;
        if (data.activityState == ActivityState.Show)
        {
            // The losers are left out because they are in the prison themselves. The same test
            // guards StopWatchingPrison below, so the two calls stay paired.
            if (!hasLost) CameraController.Instance?.WatchPrison();
            GameManager.Instance.selfPlayer?.BeginPunish();
        }
        else if (previousState == ActivityState.Show && data.activityState == ActivityState.Ready)
        {
            if (!hasLost) CameraController.Instance?.StopWatchingPrison();
            GameManager.Instance.selfPlayer?.EndPunish();
        }
    }
}
