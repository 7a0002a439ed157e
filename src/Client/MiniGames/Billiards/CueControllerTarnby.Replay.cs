/*
 * Shows shots that another client simulates, by queueing the ball positions that arrive and
 * playing them back at a fixed rate. OnShotStarted empties the queue, OnBallPositionsReceived
 * fills it and starts the replay once enough frames are there, and UpdateReplay takes frames out
 * until none are left. If the shooter goes offline, the replay starts with what has arrived, and a
 * teammate's client then takes over the shot. If the whole opposing team has left, the leader of
 * the other team reports the outcome.
 */
using State = DefProto.Billiards.Types.State;

namespace Client;

/// <summary>Replays other players' shots. A short delay keeps the balls rolling evenly on an unsteady connection.</summary>
public sealed partial class CueControllerTarnby
{
    /// <summary>
    /// At 16 physics steps per frame, 20 frames give the replay a reserve of 320 steps.
    /// </summary>
    private const int FramesBeforeStart = 20;
    private const int StepsPerFrame = 16;

    private readonly Queue<BallState[]> multiplayerDataArray = new();
    /// <summary>
    /// Counts the frames received since the shot began. Unlike the queue's length, it doesn't fall
    /// during playback, so it can trigger the start only once per shot.
    /// </summary>
    private int counterFixPositionMulti;
    private int fixedCounter;
    private bool firstShotDone;

    [NotASetting] public bool startMovement;
    [NotASetting] public bool opponentShotStart;
    [NotASetting] public bool hasOpponentBallMoved;

    [NotASetting] public bool Debug_OpponentShotStart;
    [NotASetting] public long Debug_OpponentShotStartTimestamp;
    [NotASetting] public long Debug_OpponentShotMoveStartTimestamp;
    [NotASetting] public int Debug_ReceiveBallsCount;
    [NotASetting] public bool Debug_NeedReportOnRoundEnd;

    public int RemainBallsDataCount => multiplayerDataArray.Count;

    /// <summary>
    /// Checking isServer alone isn't enough, because it is also true while a teammate shoots, and
    /// that shot has to be replayed here.
    /// </summary>
    private bool IsShooter => isServer && isSelfShotting;

    private void OnShotStarted()
    {
        spinController.hideController();
        if (IsShooter) return;
        Debug_OpponentShotStart = true;
        Debug_OpponentShotStartTimestamp = TimeUtil.GetServerTimeStampToMilliseconds();
        Debug_OpponentShotMoveStartTimestamp = 0;
        Debug_ReceiveBallsCount = 0;
        firstShotDone = false;
        multiplayerDataArray.Clear();
        counterFixPositionMulti = 0;
        Table.hasCueInHand = false;
    }

    private void OnBallPositionsReceived()
    {
        if (IsShooter || subGame is not { CurrentRoundState.State: State.Sshotting } game) return;
        // Queues a new array, so that replacing entries of allBallsState later can't change a
        // frame that is still waiting.
        multiplayerDataArray.Enqueue([.. game.allBallsState]);
        counterFixPositionMulti++;
        Debug_ReceiveBallsCount++;
        Table.stopTimer = true;
        if (counterFixPositionMulti == FramesBeforeStart) StartReplay();
    }

    private void StartReplay()
    {
        SubGameBilliard.ReportBilliardFlow("Move Start", "");
        // Setting shotAnimPlaying holds UpdateReplay back until the flag is cleared again, so the
        // balls don't move before the cue has struck.
        startMovement = opponentShotStart = ballsInMovement = shotAnimPlaying = true;
        hasOpponentBallMoved = reportSelfBallMovedEnd = false;
        fixedCounter = 1;
        targetLine.IsActive = ballHand.IsActive = false;
        Table.movingPlatforms?.ok = false;
        Debug_OpponentShotMoveStartTimestamp = TimeUtil.GetServerTimeStampToMilliseconds();
    }

