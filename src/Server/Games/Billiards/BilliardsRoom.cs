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
/// A billiards match. The shooter's client simulates and judges the shot. The server manages the turns, relays messages and plays for
/// residents.
/// </summary>
public sealed partial class BilliardsRoom : GameRoom
{
    /// <summary>
    /// The client version that the server reports for every player. With a lower version, clients don't report when the balls have stopped.
    /// </summary>
    private const int ClientVersion = 25;

    private static readonly TimeSpan LookingTime = TimeSpan.FromSeconds(1.5);
    private static readonly TimeSpan TurnTime = TimeSpan.FromSeconds(60);
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(8);
    private static readonly TimeSpan LongestShot = TimeSpan.FromSeconds(60);

    private readonly List<BilliardsTeam> teams = [];
    private readonly SCBilliardsDataPush data = new();
    private readonly HashSet<long> playersWithBallsAtRest = [];
    private readonly BallTable table = new();

    /// <summary>The table at the start of the current shot, when only the white ball is moving.</summary>
    private BallTable struckTable = new();

    /// <summary>Number of frames of the current shot that the server has received from the shooter's client.</summary>
    private int receivedFrameCount;
    private ServerClock.Timer? turnTimer;
    private BilliardsTeam? winner;
    private DateTimeOffset turnBegan;
    private long cueHolder;
    private long shooter;
    private bool isOver;
    private bool hasBallInHand;
    private bool hasBroken;

    /// <summary>Null after the match, because the result window already takes the players back to the lobby.</summary>
    protected override (string, IMessage)? ReturnToLobbyPush => isOver ? null : ("room.billiards.end", new SCBilliardsEnd());

    private DefProto.Billiards.Types.Round Round => data.Round;

    private BilliardsTeam CurrentTeam => teams.First(team => team.Id == Round.CurTeamId);

    private bool HasPottedBall => table.Balls.Where((ball, i) => !ball.IsOnTable && struckTable.Balls[i].IsOnTable).Any();

    private BilliardsTeam OtherTeam => teams.First(team => team.Id != Round.CurTeamId);

    /// <summary>Handles a client's report that its player has struck the white ball, or that all balls have stopped.</summary>
    internal bool TryApplyShotReport(Player player, CSBilliardsRoundState report)
    {
        if (isOver || report.RoundId != Round.Id || !Players.Contains(player)) return false;
        if (report.State == State.Sshotting
            && Round.State == State.Sstarting
            && CurrentTeam.Players.Contains(player)
            && (cueHolder == 0 || cueHolder == player.Uid))
        {
            BeginShot(player);
            return true;
        }
        if (report.State != State.Send || Round.State != State.Sshotting) return false;
        playersWithBallsAtRest.Add(player.Uid);
        if (Players.All(other => other is Resident || !IsOnline(other) || playersWithBallsAtRest.Contains(other.Uid))) EndShot();
        else if (player.Uid == shooter) StartTurnTimer(Patience, EndShot);
        return true;
    }

    /// <summary>Ends the match or starts the next turn, as decided by the client that judges the last shot.</summary>
    internal bool TryApplyVerdict(Player player, CSBilliardsRoundEnd verdict)
    {
        if (isOver || !MayJudgeShot(player)) return false;
        if (verdict.Result != Result.Rnone)
        {
            if (Round.State != State.Send || teams.Find(team => team.Id == verdict.WinnerTeamId) is not { } winningTeam) return false;
            EndMatch(winningTeam);
            return true;
        }
        if (teams.Find(team => team.Id == verdict.NextTeamId) is not { Players.Count: > 0 } next) return false;
        // A team may only continue if its last shot has potted a ball.
        if (next == CurrentTeam && !(Round.State == State.Send && HasPottedBall)) return false;
        BeginTurn(next, next == CurrentTeam && Round.State == State.Send ? Round.ComboTimes + 1 : 0);
        return true;
    }

