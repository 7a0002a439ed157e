using DefProto;
using Engine;
using Google.Protobuf;
using BallType = DefProto.Billiards.Types.Ball.Types.Type;
using Relayed = DefProto.BilliardsCustomData.Types.Type;
using Result = DefProto.Billiards.Types.Result;
using State = DefProto.Billiards.Types.State;
using Vector2 = System.Numerics.Vector2;

namespace Server;

/// <summary>
/// One match. The client that strikes moves the balls and judges its shot; the server decides whose turn it is, passes on
/// what that client tells, and plays for residents.
/// </summary>
public sealed partial class BilliardsRoom : GameRoom
{
    /// <summary>Client version from which on everybody tells when the balls lie still.</summary>
    private const int Version = 25;

    private static readonly TimeSpan LookingTime = TimeSpan.FromSeconds(1.5);
    private static readonly TimeSpan TurnTime = TimeSpan.FromSeconds(60);
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(8);
    private static readonly TimeSpan LongestShot = TimeSpan.FromSeconds(60);

    private readonly List<BilliardsTeam> teams = [];
    private readonly SCBilliardsDataPush data = new();
    private readonly HashSet<long> still = [];
    private readonly BallTable table = new();

    /// <summary>The table as the white ball has just been struck.</summary>
    private BallTable struck = new();

    /// <summary>So many pictures of this shot has a player told.</summary>
    private int told;
    private ServerClock.Timer? limit;
    private BilliardsTeam? winner;
    private DateTimeOffset turnBegan;
    private long holder;
    private long shooter;
    private bool isOver;
    private bool hasBallInHand;
    private bool hasBroken;

    /// <summary>The end of a match leads out by itself.</summary>
    protected override (string, IMessage)? Farewell => isOver ? null : ("room.billiards.end", new SCBilliardsEnd());

    private DefProto.Billiards.Types.Round Round => data.Round;

    private BilliardsTeam Turn => teams.First(team => team.Id == Round.CurTeamId);

    private bool HasPotted => table.Balls.Where((ball, i) => !ball.IsOnTable && struck.Balls[i].IsOnTable).Any();

    private BilliardsTeam Waiting => teams.First(team => team.Id != Round.CurTeamId);

    /// <summary>A player strikes, or has seen all balls come to rest.</summary>
    internal bool ChangeState(Player player, CSBilliardsRoundState told)
    {
        if (isOver || told.RoundId != Round.Id || !Players.Contains(player)) return false;
        if (told.State == State.Sshotting
            && Round.State == State.Sstarting
            && Turn.Players.Contains(player)
            && (holder == 0 || holder == player.Uid))
        {
            BeginShot(player);
            return true;
        }
        if (told.State != State.Send || Round.State != State.Sshotting) return false;
        still.Add(player.Uid);
        if (Players.All(other => other is Resident || !IsThere(other) || still.Contains(other.Uid))) EndShot();
        else if (player.Uid == shooter) Limit(Patience, EndShot);
        return true;
    }

    /// <summary>The verdict on a shot, or the end of a turn that nobody used.</summary>
    internal bool EndRound(Player player, CSBilliardsRoundEnd verdict)
    {
        if (isOver || !MayJudge(player)) return false;
        if (verdict.Result != Result.Rnone)
        {
            if (Round.State != State.Send || teams.Find(team => team.Id == verdict.WinnerTeamId) is not { } best) return false;
            Finish(best);
            return true;
        }
        if (teams.Find(team => team.Id == verdict.NextTeamId) is not { Players.Count: > 0 } next) return false;
        // Nobody goes on but for a ball that has just gone.
        if (next == Turn && !(Round.State == State.Send && HasPotted)) return false;
        BeginRound(next, next == Turn && Round.State == State.Send ? Round.ComboTimes + 1 : 0);
        return true;
    }

    internal void ShowBalls(Player player, IEnumerable<DefProto.Billiards.Types.Ball> balls)
    {
        if (isOver || Round.State == State.Sstarting || !MayJudge(player)) return;
        var seen = balls.Take(BallTable.Count).ToList();
        for (var i = 0; i < seen.Count; i++) Take(table.Balls[i], seen[i]);
        if (Round.State == State.Sshotting && told++ == 0) KeepStrike(seen);
        Push("room.billiards.balls_push", new SCBilliardsBallUpdatePush { Balls = { seen } }, except: player);
    }

    /// <summary>Whoever holds the cue shows what they do with it; whoever judges a shot tells the verdict.</summary>
    internal void Relay(Player player, BilliardsCustomData? told)
    {
        if (isOver
            || told is not { Data: not null, Type: > (int)Relayed.Eunknown and <= (int)Relayed.EshotForce }
            || !(Round.State == State.Sstarting ? holder == player.Uid : MayJudgeOwn(player)))
            return;
        Learn(told);
        Push("room.billiards.broadcast_push", new SCBilliardsBroadcast { Data = told }, except: player);
    }