    private void UpdateReplay()
    {
        if (!startMovement || shotAnimPlaying) return;
        if (!firstShotDone)
        {
            firstShotDone = true;
            // Strength 18 gives half volume, 36 or more gives full volume, and 2 or less gives the
            // minimum of 0.08.
            hitSound?.Volume = Math.Clamp(steps / 36f, 0.08f, 1);
            hitSound?.Play();
            gameController.stopSound();
        }
        // The counter starts at 1, so the first frame shows at once. It then runs through 2 to 15
        // and 0 back to 1, which is 16 steps per frame.
        if (fixedCounter == 1) ShowNextReplayFrame();
        fixedCounter = (fixedCounter + 1) % StepsPerFrame;
    }

    private void ShowNextReplayFrame()
    {
        if (!multiplayerDataArray.TryDequeue(out var frame))
        {
            startMovement = false;
            hasOpponentBallMoved = true;
            // The takeover waits for the empty queue, so that the simulation continues from the
            // last positions received.
            if (isServer && !isSelfShotting && subGame is { } game && !game.IsPlayerOnline(game.CurrentShotPlayerUid))
            {
                isSelfShotting = true;
                TakeOverShotOfTeammate();
            }
            return;
        }
        for (var i = 0; i < frame.Length; i++)
        {
            if (frame[i].IsUndefined()) continue;
            Table.balls[i].ApplyReceivedState(frame[i]);
            hasOpponentBallMoved |= !Table.balls[i].IsAtRest;
        }
    }

    private void OnPlayerLeave(long uid)
    {
        if (subGame is not { IsGameRunning: true } game) return;
        if (isServer)
        {
            if (!isSelfShotting && game.LeftTeam?.IsMember(uid) == true) StartReplayWithoutShooter();
            return;
        }
        // If the shooter's teammate is still online, the teammate's client finishes the shot.
        if (game.CurrentRoundTeam?.AllMemberOffline() != true) return;
        gameController.TryCheckTimerClock();
        StartReplayWithoutShooter();
        EndShotOfAbsentOpponents();
    }

    /// <summary>Starts the replay with the ball positions received so far, because the shooter has left and won't send more.</summary>
    private void StartReplayWithoutShooter()
    {
        if (IsShooter || subGame?.CurrentRoundState?.State != State.Sshotting || counterFixPositionMulti >= FramesBeforeStart) return;
        // A late frame now raises the count to 21, so it can't start the replay a second time. If
        // no frame has arrived at all, the first playback step finds the queue empty and ends the
        // replay.
        counterFixPositionMulti = FramesBeforeStart;
        Table.stopTimer = true;
        StartReplay();
    }

    /// <summary>Continues the shot of a teammate who has left the match.</summary>
    private void TakeOverShotOfTeammate()
    {
        // With shouldShot false and steps at 0, StrikeWhenCueArrives can't strike the white ball
        // again while the balls roll on.
        Debug_OpponentShotStart = opponentBallsStoped = hasSelfBallMoved = reportSelfBallMovedEnd = shouldShot = shotAnimPlaying = false;
        alreadySendData = steps = 0;
        ballsInMovement = Table.stopTimer = dataSent = true;
    }

    /// <summary>Ends the last shot of opponents who have all left the match.</summary>
    private void EndShotOfAbsentOpponents()
    {
        if (isServer || subGame is not { CurrentRoundState.State: State.Send, LeftTeam: { } own } game) return;
        if (!WhiteBall.ballActive) getNewWhiteBallPosition(true);
        // Every client puts a potted white ball back, but only the team leader goes on to report,
        // so the server gets one result.
        if (game.IsSpectator || !own.IsLeader(OwnUid)) return;
        SubGameBilliard.ReportBilliardFlow("Shot Check", "shot ball team all member offline");
        // Send the ball positions first, because the other clients start the next round with them.
        GameService.Instance.UploadBallsState(Table.balls);
        if (Table.balls[8].ballActive) GameService.Instance.BilliardNextRound(own.TeamId);
        else GameService.Instance.BilliardWin(own.TeamId);
        SubGameBilliard.ReportBilliardFlow(
            Table.balls[8].ballActive ? "Round Next" : "Report Result", "call because shot ball team all offline");
    }
}
