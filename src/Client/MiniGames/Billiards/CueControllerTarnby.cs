namespace Client;

/// <summary>
/// The white ball and the cue behind it. The client whose player strikes moves the balls and judges the shot; all others
/// show what it tells.
/// </summary>
public sealed partial class CueControllerTarnby : Component
{
    private const float ShowDelay = 0.25f;

    /// <summary>Turns about the white ball and carries the cue; without a turn it points toward negative x.</summary>
    public SceneObject cue;

    /// <summary>Behind the tip: the aim goes from here through the white ball.</summary>
    public SceneObject posDetector;
    public SpinController spinController;
    public GameControllerTarnby gameController;
    public SpawnBallsScript spawnBalls;

    public SoundSource? turnSound;
    public SoundSource? wonSound;
    public SoundSource? lostSound;

    /// <summary>The cue on the ball.</summary>
    public SoundSource? hitSound;

    /// <summary>Says how the match ended.</summary>
    public SceneObject youWonMessage;

    /// <summary>The own team has the turn.</summary>
    [NotASetting] public bool isServer;

    /// <summary>This client strikes, and tells the others.</summary>
    [NotASetting] public bool isSelfShotting;

    /// <summary>How hard the shot is, 0 to 50.</summary>
    [NotASetting] public int steps;

    /// <summary>A shot waits for the cue to arrive.</summary>
    [NotASetting] public bool shouldShot;
    [NotASetting] public bool shotAnimPlaying;
    [NotASetting] public bool shotMyTurnDone;

    /// <summary>Where the cue meets the ball, from its middle: sideways in y and down in z.</summary>
    [NotASetting] public Vector3 trickShotAdd;
    [NotASetting] public bool ballsInMovement;
    [NotASetting] public bool dataSent;

    /// <summary>The own shot has been judged, and the match goes on.</summary>
    [NotASetting] public bool opponentBallsStoped = true;
    [NotASetting] public bool hasSelfBallMoved;
    [NotASetting] public bool reportSelfBallMovedEnd;
    [NotASetting] public int alreadySendData;
    [NotASetting] public bool spinShowed;

    private Routine? showing;

    private static BilliardGameManager Table => BilliardGameManager.Instance;

    private static SubGameBilliard? subGame =>
        SubGameManager.CheckNull() ? null : SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    private static long OwnUid => DataManager.Instance.uid;

    private LockZPosition White => field ??= Get<LockZPosition>()!;

    private Vector2 WhitePlace => White.rigid.Position;

    /// <summary>Where the cue points.</summary>
    internal Vector2 AimWay
    {
        get
        {
            var way = (Transform.Position - posDetector.Transform.Position).Flat();
            return way == default ? -Vector2.UnitX : Vector2.Normalize(way);
        }
    }

    public void OnRotateCue(Quaternion rotation)
    {
        cue.Transform.Rotation = rotation;
        ResetCuePosition();
    }

    public void OnMoveCue(Vector3 position) => cue.Transform.Position = position;

    /// <summary>A partner or the other side has struck.</summary>
    public void ChangeHitForce(float hitForce)
    {
        steps = (int)hitForce;
        Table.movingPlatforms?.ok = false;
    }

    public void OnShotPositionChange(Vector3 position) => spinController.changePositionOpponent(position);

    /// <summary>Brings the cue to the white ball.</summary>
    public void ResetCuePosition() => cue.Transform.Position = new Vector3(WhitePlace, cue.Transform.Position.Z);

    internal void ShowResult(bool hasWon)
    {
        (hasWon ? wonSound : lostSound)?.Play();
        HideAllControllers();
        youWonMessage.IsActive = true;
        if (!hasWon) youWonMessage.GetBelow<YouWinMessageChangeSprite>()?.changeSprite();
        youWonMessage.Get<Animator>()?.Play("YouWinMessageAnimation");
    }

    internal void ShowBanner(bool show) => youWonMessage.IsActive = show;

    /// <summary>The part of a physics step that comes after the balls have moved.</summary>
    internal void RunStep()
    {
        shotOpponentTurn();
        shotMyTurn();
    }

    protected override void OnCreate()
    {
        Table.cueController = this;
        Table.gameControllerScript = gameController;
        Table.ballHand = ballHand;
        Table.iWon = Table.iLost = false;
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.BilliardRoundStart, OnRoundStart);
        events.AddListener(EventType.BilliardRoundShot, OnRoundShot);
        events.AddListener(EventType.BilliardRoundEnd, OnRoundEnd);
        events.AddListener(EventType.BilliardBallsUpdate, OnBallsUpdate);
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
        UpdateBallInHand();
        UpdateAim();
        PlayStroke();
    }

    private void OnRoundStart()
    {
        if (subGame is not { } game) return;
        if (game.HasFinalBalls && !IsShooter)
            for (var i = 0; i < Table.balls.Length; i++) Table.balls[i].Take(game.allBallsState[i]);
        game.HasFinalBalls = false;
        var isOwn = game.CurrentRoundTeam?.IsMember(OwnUid) == true;
        SubGameBilliard.ReportBilliardFlow("Round Start", isOwn ? "Hit" : "Sync");
        // A shot that was armed when the time ran out is not played later.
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
        showing?.Stop();
        showing = StartRoutine(ShowLater());
    }

    private System.Collections.IEnumerator ShowLater()
    {
        yield return Wait.Seconds(ShowDelay);
        ShowAllControllers();
    }
}
