/*
 * Runs a resident's turn on the server, from aiming to the verdict, as a chain of timed callbacks.
 * BeginTurn calls PlayTurn, which picks a shot, and AnimateCue reschedules itself until
 * StrikeWhiteBall simulates the shot and streams its frames. EndShot later schedules
 * JudgeResidentShot, which copies the outcome to the table and starts the next turn or ends the
 * match. The match may move on between callbacks, so they check the room's state again before they
 * act.
 */
using DefProto;
using Engine;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using BallType = DefProto.Billiards.Types.Ball.Types.Type;
using Relayed = DefProto.BilliardsCustomData.Types.Type;
using State = DefProto.Billiards.Types.State;
using Vector2 = System.Numerics.Vector2;

namespace Server;

/// <summary>Plays billiards for residents. The server aims, strikes and judges for them, as a client does for its player.</summary>
public sealed partial class BilliardsRoom
{
    /// <summary>Z coordinates of the cue and the balls in the clients' billiards scene.</summary>
    private const float CueDepth = -1.2f;
    private const float BallDepth = -0.24f;

    private const int TurnSteps = 12;
    private const int PullSteps = 8;

    /// <summary>Number of frames that are sent at once when a shot starts. Clients buffer some frames before they show the shot.</summary>
    private const int FirstFrames = 22;

    private static readonly TimeSpan ThinkingTime = TimeSpan.FromSeconds(1.2);
    private static readonly TimeSpan GestureTime = TimeSpan.FromMilliseconds(100);
    private static readonly TimeSpan FrameTime = TimeSpan.FromMilliseconds(80);
    private static readonly TimeSpan JudgingTime = TimeSpan.FromSeconds(0.6);

    /// <summary>
    /// Set by SendFrames and cleared by JudgeResidentShot, so that a simulated shot is judged only
    /// once.
    /// </summary>
    private BilliardsShot? shot;
    /// <summary>
    /// In radians. It keeps its value between turns, so the cue turns on from where the last
    /// resident left it.
    /// </summary>
    private float cueAngle;

    /// <summary>
    /// Created on first use and then kept for the match. The error factor shrinks as the lowest
    /// rating grows: a rating of 0 gives 1, and a rating of 2 gives 1.5^-2, about 0.44.
    /// </summary>
    private BilliardsAI ResidentAI => field ??= new BilliardsAI(
        Random, errorFactor: MathF.Pow(1.5f, -Server.Get<Billiards>().Strengths.GetLowestRating(Players)));

    private void PlayTurn(Player resident)
    {
        // While the resident holds the cue, TryTakeCue refuses it to a human partner.
        SetCueHolder(resident.Uid);
        var round = Round.Id;
        RunAfter(ThinkingTime, () =>
        {
            // BeginTurn raises the round's ID, so a callback left over from an earlier turn stops
            // here.
            if (isOver || Round.Id != round || Round.State != State.Sstarting) return;
            if (hasBallInHand) PlaceWhiteBall(resident);
            var (direction, power) = ResidentAI.ChooseShot(table, CurrentTeam.Balls, !hasBroken);
            AnimateCue(resident, direction, power, 1);
        });
    }

    private void PlaceWhiteBall(Player resident)
    {
        var place = ResidentAI.ChooseWhiteBallPosition(table, CurrentTeam.Balls, !hasBroken);
        // The server's table must change before ChooseShot runs, because the shot is aimed from
        // the new position.
        table.PlaceBall(0, place);
        var stages = new[]
        {
            BilliardsCustomData.Types.MoveWhiteBallParam.Types.Stage.Start, BilliardsCustomData.Types.MoveWhiteBallParam.Types.Stage.Moving,
            BilliardsCustomData.Types.MoveWhiteBallParam.Types.Stage.End
        };
        foreach (var stage in stages)
            PushMessage(
                Relayed.EmoveWhiteBall,
                new BilliardsCustomData.Types.MoveWhiteBallParam
                {
                    Stage = stage, Position = ToVector3(place, BallDepth), BallsStriked = hasBroken, OriginUid = resident.Uid
                });
    }

