/*
 * Drives a machine's displays, lamp and held ball from the states that ParkDataManager dispatches.
 * OnStart registers the listeners, OnPlayed starts a game with Play or ends it with Over, and
 * OnFrame refreshes the countdown in between. The field currentUid ties these together: it is 0
 * while nobody plays, and the score and countdown stay blank then, so it has to be set before
 * those displays are updated. UIBasketballMachine follows the throws through shotCallback and
 * shotEndCallback.
 */
using DefProto;

namespace Client;

/// <summary>A basketball machine in the park. It shows the current player's throws and score, and the record.</summary>
public sealed partial class BasketballMachine : Component, IHasInteractiveTip
{
    public const float DefaultSpeedUp = 0.1f;

    private const int ServerIdBase = 12000;
    /// <summary>
    /// Local ids have to stay below this number, because ServerIdToLocalId keeps only the
    /// remainder.
    /// </summary>
    private const int MachinesPerKind = 1000;
    private const float lampDurtaion = 2;
    private const string HeldBall = "Assets/Art_Demo/Environment/Basketball/Prefabs/Basketball_01.prefab";
    private const string Cheer = "Assets/Art_Demo/Environment/Basketball/Sound/cheer.mp3";

    public int localId;

    /// <summary>Where the player stands at the machine, and which way they look.</summary>
    public SceneObject palyingPosObj;

    /// <summary>The point from which thrown balls start to fly.</summary>
    public SceneObject shotPointObj;

    /// <summary>An obstacle that keeps missed balls out of the hoop.</summary>
    public SceneObject reboundObj;
    public GoalArea goalArea;
    public Particles goalParticle;
    public Animator net;
    public Animator lamp;
    public TextInWorld bestName;
    public TextInWorld bestScore;
    public TextInWorld currentScore;
    public TextInWorld currentCountDown;

    private long currentUid;
    /// <summary>
    /// Server time in milliseconds at which play begins, or 0 without a game. It can lie in the
    /// future while players get ready.
    /// </summary>
    private long countDownBeginTime;
    /// <summary>
    /// The length of the game in whole seconds, unlike the millisecond times around it.
    /// </summary>
    private int countDown;
    /// <summary>
    /// The RealNow time at which the lamp began to flash, or 0 when OnFrame has nothing to switch
    /// off.
    /// </summary>
    private double lampBeginTime;
    /// <summary>
    /// The state from the start of the game. Over compares its record with the final one to see
    /// whether it was beaten.
    /// </summary>
    private BasketballMachineState? oldBest;
    private SceneObject? basketball;

    public IEnumerable<(SceneObject Thing, string Type)> Tips => [(palyingPosObj, Global.TAG_BasketballMachine)];

    public int ServerId => LocalIdToServerId(localId);

    /// <summary>How much faster the aiming cursor gets with each hit. For example, 0.1 adds 10% of its normal speed.</summary>
    [NotASetting]
    public float SpeedUp { get; set; } = DefaultSpeedUp;

    /// <summary>Runs when a throw begins.</summary>
    [NotASetting]
    public Action? shotCallback { get; set; }

    /// <summary>
    /// Runs when a throw is over. UIBasketballMachine uses it to start the cursor again.
    /// </summary>
    [NotASetting]
    public Action? shotEndCallback { get; set; }

    /// <summary>
    /// The check for 0 keeps an idle machine from matching a local uid that is itself 0.
    /// </summary>
    private bool IsOwnGame => currentUid != 0 && currentUid == DataManager.Instance.uid;

    /// <summary>
    /// For example, local id 3 becomes 12003, and ServerIdToLocalId turns 12003 back into 3.
    /// </summary>
    public static int LocalIdToServerId(int id) => id + ServerIdBase;

    public static int ServerIdToLocalId(int id) => id % MachinesPerKind;

    protected override void OnStart()
    {
        var events = EventDispatcher.Instance;
        events.AddListener<BasketballMachineState, BasketballMachineState>(EventType.BasketballMachineBestChange, OnBestChange);
        events.AddListener<BasketballMachineState, BasketballMachineState>(EventType.BasketballMachinePlayed, OnPlayed);
        events.AddListener<BasketballMachineState, BasketballMachineState>(EventType.BasketballMachineShot, OnShot);
        goalArea.SetGoalAction(OnHitGoal);
        UpdateBestScore(ParkDataManager.Instance.GetBasketballMachineState(localId));
        UpdateCurrentScore(0);
        UpdateCurrentCountDown(0);
    }

    protected override void OnFrame()
    {
        var now = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        // Counts down from the server's clock, so a slow frame causes no drift. With a 60-second
        // game, 1500 ms after the start gives 60 - 1 = 59. The result stops at 0 if the game runs
        // past its deadline.
        if (countDownBeginTime > 0 && now >= countDownBeginTime)
            UpdateCurrentCountDown(Math.Max(0, countDown - (int)((now - countDownBeginTime) / 1000f)));
        if (lampBeginTime == 0 || World.Time.RealNow - lampBeginTime < lampDurtaion) return;
        lamp.Play("Idle");
        lampBeginTime = 0;
    }

    private static string FormatTwoDigits(int number) => number.ToString("D2");

    private bool IsFromThisMachine(BasketballMachineState state) => ServerIdToLocalId(state.Id) == localId;

