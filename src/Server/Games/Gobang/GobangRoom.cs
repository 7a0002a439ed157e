/*
 * Runs gobang rounds between two players and keeps what they see in one message, info, which is
 * pushed whole when a round starts, settles or breaks off. BeginRound replaces board and info
 * together and sets Init; after a pause the phase becomes Running and BeginTurn starts the first
 * turn. Each accepted stone goes through TryPlaceStone, which either passes the turn or calls
 * EndRound to settle. The board finds free places and lines while info carries the pieces, so a
 * stone must be entered in both. A player's leaving sets End instead.
 */
using DefProto;
using Google.Protobuf;
using Color = DefProto.Gobang.Types.Color;
using Phase = DefProto.Gobang.Types.Phase;
using Result = DefProto.Gobang.Types.Player.Types.Result;

namespace Server;

/// <summary>A gobang game between two players. They can play several rounds, until one of them wants to stop.</summary>
public sealed class GobangRoom : RematchRoom
{
    private const int PlainGift = 100002;
    private const int SpecialGift = 100005;

    private static readonly TimeSpan SetupTime = TimeSpan.FromSeconds(4);
    private static readonly TimeSpan TurnTime = TimeSpan.FromSeconds(60);

    private GobangBoard board = new();
    private SCGobangInfoPush info = new();
    private ServerClock.Timer? turnTimer;
    /// <summary>
    /// Not reset between rounds, so ids go on rising: if one round stops at 20, the next one starts
    /// with 21.
    /// </summary>
    private long lastPieceId;

    /// <summary>If a player has left, the other one sees a message first. Otherwise, both return to the lobby at once.</summary>
    protected override (string, IMessage)? ReturnToLobbyPush => info.Phase == Phase.End
        ? ("room.gobang.exit_push", new SCGobangExitPush())
        : ("room.gobang.again_push", new SCGobangAgainPush { Canceled = true });

    /// <summary>Places a stone for a player. Returns false if it isn't the player's turn, or if the place isn't free.</summary>
    internal bool TryPlaceStone(Player player, int x, int y)
    {
        // The phase check matters after the last stone too: the turn isn't passed then, so
        // CurrentTurnUid still names whoever placed it.
        if (info.Phase != Phase.Running || info.CurrentTurnUid != player.Uid || !board.IsFree(x, y)) return false;
        var piece = new DefProto.Gobang.Types.Piece
        {
            Id = ++lastPieceId, Color = info.Players[player.Uid].Color, Position = new Vector2Int32 { X = x, Y = y }
        };
        board.PlaceStone(x, y, piece.Color);
        info.Pieces.Add(piece.Id, piece);
        info.LastPieceId = piece.Id;
        var line = board.FindWinningLine(x, y);
        // A line counts before a full board, so a winning stone on the last free place is a win
        // and not a draw.
        var isOver = line.Count > 0 || board.IsFull;
        if (isOver) turnTimer?.Stop();
        else PassTurn();
        // Sent after PassTurn, so that it carries the next player's turn and start time, and
        // before EndRound, so that the stone arrives ahead of the result.
        Push("room.gobang.piece_push", new SCGobangPiecePush
        {
            Piece = piece,
            CurrentTurnUid = info.CurrentTurnUid,
            TurnBeginTime = info.TurnBeginTime,
            TurnCountdown = info.TurnCountdown,
        });
        if (isOver) EndRound(line.Count > 0 ? player.Uid : 0, line);
        return true;
    }

    protected override void Begin() => BeginRound();

    protected override void PushVotes(IEnumerable<long> players) =>
        Push("room.gobang.again_push", new SCGobangAgainPush { SelectedUids = { players } });

    protected override void OnJoined(Player player) => player.Push("room.gobang.info_push", info);

    /// <summary>Ends the game when a player leaves. The remaining player wins if there are stones on the board.</summary>
    protected override void OnLeft(Player player)
    {
        turnTimer?.Stop();
        // Read before the phase is overwritten: once a round is settled, its results stand and
        // aren't pushed again.
        var isDecided = info.Phase == Phase.Settle;
        info.Phase = Phase.End;
        if (!isDecided)
        {
            if (info.Pieces.Count > 0)
                foreach (var one in info.Players.Values) one.Result = one.Uid == player.Uid ? Result.Rlost : Result.Rwin;
            Push("room.gobang.info_push", info);
            ShowResults(Players.Select(left => new GameResult(left.Uid, Rank: 1)));
        }
        End();
    }

