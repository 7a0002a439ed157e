/*
 * Watches shots replayed from another player and sends a diagnostic report when one lasts too
 * long. OnFrame calls ReportStuckShot, which compares server time with the start time stored on
 * the cue. FormatBall also describes balls for the error reports in the rest of the class.
 */
namespace Client;

/// <summary>Reports shots whose balls don't stop, so that developers can look for the cause.</summary>
public sealed partial class SpawnBallsScript
{
    private const int ShotTimeout = 10000;
    private const int ReportSpacing = 5001;

    private long lastReportTimestamp;

    /// <summary>
    /// Null gives an empty text, so callers can pass MovingBall directly when all balls have
    /// stopped.
    /// </summary>
    private static string FormatBall(LockZPosition? ball) =>
        ball is null
            ? ""
            : $"id:{ball.BallNumber},active:{ball.ballActive},pos:({ball.rigid.Position.X:F1}, {ball.rigid.Position.Y:F1}, 0.0),"
                + $"v:({ball.rigid.Velocity.X:F6}, {ball.rigid.Velocity.Y:F6}, 0.000000),"
                + $"angleV:({ball.rigid.Spin.X:F6}, {ball.rigid.Spin.Y:F6}, {ball.rigid.Spin.Z:F6}),isSleeping:{ball.IsAtRest}";

    private void ReportStuckShot()
    {
        if (IsShooter || !cue.Debug_OpponentShotStart) return;
        var now = TimeUtil.GetServerTimeStampToMilliseconds();
        // Times are in milliseconds. A shot started at 100000 is first reported at 110001, and
        // again at 115002 at the earliest.
        if (now - cue.Debug_OpponentShotStartTimestamp <= ShotTimeout || now - lastReportTimestamp < ReportSpacing) return;
        // May be null: the report is still sent, with allBallStop true, because the shot itself
        // hasn't ended.
        var moving = MovingBall;
        TrackPointManager.ReportInfoMsg(
            "BilliardRoundStuckInfo",
            $"is server:{cue.isServer};shot time:{cue.Debug_OpponentShotStartTimestamp};" +
            $"move time:{cue.Debug_OpponentShotMoveStartTimestamp};report time:{now};\n" +
            $"receive balls count:{cue.Debug_ReceiveBallsCount};remain balls count:{cue.RemainBallsDataCount};\n" +
            $"startMovement:{cue.startMovement};hasOpponentBallMoved:{cue.hasOpponentBallMoved};" +
            $"opponentShotStart:{cue.opponentShotStart};\n" +
            $"allBallStop:{moving is null};notStopBallState:{FormatBall(moving)};\n");
        cue.Debug_NeedReportOnRoundEnd = true;
        lastReportTimestamp = now;
    }
}