    internal void UpdateBalls(Player player, IEnumerable<DefProto.Billiards.Types.Ball> balls)
    {
        if (isOver || Round.State == State.Sstarting || !MayJudgeShot(player)) return;
        var seen = balls.Take(BallTable.Count).ToList();
        for (var i = 0; i < seen.Count; i++) UpdateBall(table.Balls[i], seen[i]);
        if (Round.State == State.Sshotting && receivedFrameCount++ == 0) SaveTableAtStartOfShot(seen);
        Push("room.billiards.balls_push", new SCBilliardsBallUpdatePush { Balls = { seen } }, except: player);
    }

    /// <summary>
    /// Relays a client's message to the others. Only the player who holds the cue or judges the current shot may send one.
    /// </summary>
    internal void RelayMessage(Player player, BilliardsCustomData? message)
    {
        if (isOver
            || message is not { Data: not null, Type: > (int)Relayed.Eunknown and <= (int)Relayed.EshotForce }
            || !(Round.State == State.Sstarting ? cueHolder == player.Uid : MayJudgeOwnTeamsShot(player)))
            return;
        ApplyMessage(message);
        Push("room.billiards.broadcast_push", new SCBilliardsBroadcast { Data = message }, except: player);
    }

    /// <summary>Gives a player the cue if it's their team's turn and their partner isn't holding it.</summary>
    internal bool TryTakeCue(Player player)
    {
        if (isOver || Round.State != State.Sstarting || !CurrentTeam.Players.Contains(player)
            || (cueHolder != 0 && cueHolder != player.Uid))
            return false;
        SetCueHolder(player.Uid);
        return true;
    }

    internal void ReturnCue(Player player)
    {
        if (cueHolder == player.Uid) SetCueHolder(0);
    }

    protected override void Begin()
    {
        var cues = Server.Get<Billiards>();
        teams.AddRange(Sides.Select(side => new BilliardsTeam(side.Key + 1, [.. side])));
        data.Phase = DefProto.Billiards.Types.Phase.Running;
        // Rack the balls again if a straight break at full power would pot the black ball and lose the match.
        do table.RackBalls((int)(data.RandSeed = Random.Next()));
        while (new BilliardsShot(table, Vector2.UnitY, BilliardsShot.MaxPower).HasPottedBlack);
        data.Round = new DefProto.Billiards.Types.Round { CurTeamId = 1 };
        foreach (var team in teams)
            foreach (var player in team.Players)
            {
                var record = player.CreatePlayerMessage();
                data.Players[player.Uid] = new DefProto.Billiards.Types.Player
                {
                    Uid = player.Uid,
                    CueId = cues.GetCue(team.Players),
                    Nickname = record.NickName,
                    PhotoUrl = $"avatar:{record.Avatar}",
                    TeamId = team.Id,
                    UserVersion = ClientVersion,
                    IsOnline = true,
                    IsLeader = player == team.Leader,
                };
            }
        Push("room.billiards.update", data);
        var first = teams[Random.Next(teams.Count)];
        RunAfter(LookingTime, () => BeginTurn(first, 0));
    }

    /// <summary>Shows the current table to a spectator, or to a player who comes back.</summary>
    protected override void OnJoined(Player player)
    {
        if (Players.Contains(player)) MarkOnline(player);
        var now = data.Clone();
        now.IsReconnect = true;
        now.Round.Balls.Add(ToMessage(table).Balls);
        // Tell the client about the foul before the turn starts. Otherwise, the player couldn't place the white ball.
        var mayLayWhite = hasBallInHand && Round.State == State.Sstarting && CurrentTeam.Players.Contains(player);
        if (mayLayWhite) now.Round.State = State.Send;
        player.Push("room.billiards.update", now);
        if (mayLayWhite) PushMessage(Relayed.EfaultMessage, new BilliardsCustomData.Types.FaultMessageParam(), player);
        // Send the state again, because clients ignore it in the update above unless a turn has just started.
        if (mayLayWhite || Round.State != State.Sstarting) PushState(player);
    }