    /// <summary>Only one player of a team holds the cue.</summary>
    internal bool TakeCue(Player player)
    {
        if (isOver || Round.State != State.Sstarting || !Turn.Players.Contains(player) || (holder != 0 && holder != player.Uid))
            return false;
        Hold(player.Uid);
        return true;
    }

    internal void GiveCueBack(Player player)
    {
        if (holder == player.Uid) Hold(0);
    }

    protected override void Begin()
    {
        var cues = Server.Get<Billiards>();
        teams.AddRange(Sides.Select(side => new BilliardsTeam(side.Key + 1, [.. side])));
        data.Phase = DefProto.Billiards.Types.Phase.Running;
        // Whoever breaks as they are told, straight and with all their power, must not lose by it: the black ball stays on the table.
        do table.Rack((int)(data.RandSeed = Random.Next()));
        while (new BilliardsShot(table, Vector2.UnitY, BilliardsShot.MostPower).HasPottedBlack);
        data.Round = new DefProto.Billiards.Types.Round { CurTeamId = 1 };
        foreach (var team in teams)
            foreach (var player in team.Players)
            {
                var record = player.Describe();
                data.Players[player.Uid] = new DefProto.Billiards.Types.Player
                {
                    Uid = player.Uid,
                    CueId = cues.CueOf(team.Players),
                    Nickname = record.NickName,
                    PhotoUrl = $"avatar:{record.Avatar}",
                    TeamId = team.Id,
                    UserVersion = Version,
                    IsOnline = true,
                    IsLeader = player == team.Leader,
                };
            }
        Push("room.billiards.update", data);
        var first = teams[Random.Next(teams.Count)];
        After(LookingTime, () => BeginRound(first, 0));
    }

    /// <summary>Somebody watches or comes back, and sees the table as it is.</summary>
    protected override void OnCame(Player player)
    {
        if (Players.Contains(player)) Welcome(player);
        var now = data.Clone();
        now.IsReconnect = true;
        now.Round.Balls.Add(Show(table).Balls);
        // Whoever may lay the white ball hears of the foul before their round begins.
        var mayLayWhite = hasBallInHand && Round.State == State.Sstarting && Turn.Players.Contains(player);
        if (mayLayWhite) now.Round.State = State.Send;
        player.Push("room.billiards.update", now);
        if (mayLayWhite) Say(Relayed.EfaultMessage, new BilliardsCustomData.Types.FaultMessageParam(), player);
        // Only a round that begins is part of the update.
        if (mayLayWhite || Round.State != State.Sstarting) PushState(player);
    }

    /// <summary>Residents play on with what a client has told: it must be a place on the table.</summary>
    private static bool IsOnCloth(DefProto.Vector3 place) =>
        MathF.Abs(place.X - BallTable.Center.X) < BallTable.Reach.X && MathF.Abs(place.Y - BallTable.Center.Y) < BallTable.Reach.Y;

    private static void Take(RollingBall ball, DefProto.Billiards.Types.Ball told)
    {
        ball.IsOnTable = !told.IsFinished;
        if (told.Transform?.Position is { } place && IsOnCloth(place)) ball.Position = new System.Numerics.Vector2(place.X, place.Y);
        if (told.Transform?.Rotation is { } turn) ball.Rotation = turn;
        ball.Stop();
    }

    private void KeepStrike(List<DefProto.Billiards.Types.Ball> seen)
    {
        struck = table.Copy();
        if (seen.FirstOrDefault()?.Transform is not { Speed: { } speed, AngularSpeed: { } spin }) return;
        (struck.Balls[0].Velocity, struck.Balls[0].Spin) = (new Vector2(speed.X, speed.Y), spin);
    }

    /// <summary>Whoever struck; a teammate when they have left, and the other side when nobody of theirs is there.</summary>
    private bool MayJudge(Player player) =>
        Turn.Players.Exists(IsThere)
            ? MayJudgeOwn(player)
            : Waiting.Leader == player && (Round.State != State.Sstarting || Clock.Now - turnBegan > TurnTime - Patience);

    /// <summary>A partner speaks for whoever struck once they have gone, also while their place waits for them.</summary>
    private bool MayJudgeOwn(Player player)
    {
        if (!Players.Contains(player) || !Turn.Players.Contains(player)) return false;
        if (Round.State == State.Sstarting) return Clock.Now - turnBegan > TurnTime - Patience && player == Turn.Leader;
        return player.Uid == shooter || !Players.Any(other => other.Uid == shooter && IsThere(other));
    }