    /// <summary>Shows one step of a resident's shot. The cue first turns and is then drawn back, as if a player moved it.</summary>
    private void AnimateCue(Player resident, Vector2 direction, int power, int step)
    {
        if (isOver || Round.State != State.Sstarting || !CurrentTeam.Players.Contains(resident)) return;
        if (step > TurnSteps + PullSteps)
        {
            StrikeWhiteBall(resident, direction, power);
            return;
        }
        if (step <= TurnSteps)
        {
            // Negate the direction, because an unrotated cue points towards negative x.
            var goal = MathF.Atan2(-direction.Y, -direction.X);
            // The remainder picks the shorter way round: from 3 to -3 radians it is about +0.28,
            // not -6. Each step covers 30% of what is left, so about 2% remains after 11 steps,
            // and the last step closes it.
            cueAngle += MathF.IEEERemainder(goal - cueAngle, MathF.Tau) * (step == TurnSteps ? 1 : 0.3f);
            PushMessage(Relayed.ErotateCue, new BilliardsCustomData.Types.RotateCueParam
            {
                Rotation = new Vector4 { Z = MathF.Sin(cueAngle / 2), W = MathF.Cos(cueAngle / 2) },
                OriginUid = resident.Uid,
            });
        }
        else
        {
            // Grows with each step and with the power. At power 50, the last of the 8 steps draws
            // the cue back by 8 * 50 * 0.0035 = 1.4.
            var pull = (step - TurnSteps) * power * 0.0035f;
            PushMessage(
                Relayed.EmoveCue,
                new BilliardsCustomData.Types.MoveCueParam
                {
                    Position = ToVector3(table.Balls[0].Position - direction * pull, CueDepth), OriginUid = resident.Uid
                });
        }
        RunAfter(GestureTime, () => AnimateCue(resident, direction, power, step + 1));
    }

    private void StrikeWhiteBall(Player resident, Vector2 direction, int power)
    {
        PushMessage(Relayed.EshotForce, new BilliardsCustomData.Types.ShotForceParam { HitForce = power, OriginUid = resident.Uid });
        // Must come before the next two lines. BeginShot overwrites struckTable with a table at
        // rest, resets receivedFrameCount, and sets the state that SendNextFrame requires.
        BeginShot(resident);
        struckTable = BilliardsShot.StrikeWhiteBall(table, direction, power);
        SendFrames();
        // Without human players, no client reports that the balls have stopped, and the shot would
        // last until the LongestShot timer ends it.
        if (Players.All(other => other is Resident)) RunAfter(LookingTime, EndShot);
    }

    /// <summary>Sends the frames of the current shot that the players haven't received yet.</summary>
    private void SendFrames()
    {
        var frames = new Queue<SCBilliardsBallUpdatePush>();
        // The constructor simulates the whole shot before it returns. It passes the same changing
        // table each time, so every frame must be converted to a message at once.
        shot = new BilliardsShot(struckTable, now => frames.Enqueue(ToMessage(now)));
        while (frames.Count < FirstFrames) frames.Enqueue(ToMessage(shot.TableAfter));
        // Padding has made the queue at least FirstFrames long, so skipping 5 received frames
        // still leaves the 17 that the next loop takes.
        for (var i = 0; i < receivedFrameCount; i++) frames.TryDequeue(out _);
        for (var i = receivedFrameCount; i < FirstFrames; i++) Push("room.billiards.balls_push", frames.Dequeue());
        SendNextFrame(frames);
    }

    /// <summary>
    /// Sends one frame and schedules the next. Frames still queued when the shot ends are dropped,
    /// and JudgeResidentShot sends the final table instead.
    /// </summary>
    private void SendNextFrame(Queue<SCBilliardsBallUpdatePush> frames)
    {
        if (Round.State != State.Sshotting || !frames.TryDequeue(out var next)) return;
        Push("room.billiards.balls_push", next);
        RunAfter(FrameTime, () => SendNextFrame(frames));
    }

