namespace Client;

/// <summary>
/// Controls the white ball and the cue in billiards. The shooter's client simulates and judges the shot, and the others replay it.
/// </summary>
public sealed partial class CueControllerTarnby : Component
{
    private const float ShowDelay = 0.25f;

    /// <summary>Holds the cue's model, and turns around the white ball to aim.</summary>
    public SceneObject cue;

    /// <summary>A point behind the white ball. Shots go from this point through the centre of the ball.</summary>
    public SceneObject posDetector;
    public SpinController spinController;
    public GameControllerTarnby gameController;
    public SpawnBallsScript spawnBalls;

    public SoundSource? turnSound;
    public SoundSource? wonSound;
    public SoundSource? lostSound;

    /// <summary>The sound of the cue hitting the white ball.</summary>
    public SoundSource? hitSound;

    /// <summary>The banner that says whether the player has won the match.</summary>
    public SceneObject youWonMessage;

    /// <summary>Whether it's the turn of the player's own team.</summary>
    [NotASetting] public bool isServer;

    /// <summary>Whether this client simulates the current shot, and sends the ball positions to the others.</summary>
    [NotASetting] public bool isSelfShotting;

    /// <summary>Strength of the shot, from 0 to 50.</summary>
    [NotASetting] public int steps;

    /// <summary>Whether the player has started a shot, but the animated cue hasn't reached the white ball yet.</summary>
    [NotASetting] public bool shouldShot;
    [NotASetting] public bool shotAnimPlaying;
    [NotASetting] public bool shotMyTurnDone;

    /// <summary>Offset from the centre of the white ball to where the cue hits it. Y points left, and z points down.</summary>
    [NotASetting] public Vector3 trickShotAdd;
    [NotASetting] public bool ballsInMovement;
    [NotASetting] public bool dataSent;

    /// <summary>Whether the rules have been applied to the player's shot, so that the next turn can start.</summary>
    [NotASetting] public bool opponentBallsStoped = true;
    [NotASetting] public bool hasSelfBallMoved;
    [NotASetting] public bool reportSelfBallMovedEnd;
    [NotASetting] public int alreadySendData;
    [NotASetting] public bool spinShowed;

    private Routine? showRoutine;

    private static BilliardGameManager Table => BilliardGameManager.Instance;

    private static SubGameBilliard? subGame =>
        SubGameManager.CheckNull() ? null : SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    private static long OwnUid => DataManager.Instance.uid;

    private LockZPosition WhiteBall => field ??= Get<LockZPosition>()!;

    private Vector2 WhiteBallPosition => WhiteBall.rigid.Position;

    /// <summary>The direction in which the cue points.</summary>
    internal Vector2 AimDirection
    {
        get
        {
            var direction = (Transform.Position - posDetector.Transform.Position).DropZ();
            return direction == default ? -Vector2.UnitX : Vector2.Normalize(direction);
        }
    }

    public void OnRotateCue(Quaternion rotation)
    {
        cue.Transform.Rotation = rotation;
        ResetCuePosition();
    }

    public void OnMoveCue(Vector3 position) => cue.Transform.Position = position;

    /// <summary>Stores how hard another player strikes, for the animation and the sound of the shot.</summary>
    public void ChangeHitForce(float hitForce)
    {
        steps = (int)hitForce;
        Table.movingPlatforms?.ok = false;
    }

    public void OnShotPositionChange(Vector3 hitPoint) => spinController.changePositionOpponent(hitPoint);

    /// <summary>Moves the cue back to the white ball.</summary>
    public void ResetCuePosition() => cue.Transform.Position = new Vector3(WhiteBallPosition, cue.Transform.Position.Z);

    internal void ShowMatchResult(bool hasWon)
    {
        (hasWon ? wonSound : lostSound)?.Play();
        HideAllControllers();
        youWonMessage.IsActive = true;
        if (!hasWon) youWonMessage.GetBelow<YouWinMessageChangeSprite>()?.changeSprite();
        youWonMessage.Get<Animator>()?.Play("YouWinMessageAnimation");
    }

    internal void SetResultBannerVisible(bool isVisible) => youWonMessage.IsActive = isVisible;

    /// <summary>Updates the current shot or its replay. Called in every physics step, after the balls have moved.</summary>
    internal void UpdateShot()
    {
        UpdateReplay();
        StrikeWhenCueArrives();
    }

    protected override void OnCreate()
    {
        Table.cueController = this;
        Table.gameControllerScript = gameController;
        Table.ballHand = ballHand;
        Table.iWon = Table.iLost = false;
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.BilliardRoundStart, OnRoundStart);
        events.AddListener(EventType.BilliardRoundShot, OnShotStarted);
        events.AddListener(EventType.BilliardRoundEnd, OnRoundEnd);
        events.AddListener(EventType.BilliardBallsUpdate, OnBallPositionsReceived);
        events.AddListener<long>(EventType.BilliardPlayerLeaveGame, OnPlayerLeave);
    }

    protected override void OnStart()
    {
        youWonMessage.IsActive = ballHand.IsActive = whiteBallLimits.IsActive = false;
        HideAllControllers();
        ResetCuePosition();
    }

    protected override void OnFrame()
    {
        UpdateWhiteBallDragging();
        UpdateAimingLines();
        AnimateStrike();
    }

    private void OnRoundStart()
    {
        if (subGame is not { } game) return;
        if (game.HasFinalBalls && !IsShooter)
            for (var i = 0; i < Table.balls.Length; i++) Table.balls[i].ApplyReceivedState(game.allBallsState[i]);
        game.HasFinalBalls = false;
        var isOwn = game.CurrentRoundTeam?.IsMember(OwnUid) == true;
        SubGameBilliard.ReportBilliardFlow("Round Start", isOwn ? "Hit" : "Sync");
        // Cancel any shot that the player started just before the time ran out.
        shouldShot = shotAnimPlaying = isSelfShotting = ballsInMovement = startMovement = false;
        opponentShotStart = dataSent = shotMyTurnDone = false;
        steps = 0;
        Table.noTypesPotedSolid = Table.noTypesPotedStriped = Table.wasFault = Table.validPot = false;
        Table.firstBallTouched = Table.iWon = Table.iLost = false;
        Table.ballTouchedBand = 0;
        Table.faultMessage = "";
        multiplayerDataArray.Clear();
        counterFixPositionMulti = 0;
        spinController.resetPositions();
        spinController.hideController();
        isServer = isOwn;
        gameController.SetOperationTxtObjState(false);
        if (isOwn) turnSound?.Play();
        else Table.hasCueInHand = false;
        Table.movingPlatforms?.ok = isOwn;
        gameController.resetTimers(isOwn ? 1 : 2, true);
        SetWhiteBallTrail();
        spawnBalls.hasReportCheckShotBallNotStopEX = false;
        showRoutine?.Stop();
        showRoutine = StartRoutine(ShowCueAfterDelay());
    }

    private System.Collections.IEnumerator ShowCueAfterDelay()
    {
        yield return Wait.Seconds(ShowDelay);
        ShowAllControllers();
    }
}