    /// <summary>Starts a round with an empty board. The player who had the white stones last time goes first.</summary>
    protected override void BeginRound()
    {
        // Must be read before info is replaced below. In the first round info has no players yet,
        // so chance decides.
        var black = info.Players.Values.FirstOrDefault(player => player.Color == Color.Cwhite)?.Uid
            ?? Players[Random.Next(Players.Count)].Uid;
        board = new GobangBoard();
        info = new SCGobangInfoPush { Phase = Phase.Init, StartTime = Clock.Milliseconds };
        foreach (var player in Players)
        {
            var record = player.CreatePlayerMessage();
            info.Players.Add(player.Uid, new DefProto.Gobang.Types.Player
            {
                Uid = player.Uid,
                Nickname = record.NickName,
                PhotoUrl = $"avatar:{record.Avatar}",
                Color = player.Uid == black ? Color.Cblack : Color.Cwhite,
                NormalGift = CreateThankYouOffer(player.Uid, PlainGift),
                SpecialGift = CreateThankYouOffer(player.Uid, SpecialGift, isSpecial: true),
            });
        }
        Push("room.gobang.info_push", info);
        // Until this runs the phase is Init, and TryPlaceStone refuses stones.
        RunAfter(SetupTime, () =>
        {
            info.Phase = Phase.Running;
            info.CurrentTurnUid = black;
            BeginTurn();
            Push("room.gobang.info_push", info);
        });
    }

    private void PassTurn()
    {
        info.CurrentTurnUid = Players.First(player => player.Uid != info.CurrentTurnUid).Uid;
        BeginTurn();
    }

    private void BeginTurn()
    {
        info.TurnBeginTime = Clock.Milliseconds;
        info.TurnCountdown = (long)TurnTime.TotalMilliseconds;
        // Without this, the timer of a player who moved in time would still fire and take the turn
        // from the next one.
        turnTimer?.Stop();
        var mover = Players.First(player => player.Uid == info.CurrentTurnUid);
        if (mover is Resident)
        {
            // Waits between 0.8 and 2.8 seconds; a random 0.5 gives 1.8. The countdown shown is
            // still the full turn time.
            turnTimer = RunAfter(TimeSpan.FromSeconds(0.8 + Random.NextDouble() * 2), () =>
            {
                var (x, y) = Server.Get<Gobang>().ChooseResidentMove(board, info.Players[mover.Uid].Color, Players);
                TryPlaceStone(mover, x, y);
            });
            return;
        }
        // Running out of time costs only the turn: no stone is placed, and PassTurn starts the
        // timer for the other player.
        turnTimer = RunAfter(TurnTime, () =>
        {
            PassTurn();
            Push("room.gobang.info_push", info);
        });
    }

    /// <summary>Ends the round.</summary>
    /// <param name="winnerUid">The winner's uid, or 0 for a draw.</param>
    private void EndRound(long winnerUid, List<(int X, int Y)> winningLine)
    {
        info.Phase = Phase.Settle;
        foreach (var player in info.Players.Values)
            player.Result = winnerUid == 0 ? Result.Rdraw : player.Uid == winnerUid ? Result.Rwin : Result.Rlost;
        if (winnerUid != 0) Server.Get<Gobang>().Strengths.UpdateRatings(Players, player => player.Uid == winnerUid);
        // Turns places into piece ids. A draw has an empty line and adds none; First throws if a
        // place has no piece in info.
        info.WinPieceId.Add(
            winningLine.Select(place => info.Pieces.Values.First(piece => (piece.Position.X, piece.Position.Y) == place).Id));
        Push("room.gobang.info_push", info);
        // Ranks come from the results set above: 1 and 2 after a win, 1 for both after a draw.
        ShowResults(info.Players.Values.Select(player => new GameResult(player.Uid, Rank: player.Result == Result.Rlost ? 2 : 1)));
    }
}
