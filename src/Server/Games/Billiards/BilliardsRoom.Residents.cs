using DefProto;
using Engine;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using BallType = DefProto.Billiards.Types.Ball.Types.Type;
using Relayed = DefProto.BilliardsCustomData.Types.Type;
using State = DefProto.Billiards.Types.State;
using Vector2 = System.Numerics.Vector2;

namespace Server;

/// <summary>Residents at the table: the server does for them what a player's client does.</summary>
public sealed partial class BilliardsRoom
{
    /// <summary>How deep the cue and the balls lie on the clients' tables.</summary>
    private const float CueDepth = -1.2f;
    private const float BallDepth = -0.24f;

    private const int TurnSteps = 12;
    private const int PullSteps = 8;

    /// <summary>Pictures that clients collect before they show a shot.</summary>
    private const int FirstFrames = 22;

    private static readonly TimeSpan ThinkingTime = TimeSpan.FromSeconds(1.2);
    private static readonly TimeSpan GestureTime = TimeSpan.FromMilliseconds(100);
    private static readonly TimeSpan FrameTime = TimeSpan.FromMilliseconds(80);
    private static readonly TimeSpan JudgingTime = TimeSpan.FromSeconds(0.6);

    private BilliardsShot? shot;
    private float cueAngle;

    private BilliardsAI Mind => field ??= new BilliardsAI(
        Random, ease: MathF.Pow(1.5f, -Server.Get<Billiards>().Strengths.Of(Players)));

    private void Play(Player player)
    {
        Hold(player.Uid);
        var round = Round.Id;
        After(ThinkingTime, () =>
        {
            if (isOver || Round.Id != round || Round.State != State.Sstarting) return;
            if (hasBallInHand) PlaceWhite(player);
            var (way, power) = Mind.Choose(table, Turn.Balls, !hasBroken);
            Aim(player, way, power, 1);
        });
    }

    private void PlaceWhite(Player player)
    {
        var place = Mind.Place(table, Turn.Balls, !hasBroken);
        table.Lay(0, place);
        var stages = new[]
        {
            BilliardsCustomData.Types.MoveWhiteBallParam.Types.Stage.Start, BilliardsCustomData.Types.MoveWhiteBallParam.Types.Stage.Moving,
            BilliardsCustomData.Types.MoveWhiteBallParam.Types.Stage.End
        };
        foreach (var stage in stages)
            Say(
                Relayed.EmoveWhiteBall,
                new BilliardsCustomData.Types.MoveWhiteBallParam
                {
                    Stage = stage, Position = Point(place, BallDepth), BallsStriked = hasBroken, OriginUid = player.Uid
                });
    }

    /// <summary>Turns the cue, draws it back, and strikes, as one sees a player do it.</summary>
    private void Aim(Player player, Vector2 way, int power, int step)
    {
        if (isOver || Round.State != State.Sstarting || !Turn.Players.Contains(player)) return;
        if (step > TurnSteps + PullSteps)
        {
            Strike(player, way, power);
            return;
        }
        if (step <= TurnSteps)
        {
            // A cue that isn't turned points toward negative x.
            var goal = MathF.Atan2(-way.Y, -way.X);
            cueAngle += MathF.IEEERemainder(goal - cueAngle, MathF.Tau) * (step == TurnSteps ? 1 : 0.3f);
            Say(Relayed.ErotateCue, new BilliardsCustomData.Types.RotateCueParam
            {
                Rotation = new Vector4 { Z = MathF.Sin(cueAngle / 2), W = MathF.Cos(cueAngle / 2) },
                OriginUid = player.Uid,
            });
        }
        else
        {
            var pull = (step - TurnSteps) * power * 0.0035f;
            Say(
                Relayed.EmoveCue,
                new BilliardsCustomData.Types.MoveCueParam
                {
                    Position = Point(table.Balls[0].Position - way * pull, CueDepth), OriginUid = player.Uid
                });
        }
        After(GestureTime, () => Aim(player, way, power, step + 1));
    }

    private void Strike(Player player, Vector2 way, int power)
    {
        Say(Relayed.EshotForce, new BilliardsCustomData.Types.ShotForceParam { HitForce = power, OriginUid = player.Uid });
        BeginShot(player);
        struck = BilliardsShot.Strike(table, way, power);
        ShowShot();
        if (Players.All(other => other is Resident)) After(LookingTime, EndShot);
    }

