/*
 * Runs the screen of a match, driven by game events, by calls such as SetWatingState and by a step
 * after each frame. OnCreate sets up the waiting state and subscribes to the events. OnGameStart
 * stores the end time, which sets the clock in OnAfterFrame going, and OnGameOver shows the
 * closing message. OnGameStart also resets hasShowGameOverTip and LastCountdownTime, with which
 * ShowRemainingTime avoids repeating its effects in every frame.
 */
using DefProto;

namespace Client;

/// <summary>The screen of the fish arena. It shows the remaining time, the energy of the player's fish, and the ranking.</summary>
[RunsAt(RunsAtAttribute.AfterCamera)]
public sealed partial class UIFishIOMain : UITopWindow
{
    private const int EndNotice = 30000;
    private const float EndNoticeTime = 5;
    private const float CountdownTime = 0.8f;
    private const float RebirthTime = 5;

    public Text? RemainTimeText;
    public SceneObject? OperationTipGo;
    public Slider? EnergySlider;
    public SceneObject? WaitingGo;
    public SceneObject? WatchingGo;
    public SceneObject? WaitingSelectGo;
    public AutoDisableEffect? BossComingTipEffect;
    public AutoDisableEffect? ComingGameOverTipEffect;
    public AutoDisableEffect? GameCountdownEffect;
    public SceneObject? GameOverTipGo;
    public UIFishDeathCountdown? PlayerDeathCountdown;
    public SubGameVirtualJoystick Joystick;
    public SceneObject? ChangeFollowFishBtnGo;

    /// <summary>
    /// The whole second that the countdown effect showed last. Only a smaller one plays the effect
    /// again.
    /// </summary>
    private int LastCountdownTime;
    private bool showOperationTip = true;
    private bool hasShowGameOverTip;
    /// <summary>
    /// Server time in milliseconds at which the match ends. While it is 0, before the first start,
    /// the clock isn't updated.
    /// </summary>
    private long gameEndTimestamp;

    private static SubGameFishIO? subGame => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>();

    public void SetWatingState(bool active) => WaitingGo?.IsActive = active;

    public void SetWatchingState(bool active) => WatchingGo?.IsActive = active;

    public void SetChangeFollowFishBtnState(bool active) => ChangeFollowFishBtnGo?.IsActive = active;

    public void ShowBossComingEffect(float seconds) => BossComingTipEffect?.Play(seconds);

    public bool IsBossComingEffectActive() => BossComingTipEffect?.Object.IsActive == true;

    public void OnChangeFollowFishClick() => subGame?.ChangeFollowUid();

