using DefProto;
using State = DefProto.MatchThree.Types.State;

namespace Server;

/// <summary>Manages the turns in match-three, and the time limit for each move.</summary>
public sealed partial class MatchThreeRoom
{
    /// <summary>How long the server waits for a client to report the end of its player's turn.</summary>
    private static readonly TimeSpan TurnEndTime = TimeSpan.FromSeconds(1.5);

    private ServerClock.Timer? moveTimer;

    private TimeSpan TimePerMove => TimeSpan.FromSeconds(Rules.StepDuration);

    private MatchThree.Types.Player CurrentPlayer => info.Players[info.CurrentPlayerUid];

    private bool IsCurrentPlayerHere => Players.Any(player => player.Uid == info.CurrentPlayerUid);

    /// <summary>Starts the next turn when the current player's client reports that they have used all their moves.</summary>
    internal void EndTurn(Player player, int turnNumber)
    {
        if (info.State == State.SRunning
            && currentMove is null
            && info.CurrentPlayerUid == player.Uid
            && turnNumber == info.RoundId
            && CurrentPlayer.LeftStep == 0)
            BeginNextTurn();
    }

    private void BeginTurn()
    {
        info.CurrentPlayerUid = FindNextPlayerUid();
        info.RoundId++;
        CurrentPlayer.LeftStep = MovesPerTurn;
        StartMoveTimer();
        // Clients learn about the first turn from the message that starts the game.
        if (info.RoundId > 1)
            Push("room.matchthree.turn_push", new SCMatchThreeTurnPush { RoundId = info.RoundId, PlayerId = info.CurrentPlayerUid });
        Push("room.matchthree.info_push", info);
    }

    /// <summary>Returns the uid of the next player. If they have left, their teammate plays instead.</summary>
    private long FindNextPlayerUid()
    {
        var next = turnOrder[info.RoundId % turnOrder.Count];
        var team = Players.Select(player => player.Uid).Where(uid => info.Players[uid].Color == info.Players[next].Color).ToList();
        return team.Contains(next) ? next : team[0];
    }

    private void BeginNextTurn()
    {
        if (info.State != State.SRunning) return;
        currentMove = null;
        BeginTurn();
    }

    /// <summary>Starts the time limit for a player's next move, or schedules a resident's move.</summary>
    private void StartMoveTimer()
    {
        var wait = TimeSpan.FromMilliseconds(Math.Max(info.StartTime - Clock.Milliseconds, 0));
        CurrentPlayer.StepEndTime = Clock.Milliseconds + (long)(wait + TimePerMove).TotalMilliseconds;
        moveTimer?.Stop();
        // Residents move faster in four-player games, because players wait longer for their next turn.
        var thought = (1.2 + Random.NextDouble() * 1.6) / (Players.Count > 2 ? 2 : 1);
        if (Players.FirstOrDefault(player => player.Uid == info.CurrentPlayerUid) is Resident resident)
            moveTimer = RunAfter(wait + TimeSpan.FromSeconds(thought), () => PlayResidentMove(resident));
        else
            moveTimer = RunAfter(wait + TimePerMove, EndTurnEarly);
    }

    /// <summary>Ends a turn early, because the time has run out or no move is possible.</summary>
    private void EndTurnEarly()
    {
        if (info.State != State.SRunning || currentMove is not null) return;
        CurrentPlayer.LeftStep = 0;
        Push("room.matchthree.info_push", info);
        WaitForTurnEnd();
    }

    private void WaitForTurnEnd()
    {
        var round = info.RoundId;
        moveTimer?.Stop();
        moveTimer = RunAfter(TurnEndTime, () =>
        {
            if (info.RoundId == round) BeginNextTurn();
        });
    }

    /// <summary>Makes a move for a resident. Residents play better if the human players have won often.</summary>
    private void PlayResidentMove(Resident resident)
    {
        var moves = board.FindMoves();
        if (moves.Count == 0)
        {
            EndTurnEarly();
            return;
        }
        var bestMoveProbability = 0.15 * Server.Get<MatchThreeGame>().Strengths.GetLowestRating(Players);
        var chosen = Random.NextDouble() < bestMoveProbability ? moves.MaxBy(move => move.Count) : moves[Random.Next(moves.Count)];
        PlayMove(resident, info.RoundId, new MatchThree.Types.Operation
        {
            OperationType = MatchThree.Types.OperationType.OtMoveItem,
            MoveItemOp = new MatchThree.Types.MoveItemOp
            {
                SourceX = chosen.X,
                SourceY = chosen.Y,
                TargetX = chosen.ToX,
                TargetY = chosen.ToY,
                Direction = new Vector3(chosen.ToX - chosen.X, chosen.Y - chosen.ToY, 0),
            },
        });
    }
}