    /// <summary>Applies the rules to a resident's shot. Shots of human players are judged by their own clients.</summary>
    private void JudgeResidentShot()
    {
        if (isOver || shot is not { } played) return;
        shot = null;
        var (own, other) = (CurrentTeam, OtherTeam);
        foreach (var (ball, rolled) in table.Balls.Zip(played.TableAfter.Balls))
            (ball.Position, ball.Rotation, ball.IsOnTable) = (rolled.Position, rolled.Rotation, rolled.IsOnTable);
        var fault = played.FindFoul(own.Balls);
        if (played.HasPottedBlack)
        {
            // The order of potting counts. A team on solids wins by potting its last solid and
            // then the black ball, but loses if the black ball drops first or the white ball drops
            // too.
            EndMatch(fault is null && played.HasClearedTable(own.Balls) ? own : other);
            return;
        }
        // Replaces any foul found above, and must run before EndOpeningShot sets hasBroken.
        if (!hasBroken && !played.IsValidBreak) fault = "Invalid Strike";
        EndOpeningShot();
        if (fault is null) AssignSolidsAndStripes(own, other, played);
        if (fault is "Invalid Strike" or "You poted cue ball")
            table.PlaceBall(0, table.FindWhiteBallPosition(atCenter: fault != "Invalid Strike"));
        if (fault is not null)
        {
            PushMessage(Relayed.EfaultMessage, new BilliardsCustomData.Types.FaultMessageParam { FaultMessage = fault });
            // BeginTurn keeps this flag only if the turn passes to the other team after an ended
            // shot, which a fault ensures below.
            hasBallInHand = true;
        }
        Push("room.billiards.balls_push", ToMessage(table));
        // Reads own.Balls after the assignment above. If a shot pots 3 and 9 while the kinds are
        // open, they stay open and the team plays on.
        var playsOn = fault is null && played.HasScored(own.Balls);
        BeginTurn(playsOn ? own : other, playsOn ? Round.ComboTimes + 1 : 0);
    }

    private void EndOpeningShot()
    {
        if (hasBroken) return;
        MarkOpeningShotDone();
        PushMessage(Relayed.EballStriked, new BilliardsCustomData.Types.BallStriked());
    }

    /// <summary>Decides which team plays solids and which stripes, as soon as a shot pots only balls of one kind.</summary>
    private void AssignSolidsAndStripes(BilliardsTeam own, BilliardsTeam other, BilliardsShot played)
    {
        var (solids, stripes) = (played.HasPotted(BallType.SolidsBall), played.HasPotted(BallType.StripesBall));
        // The two are equal if the shot potted both kinds or neither, and then nothing is decided.
        if (own.Balls != BallType.Unknown || solids == stripes) return;
        var left = solids ? BallType.StripesBall : BallType.SolidsBall;
        PushMessage(Relayed.EcheckBallsTypes,
            new BilliardsCustomData.Types.CheckBallTypesParam { Type = left, SetPlayerUid = other.Leader!.Uid });
        // Also gives the shooter's team the opposite kind. If only ball 3 drops, the other team
        // gets stripes and the shooter's team solids.
        AssignBallType(other, left);
    }

    private void PushMessage(Relayed type, IMessage param, Player? recipient = null)
    {
        var message = new SCBilliardsBroadcast
        {
            Data = new BilliardsCustomData { Type = (int)type, TimeStamp = Clock.Milliseconds, Data = Any.Pack(param) }
        };
        if (recipient is null) Push("room.billiards.broadcast_push", message);
        else recipient.Push("room.billiards.broadcast_push", message);
    }

    /// <summary>
    /// A ball's index in the table is its ID in the message, so the order must be kept: 0 is the
    /// white ball and 8 the black one.
    /// </summary>
    private static SCBilliardsBallUpdatePush ToMessage(BallTable now) =>
        new() { Balls = { now.Balls.Select((ball, i) => ToMessage(i, ball)) } };

    private static DefProto.Billiards.Types.Ball ToMessage(int id, RollingBall ball) => new()
    {
        Id = id,
        IsFinished = !ball.IsOnTable,
        Transform = new DefProto.Billiards.Types.Ball.Types.Transform
        {
            Position = ToVector3(ball.Position, BallDepth),
            Rotation = new Vector4 { X = ball.Rotation.X, Y = ball.Rotation.Y, Z = ball.Rotation.Z, W = ball.Rotation.W },
            Speed = ToVector3(ball.Velocity, 0),
            AngularSpeed = ball.Spin,
        },
    };

    private static DefProto.Vector3 ToVector3(Vector2 place, float depth) => new() { X = place.X, Y = place.Y, Z = depth };
}