    /// <summary>Hides the hint about steering when the player moves the joystick for the first time.</summary>
    public void OnJoystickInput(Vector2 joystickDirection)
    {
        // The threshold applies to the squared length, so it ignores a joystick that is less than
        // 0.00001 from its centre.
        if (!showOperationTip || joystickDirection.LengthSquared() < 1e-10f) return;
        OperationTipGo?.IsActive = showOperationTip = false;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Joystick.joystickOutputEvent += OnJoystickInput;
        SetWatingState(true);
        HideMessages();
        ShowPlayerControls(false);
        RemainTimeText?.Object.Parent?.IsActive = false;
        SetWatchingState(false);
        SetChangeFollowFishBtnState(false);
        RankItemPrefab.Object.IsActive = KillNoticePrefab.Object.IsActive = false;
        FishTipPrefab.Object.IsActive = FishIndictorPrefab.Object.IsActive = false;
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.FishIOGameStart, OnGameStart);
        events.AddListener(EventType.FishIOGameOver, OnGameOver);
        events.AddListener<SCFishIORankPush>(EventType.FishIORankPush, OnRankDataPush);
        events.AddListener<SCFishIOAgainPush>(EventType.FishIOAgainPush, OnAgainPush);
        events.AddListener<FishBase.FishData>(EventType.FishIOFishDeath, OnFishDeath);
        events.AddListener<long, long>(EventType.FishIOKillEvent, OnKillEvent);
    }

    protected override void OnAfterFrame()
    {
        UpdateNamesAndArrows();
        // Without a living fish the slider keeps its last value. An energy of 120 with a capacity
        // of 100 still gives 1.
        if (subGame is { SelfFish: { IsAlive: true } fish } game)
            EnergySlider?.Value = Math.Clamp(fish.fishData.Energy / game.EnergyCapacity, 0, 1);
        // The lower limit of 0 keeps the clock at 00:00 after the end instead of letting it turn
        // negative.
        if (gameEndTimestamp != 0) ShowRemainingTime(Math.Max(gameEndTimestamp - TimeUtil.GetServerTimeStampToMilliseconds_FromCache(), 0));
    }

    protected override void OnDestroy()
    {
        // The joystick can be destroyed before this screen, so check it before unsubscribing.
        if (Joystick.IsAlive()) Joystick.joystickOutputEvent -= OnJoystickInput;
    }

    private void ShowRemainingTime(long millisecondsLeft)
    {
        // Integer division drops fractions: 95,500 ms gives 1 minute and 95 % 60 = 35 seconds,
        // shown as 01:35.
        RemainTimeText?.Value = $"{millisecondsLeft / 60000:D2}:{millisecondsLeft / 1000 % 60:D2}";
        if (millisecondsLeft < EndNotice && !hasShowGameOverTip)
        {
            hasShowGameOverTip = true;
            ComingGameOverTipEffect?.Play(EndNoticeTime);
        }
        // LastCountdownTime is 6 at the start, so the effect first plays when less than 6 seconds
        // are left, showing 5, and then once for each lower number down to 0. If a long frame
        // skips a second, only the newer number appears.
        if (millisecondsLeft / 1000 >= LastCountdownTime) return;
        LastCountdownTime = (int)(millisecondsLeft / 1000);
        if (GameCountdownEffect is not { } countdown) return;
        // The search includes inactive objects because HideMessages leaves the effect switched
        // off.
        countdown.Object.GetBelow<Text>(inactiveToo: true)?.Value = $"{LastCountdownTime}";
        countdown.Play(CountdownTime);
    }

    private void OnGameStart()
    {
        if (subGame is not { GameData: { } data } game) return;
        HideMessages();
        ShowPlayerControls(!game.IsSpector);
        RemainTimeText?.Object.Parent?.IsActive = true;
        gameEndTimestamp = data.EndTime;
        // If the player enters with, say, 20 seconds left, the notice counts as shown already and
        // doesn't play.
        hasShowGameOverTip = data.EndTime - TimeUtil.GetServerTimeStampToMilliseconds() < EndNotice;
        LastCountdownTime = 6;
        // OnRankDataPush builds new rows for this match. The list must be cleared as well, or it
        // would fill destroyed rows.
        foreach (var row in rankItems) row.Object.Destroy();
        rankItems.Clear();
    }

    private void OnGameOver()
    {
        BossComingTipEffect?.Object.IsActive = false;
        // Hide the countdown to the player's next fish, because none appears after the match.
        PlayerDeathCountdown?.Object.IsActive = false;
        GameOverTipGo?.IsActive = true;
    }

    private void OnAgainPush(SCFishIOAgainPush push)
    {
        if (push.SelectedUids.Contains(DataManager.Instance.uid)) WaitingSelectGo?.IsActive = true;
    }

    private void OnFishDeath(FishBase.FishData data)
    {
        // Deaths of other players' fish are ignored here. The countdown takes at most 5 seconds.
        if (data.PlayerId == DataManager.Instance.uid) PlayerDeathCountdown?.Play(RebirthTime);
    }

    private void ShowPlayerControls(bool isVisible)
    {
        // Setting showOperationTip again lets OnJoystickInput hide the hint once more in the next
        // match. For spectators it becomes false, so input changes nothing.
        OperationTipGo?.IsActive = showOperationTip = isVisible;
        Joystick.Object.IsActive = isVisible;
        EnergySlider?.Object.Parent?.IsActive = isVisible;
    }

    /// <summary>
    /// Runs at every start too, because the same screen can serve several matches and may still
    /// show the end of the last one.
    /// </summary>
    private void HideMessages()
    {
        BossComingTipEffect?.Object.IsActive = false;
        ComingGameOverTipEffect?.Object.IsActive = false;
        GameCountdownEffect?.Object.IsActive = false;
        GameOverTipGo?.IsActive = false;
        WaitingSelectGo?.IsActive = false;
        PlayerDeathCountdown?.Object.IsActive = false;
    }
}