    /// <summary>Returns whether a position sent by a client lies on the table.</summary>
    private static bool IsPositionOnTable(DefProto.Vector3 position) =>
        MathF.Abs(position.X - BallTable.Center.X) < BallTable.HalfSize.X
            && MathF.Abs(position.Y - BallTable.Center.Y) < BallTable.HalfSize.Y;

    private static void UpdateBall(RollingBall ball, DefProto.Billiards.Types.Ball state)
    {
        ball.IsOnTable = !state.IsFinished;
        if (state.Transform?.Position is { } place && IsPositionOnTable(place))
            ball.Position = new System.Numerics.Vector2(place.X, place.Y);
        if (state.Transform?.Rotation is { } turn) ball.Rotation = turn;
        ball.Stop();
    }

    private void SaveTableAtStartOfShot(List<DefProto.Billiards.Types.Ball> balls)
    {
        struckTable = table.Copy();
        if (balls.FirstOrDefault()?.Transform is not { Speed: { } speed, AngularSpeed: { } spin }) return;
        (struckTable.Balls[0].Velocity, struckTable.Balls[0].Spin) = (new Vector2(speed.X, speed.Y), spin);
    }

    /// <summary>Returns whether a player's client may judge the current shot. Normally, only the shooter's client may do so.</summary>
    private bool MayJudgeShot(Player player) =>
        CurrentTeam.Players.Exists(IsOnline)
            ? MayJudgeOwnTeamsShot(player)
            : OtherTeam.Leader == player && (Round.State != State.Sstarting || Clock.Now - turnBegan > TurnTime - Patience);

    /// <summary>
    /// Returns whether a player's client may judge a shot of their own team. The partner's client does so if the shooter is offline.
    /// </summary>
    private bool MayJudgeOwnTeamsShot(Player player)
    {
        if (!Players.Contains(player) || !CurrentTeam.Players.Contains(player)) return false;
        if (Round.State == State.Sstarting) return Clock.Now - turnBegan > TurnTime - Patience && player == CurrentTeam.Leader;
        return player.Uid == shooter || !Players.Any(other => other.Uid == shooter && IsOnline(other));
    }

    private void BeginTurn(BilliardsTeam team, int comboCount)
    {
        if (isOver) return;
        if (team != CurrentTeam || Round.State != State.Send) team.SelectNextPlayer();
        var player = FindCurrentPlayer(team);
        SetCueHolder(0);
        shooter = 0;
        playersWithBallsAtRest.Clear();
        turnBegan = Clock.Now;
        hasBallInHand &= team != CurrentTeam && Round.State == State.Send;
        Round.Id++;
        Round.State = State.Sstarting;
        Round.CurTeamId = team.Id;
        Round.CurPlayerUid = player.Uid;
        Round.ComboTimes = comboCount;
        Round.Deadline = Clock.Milliseconds + (long)TurnTime.TotalMilliseconds;
        Round.Cue = null;
        PushState();
        StartTurnTimer(TurnTime + Patience, () => BeginTurn(OtherTeam, 0));
        if (player is Resident) PlayTurn(player);
    }

    private void BeginShot(Player player)
    {
        shooter = player.Uid;
        if (player is Resident) SetCueHolder(0);
        playersWithBallsAtRest.Clear();
        struckTable = table.Copy();
        receivedFrameCount = 0;
        hasBallInHand = false;
        Round.State = State.Sshotting;
        PushState();
        StartTurnTimer(LongestShot, EndShot);
    }

    /// <summary>Ends the current shot, so that it can be judged.</summary>
    private void EndShot()
    {
        if (isOver || Round.State != State.Sshotting) return;
        Round.State = State.Send;
        PushState();
        if (Players.Any(player => player is Resident && player.Uid == shooter)) RunAfter(JudgingTime, JudgeResidentShot);
        else StartTurnTimer(Patience, () => BeginTurn(OtherTeam, 0));
    }