    private void OnBestChange(BasketballMachineState? previousState, BasketballMachineState state)
    {
        // During a game the old record stays on display. Over shows the new one when the game
        // ends.
        if (IsFromThisMachine(state) && currentUid == 0) UpdateBestScore(state);
    }

    private void OnPlayed(BasketballMachineState? previousState, BasketballMachineState state)
    {
        if (!IsFromThisMachine(state)) return;
        // A player in the previous state means that their game has just ended. Otherwise the
        // machine was free and a game begins.
        if (previousState is { CurPlayerUid: not 0 }) Over(previousState, state);
        else Play(state);
    }

    private void Play(BasketballMachineState state)
    {
        // Set this first, because the score and countdown displays stay blank while it is 0.
        currentUid = state.CurPlayerUid;
        // Derives the start from the deadline. A deadline of 163000 and a duration of 60000 give
        // 103000, and until then the display shows "00".
        countDownBeginTime = state.GameOverDeadline - state.GameDuration;
        countDown = (int)(state.GameDuration / 1000);
        UpdateCurrentCountDown(0);
        UpdateCurrentScore(state.CurScore);
        UpdateBestScore(state);
        reboundObj.IsActive = true;
        // Without the player in the scene, the displays still run, but there is nobody to place or
        // to hand a ball.
        if (GameManager.Instance.GetPlayer(currentUid) is not { } player) return;
        if (player is SelfPlayer self) PlacePlayerAtMachine(self);
        // Animate the player even when they are out of view, because the animation releases the ball.
        else if (player is OtherPlayer other) other.SetLimitOptimizeState(true);
        GiveBall(player);
        player.EnterBasketballIdle();
        oldBest = state;
    }

    private void PlacePlayerAtMachine(SelfPlayer self)
    {
        var stand = palyingPosObj.Transform;
        self.ForceSetPosition(stand.Position);
        self.ForceSetRotation(stand.Angles.Y);
        // Look down a little, so that the player's name doesn't cover the net.
        CameraController.Instance?.LookForward(stand.Forward, 8);
    }

    private void GiveBall(Player player)
    {
        if (player.avatarBasketballObj is not { } hand || ResourceManager.Instance.LoadSceneObject(HeldBall) is not { } ball) return;
        // Attach the ball before resetting its transform, because the values below are relative to
        // the hand.
        ball.SetParent(hand);
        ball.Transform.LocalPosition = default;
        ball.Transform.LocalRotation = Quaternion.Identity;
        ball.Transform.LocalScale = Vector3.One;
        basketball = ball;
        // The ball appears in the hand again when the player returns to the idle pose.
        player.shootIdleAction = () => SetHeldBallVisible(true);
    }

    private void SetHeldBallVisible(bool isVisible)
    {
        // The player's action can outlive the ball, so check that it still exists.
        if (basketball.IsAlive()) basketball.IsActive = isVisible;
    }

    private void Over(BasketballMachineState previousState, BasketballMachineState state)
    {
        (countDownBeginTime, countDown, SpeedUp) = (0, 0, DefaultSpeedUp);
        // Look up the player while currentUid still holds their uid. It is cleared further down.
        if (GameManager.Instance.GetPlayer(currentUid) is { } player)
        {
            (player.shootAction, player.shootIdleAction) = (null, null);
            player.ExitBasketballIdle();
            if (player is OtherPlayer other) other.SetLimitOptimizeState(false);
        }
        // Celebrates only on the screen of the player who set the record. The final record has to
        // exceed the one from the start of the game and carry their nickname. If oldBest is null,
        // the comparison is false and nothing is celebrated.
        if (previousState.CurPlayerUid == DataManager.Instance.uid
            && oldBest?.BestScore < state.BestScore
            && state.BestScoreOwnerName == GameManager.Instance.selfPlayer?.playerData.nick_name)
        {
            Util.ShowFlyText("恭喜您打破得分记录!", 3);
            FlashLamp();
            PlaySound(Cheer);
        }
        Util.DestroySceneObject(basketball);
        (basketball, currentUid) = (null, 0);
        UpdateBestScore(state);
        // Since currentUid is now 0, this and the next call blank their displays instead of
        // showing "00".
        UpdateCurrentCountDown(0);
        UpdateCurrentScore(0);
        reboundObj.IsActive = true;
    }

    private void FlashLamp()
    {
        lamp.Play("lamp");
        // OnFrame returns the lamp to "Idle" two seconds after this time.
        lampBeginTime = World.Time.RealNow;
    }

    private void UpdateBestScore(BasketballMachineState? state)
    {
        // A record needs both a score and an owner's name. If either is missing, both displays are
        // blank.
        var isKnown = state is { BestScore: not 0, BestScoreOwnerName.Length: > 0 };
        bestName.Text = isKnown ? Util.GetAbbreviationName(state!.BestScoreOwnerName, 6) : "";
        bestScore.Text = isKnown ? FormatTwoDigits(state!.BestScore) : "";
    }

    /// <summary>
    /// Shows 7 as "07". Without a current player the text is empty, whatever the score.
    /// </summary>
    private void UpdateCurrentScore(int score) => currentScore.Text = currentUid != 0 ? FormatTwoDigits(score) : "";

    private void UpdateCurrentCountDown(int seconds) => currentCountDown.Text = currentUid != 0 ? FormatTwoDigits(seconds) : "";
}
