using DefProto;
using Relayed = DefProto.BilliardsCustomData.Types.Type;

namespace Client;

/// <summary>
/// Creates the balls of a billiards match and simulates them. The client of the player who strikes sends the ball positions to the others.
/// </summary>
public sealed partial class SpawnBallsScript : Component
{
    private const int StepsPerUpload = 16;
    private const int MinUploads = 40;
    private const int SuspiciousUploads = 130;
    private const int ReplayEndFrames = 11;
    private const float NextTurnDelay = 0.1f;

    public LockZPosition whiteBall;
    public SceneObject ballTemplate;

    /// <summary>The pictures on balls 1 to 15.</summary>
    public Sprite[] texturesArray = [];

    /// <summary>Where to show the effect for a potted ball, one position for each pocket.</summary>
    public SceneObject[] pockets = [];

    private int a = 1;
    private int updatesCount;
    private int updateCount;

    [NotASetting]
    public LockZPosition[] balls { get; private set; } = [];

    [NotASetting]
    public bool hasReportCheckShotBallNotStopEX { get; set; }

    internal BallTable Table { get; } = new();

    private CueControllerTarnby cue => field ??= whiteBall.Get<CueControllerTarnby>()!;

    private static BilliardGameManager Match => BilliardGameManager.Instance;

    private static SubGameBilliard? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    private bool IsShooter => cue is { isServer: true, isSelfShotting: true };

    private LockZPosition? MovingBall => Array.Find(balls, ball => ball is { ballActive: true, IsAtRest: false });

    /// <summary>Places the balls for the first shot. The same seed gives the same positions on all clients.</summary>
    public void CreateMatch(int randomSeed)
    {
        Table.RackBalls(randomSeed);
        for (var i = 0; i < balls.Length; i++) balls[i].ShowAtSimulatedPosition();
        cue.ResetCuePosition();
    }

    protected override void OnStart()
    {
        Table.PlaceBall(0, whiteBall.Transform.Position.DropZ());
        balls = new LockZPosition[BallTable.Count];
        balls[0] = whiteBall;
        for (var i = 1; i < balls.Length; i++)
        {
            var ball = ballTemplate.CopyTo(Object);
            ball.Tag = ball.Name = $"Ball{i}";
            ball.IsActive = true;
            balls[i] = ball.Get<LockZPosition>()!;
            if (balls[i].look.Get<Model>() is { } model && i <= texturesArray.Length) model.Picture = texturesArray[i - 1];
        }
        ballTemplate.IsActive = false;
        whiteBall.Object.Tag = "WhiteBall";
        for (var i = 0; i < balls.Length; i++) (balls[i].BallNumber, balls[i].rigid) = (i, Table.Balls[i]);
        Match.balls = balls;
        Table.BallsCollided = (first, second, speed) => balls[first].OnBallHit(balls[second], speed);
        Table.CushionHit = (ball, speed) => balls[ball].OnCushionHit(speed);
        Table.BallPotted = (ball, pocket) =>
            balls[ball].OnPotted(BallTable.Pockets[pocket].Place, pocket < pockets.Length ? pockets[pocket] : null);
        // Use any seed until the server sends the one for this match.
        CreateMatch(0);
    }

    protected override void OnStep()
    {
        if (Table.IsMoving)
        {
            Table.Step(World.Time.Step);
            foreach (var ball in balls)
                if (ball.ballActive) ball.ShowAtSimulatedPosition();
        }
        cue.UpdateShot();
        if (!cue.ballsInMovement)
        {
            // Make the next shot upload its first ball positions immediately.
            a = 1;
            return;
        }
        if (a == 1 && IsShooter) sendData();
        a = (a + 1) % StepsPerUpload;
    }

    protected override void OnFrame()
    {
        ReportReplayEnd();
        ReportStuckShot();
        EndRoundWhenBallsStop();
    }

    /// <summary>Sends the ball positions to the other clients, and tells the server when all balls have stopped.</summary>
    private void sendData()
    {
        var moving = MovingBall;
        if (moving is not null && !cue.hasSelfBallMoved)
        {
            cue.hasSelfBallMoved = true;
            SubGameBilliard.ReportBilliardFlow("Move Start", "");
        }
        else if (moving is null && (cue.hasSelfBallMoved || cue.alreadySendData > 10) && !cue.reportSelfBallMovedEnd)
        {
            cue.reportSelfBallMovedEnd = true;
            if (Game is { HasReconnect: true }) ReportBallsStopped(null);
        }
        if (moving is null && cue.alreadySendData >= MinUploads) return;
        if (cue.alreadySendData == SuspiciousUploads)
            SubGameBilliard.ReportBilliardFlowExceptional("server ball move too long", $"not stop ball : {FormatBall(moving)};");
        GameService.Instance.UploadBallsState(balls);
        cue.alreadySendData++;
    }

    private void ReportBallsStopped(Action? onSuccess)
    {
        SubGameBilliard.ReportBilliardFlow("Move End", "");
        // Allow another attempt if this request fails.
        GameService.Instance.BallMoveEnd(Game?.CurrentRoundId ?? 0, _ => onSuccess?.Invoke(), (_, _) => cue.reportSelfBallMovedEnd = false);
    }

    /// <summary>Tells the server when the replay of another player's shot has ended.</summary>
    private void ReportReplayEnd()
    {
        if (IsShooter || cue is not { opponentShotStart: true, hasOpponentBallMoved: true }) return;
        if (MovingBall is not null || updatesCount < ReplayEndFrames)
        {
            updatesCount++;
            return;
        }
        if (!cue.reportSelfBallMovedEnd)
        {
            cue.reportSelfBallMovedEnd = true;
            if (Game is { IsSpectator: false }) ReportBallsStopped(() => cue.opponentShotStart = false);
        }
        updatesCount = 1;
    }

    /// <summary>Requests the next turn when the player's shot has been judged and all balls have stopped.</summary>
    private void EndRoundWhenBallsStop()
    {
        updateCount = (updateCount + 1) % 10;
        if (!cue.opponentBallsStoped || updateCount != 0 || !cue.dataSent) return;
        if (MovingBall is { } moving)
        {
            if (!hasReportCheckShotBallNotStopEX)
                SubGameBilliard.ReportBilliardFlowExceptional("check shot but has ball not stop", $"not stop ball : {FormatBall(moving)}");
            hasReportCheckShotBallNotStopEX = true;
            return;
        }
        cue.ballsInMovement = cue.dataSent = cue.shotMyTurnDone = false;
        cue.ResetCuePosition();
        SubGameBilliard.ReportBilliardFlow("Round End", "all ball stop");
        StartRoutine(showLines());
    }

    private System.Collections.IEnumerator showLines()
    {
        yield return Wait.Seconds(NextTurnDelay);
        if (Game is not { LeftTeam: { } own, RightTeam: { } other }) yield break;
        GameService.Instance.UploadBallsState(balls);
        if (Match.wasFault && Match.faultMessage.Length > 0)
        {
            Match.gameControllerScript?.showMessage("您击球犯规");
            Match.gameControllerScript?.ShowFaultMessage();
            GameService.Instance.BilliardBroadcast(
                Relayed.EfaultMessage, new BilliardsCustomData.Types.FaultMessageParam { FaultMessage = Match.faultMessage });
        }
        GameService.Instance.BilliardNextRound((Match.wasFault ? other : own).TeamId);
        SubGameBilliard.ReportBilliardFlow("Round Next", "after check shot");
        if (Match.wasFault) Match.faultMessage = "";
    }
}