    /// <summary>Shows what nobody has told yet of the shot that runs.</summary>
    private void ShowShot()
    {
        var frames = new Queue<SCBilliardsBallUpdatePush>();
        shot = new BilliardsShot(struck, now => frames.Enqueue(Show(now)));
        while (frames.Count < FirstFrames) frames.Enqueue(Show(shot.Table));
        for (var i = 0; i < told; i++) frames.TryDequeue(out _);
        for (var i = told; i < FirstFrames; i++) Push("room.billiards.balls_push", frames.Dequeue());
        ShowNext(frames);
    }

    private void ShowNext(Queue<SCBilliardsBallUpdatePush> frames)
    {
        if (Round.State != State.Sshotting || !frames.TryDequeue(out var next)) return;
        Push("room.billiards.balls_push", next);
        After(FrameTime, () => ShowNext(frames));
    }

    /// <summary>Judges a resident's shot as a player's client judges its own.</summary>
    private void Judge()
    {
        if (isOver || shot is not { } played) return;
        shot = null;
        var (own, other) = (Turn, Waiting);
        foreach (var (ball, rolled) in table.Balls.Zip(played.Table.Balls))
            (ball.Position, ball.Rotation, ball.IsOnTable) = (rolled.Position, rolled.Rotation, rolled.IsOnTable);
        var fault = played.FindFault(own.Balls);
        if (played.HasPottedBlack)
        {
            Finish(fault is null && played.HasClearedTable(own.Balls) ? own : other);
            return;
        }
        if (!hasBroken && !played.IsRealBreak) fault = "Invalid Strike";
        EndBreak();
        if (fault is null) Settle(own, other, played);
        if (fault is "Invalid Strike" or "You poted cue ball") table.Lay(0, table.FindSpot(center: fault != "Invalid Strike"));
        if (fault is not null)
        {
            Say(Relayed.EfaultMessage, new BilliardsCustomData.Types.FaultMessageParam { FaultMessage = fault });
            hasBallInHand = true;
        }
        Push("room.billiards.balls_push", Show(table));
        var playsOn = fault is null && played.HasScored(own.Balls);
        BeginRound(playsOn ? own : other, playsOn ? Round.ComboTimes + 1 : 0);
    }

    private void EndBreak()
    {
        if (hasBroken) return;
        MarkBreak();
        Say(Relayed.EballStriked, new BilliardsCustomData.Types.BallStriked());
    }

    /// <summary>The first balls that fall decide who plays which.</summary>
    private void Settle(BilliardsTeam own, BilliardsTeam other, BilliardsShot played)
    {
        var (solids, stripes) = (played.HasPotted(BallType.SolidsBall), played.HasPotted(BallType.StripesBall));
        if (own.Balls != BallType.Unknown || solids == stripes) return;
        var left = solids ? BallType.StripesBall : BallType.SolidsBall;
        Say(Relayed.EcheckBallsTypes, new BilliardsCustomData.Types.CheckBallTypesParam { Type = left, SetPlayerUid = other.Leader!.Uid });
        Assign(other, left);
    }

    private void Say(Relayed type, IMessage param, Player? only = null)
    {
        var told = new SCBilliardsBroadcast
        {
            Data = new BilliardsCustomData { Type = (int)type, TimeStamp = Clock.Milliseconds, Data = Any.Pack(param) }
        };
        if (only is null) Push("room.billiards.broadcast_push", told);
        else only.Push("room.billiards.broadcast_push", told);
    }

    private static SCBilliardsBallUpdatePush Show(BallTable now) => new() { Balls = { now.Balls.Select((ball, i) => Show(i, ball)) } };

    private static DefProto.Billiards.Types.Ball Show(int id, RollingBall ball) => new()
    {
        Id = id,
        IsFinished = !ball.IsOnTable,
        Transform = new DefProto.Billiards.Types.Ball.Types.Transform
        {
            Position = Point(ball.Position, BallDepth),
            Rotation = new Vector4 { X = ball.Rotation.X, Y = ball.Rotation.Y, Z = ball.Rotation.Z, W = ball.Rotation.W },
            Speed = Point(ball.Velocity, 0),
            AngularSpeed = ball.Spin,
        },
    };

    private static DefProto.Vector3 Point(Vector2 place, float depth) => new() { X = place.X, Y = place.Y, Z = depth };
}