    private void BeginRound(BilliardsTeam team, int combo)
    {
        if (isOver) return;
        if (team != Turn || Round.State != State.Send) team.Visit();
        var mover = MoverOf(team);
        Hold(0);
        shooter = 0;
        still.Clear();
        turnBegan = Clock.Now;
        hasBallInHand &= team != Turn && Round.State == State.Send;
        Round.Id++;
        Round.State = State.Sstarting;
        Round.CurTeamId = team.Id;
        Round.CurPlayerUid = mover.Uid;
        Round.ComboTimes = combo;
        Round.Deadline = Clock.Milliseconds + (long)TurnTime.TotalMilliseconds;
        Round.Cue = null;
        PushState();
        Limit(TurnTime + Patience, () => BeginRound(Waiting, 0));
        if (mover is Resident) Play(mover);
    }

    private void BeginShot(Player player)
    {
        shooter = player.Uid;
        if (player is Resident) Hold(0);
        still.Clear();
        struck = table.Copy();
        told = 0;
        hasBallInHand = false;
        Round.State = State.Sshotting;
        PushState();
        Limit(LongestShot, EndShot);
    }

    /// <summary>The balls lie still for all; whoever struck judges now.</summary>
    private void EndShot()
    {
        if (isOver || Round.State != State.Sshotting) return;
        Round.State = State.Send;
        PushState();
        if (Players.Any(player => player is Resident && player.Uid == shooter)) After(JudgingTime, Judge);
        else Limit(Patience, () => BeginRound(Waiting, 0));
    }

    /// <param name="gone">Who is on their way out: nobody thanks them any more.</param>
    private void Finish(BilliardsTeam best, Player? gone = null)
    {
        isOver = true;
        winner = best;
        limit?.Stop();
        var end = new SCBilliardsEnd { WinnerTeamId = best.Id, WinnerUid = best.Leader?.Uid ?? 0 };
        foreach (var player in Players)
            if (RoundGifts.AreDue(MatesOf(player.Uid).Where(mate => mate != gone), player.Uid) && OfferAtEnd(player) is { } offers)
                end.Gifts[player.Uid] = offers;
        if (teams.Exists(team => team.Players.TrueForAll(player => player is Resident)))
            Server.Get<Billiards>().Strengths.Learn(Players, best.Players.Contains);
        data.Phase = DefProto.Billiards.Types.Phase.End;
        Push("room.billiards.end", end);
        Settle(teams.SelectMany(team => team.Players.Select(player => new GameResult(player.Uid, Rank: team == best ? 1 : 2))));
    }

    private void Hold(long uid)
    {
        if (holder == uid) return;
        holder = uid;
        Push("room.billiards.operator_push", new SCBilliardsOperatorPush { CurPlayerUid = uid });
    }

    private void PushState(Player? only = null)
    {
        var push = new SCBilliardsRoundStatePush
        {
            State = Round.State,
            RoundId = Round.Id,
            CurPlayerUid = Round.CurPlayerUid,
            CurTeamId = Round.CurTeamId,
            CurCombats = Round.ComboTimes,
            CurShottingPlayerUid = shooter,
        };
        if (only is null) Push("room.billiards.roundState_push", push);
        else only.Push("room.billiards.roundState_push", push);
    }

    /// <summary>Goes on by itself when nobody does what is due.</summary>
    private void Limit(TimeSpan time, Action action)
    {
        limit?.Stop();
        limit = After(time, action);
    }

    /// <summary>Keeps what whoever comes later must know, and what residents play by.</summary>
    private void Learn(BilliardsCustomData told)
    {
        switch ((Relayed)told.Type)
        {
            case Relayed.EcheckBallsTypes when told.Data.TryUnpack<BilliardsCustomData.Types.CheckBallTypesParam>(out var types):
                Assign(teams.Find(team => data.Players.GetValueOrDefault(types.SetPlayerUid)?.TeamId == team.Id), types.Type);
                break;
            case Relayed.EfaultMessage:
                hasBallInHand = true;
                break;
            case Relayed.ErotateCue when told.Data.TryUnpack<BilliardsCustomData.Types.RotateCueParam>(out var turn):
                (Round.Cue ??= new DefProto.Billiards.Types.Cue()).Rotation = turn.Rotation;
                break;
            case Relayed.EmoveWhiteBall when told.Data.TryUnpack<BilliardsCustomData.Types.MoveWhiteBallParam>(out var move)
                && move.Position is { } place && IsOnCloth(place):
                table.Lay(0, new System.Numerics.Vector2(place.X, place.Y));
                break;
            case Relayed.EballStriked:
                MarkBreak();
                break;
        }
    }

    private void MarkBreak()
    {
        hasBroken = true;
        foreach (var player in data.Players.Values) player.IsShotDone = true;
    }

    private void Assign(BilliardsTeam? team, BallType balls)
    {
        if (team is null || team.Balls != BallType.Unknown || balls is not (BallType.SolidsBall or BallType.StripesBall)) return;
        team.Balls = balls;
        teams.First(other => other != team).Balls = balls == BallType.SolidsBall ? BallType.StripesBall : BallType.SolidsBall;
        foreach (var player in data.Players.Values) player.BallType = teams[player.TeamId - 1].Balls;
    }
}