    /// <summary>Ends the match.</summary>
    private void EndMatch(BilliardsTeam winningTeam)
    {
        isOver = true;
        winner = winningTeam;
        turnTimer?.Stop();
        var end = new SCBilliardsEnd { WinnerTeamId = winningTeam.Id, WinnerUid = winningTeam.Leader?.Uid ?? 0 };
        foreach (var player in Players)
            if (RoundGifts.HasGiftRecipient(FindGiftRecipients(player.Uid), player.Uid) && CreateMatchEndOffers(player) is { } offers)
                end.Gifts[player.Uid] = offers;
        if (teams.Exists(team => team.Players.TrueForAll(player => player is Resident)))
            Server.Get<Billiards>().Strengths.UpdateRatings(Players, winningTeam.Players.Contains);
        data.Phase = DefProto.Billiards.Types.Phase.End;
        Push("room.billiards.end", end);
        ShowResults(teams.SelectMany(team => team.Players.Select(player => new GameResult(player.Uid, Rank: team == winningTeam ? 1 : 2))));
    }

    private void SetCueHolder(long playerUid)
    {
        if (cueHolder == playerUid) return;
        cueHolder = playerUid;
        Push("room.billiards.operator_push", new SCBilliardsOperatorPush { CurPlayerUid = playerUid });
    }

    private void PushState(Player? recipient = null)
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
        if (recipient is null) Push("room.billiards.roundState_push", push);
        else recipient.Push("room.billiards.roundState_push", push);
    }

    /// <summary>Starts a new time limit, which replaces the previous one. The action runs when the time is up.</summary>
    private void StartTurnTimer(TimeSpan timeout, Action onTimeout)
    {
        turnTimer?.Stop();
        turnTimer = RunAfter(timeout, onTimeout);
    }

    /// <summary>Applies a client's message to the server's copy of the match, which residents and returning players depend on.</summary>
    private void ApplyMessage(BilliardsCustomData message)
    {
        switch ((Relayed)message.Type)
        {
            case Relayed.EcheckBallsTypes when message.Data.TryUnpack<BilliardsCustomData.Types.CheckBallTypesParam>(out var types):
                AssignBallType(teams.Find(team => data.Players.GetValueOrDefault(types.SetPlayerUid)?.TeamId == team.Id), types.Type);
                break;
            case Relayed.EfaultMessage:
                hasBallInHand = true;
                break;
            case Relayed.ErotateCue when message.Data.TryUnpack<BilliardsCustomData.Types.RotateCueParam>(out var turn):
                (Round.Cue ??= new DefProto.Billiards.Types.Cue()).Rotation = turn.Rotation;
                break;
            case Relayed.EmoveWhiteBall when message.Data.TryUnpack<BilliardsCustomData.Types.MoveWhiteBallParam>(out var move)
                && move.Position is { } place && IsPositionOnTable(place):
                table.PlaceBall(0, new System.Numerics.Vector2(place.X, place.Y));
                break;
            case Relayed.EballStriked:
                MarkOpeningShotDone();
                break;
        }
    }

    private void MarkOpeningShotDone()
    {
        hasBroken = true;
        foreach (var player in data.Players.Values) player.IsShotDone = true;
    }

    private void AssignBallType(BilliardsTeam? team, BallType ballType)
    {
        if (team is null || team.Balls != BallType.Unknown || ballType is not (BallType.SolidsBall or BallType.StripesBall)) return;
        team.Balls = ballType;
        teams.First(other => other != team).Balls = ballType == BallType.SolidsBall ? BallType.StripesBall : BallType.SolidsBall;
        foreach (var player in data.Players.Values) player.BallType = teams[player.TeamId - 1].Balls;
    }
}
