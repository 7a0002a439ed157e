using DefProto;
using State = DefProto.MatchThree.Types.State;

namespace Server;

/// <summary>Who moves, and for how long.</summary>
public sealed partial class MatchThreeRoom
{
    /// <summary>A client that is there tells much sooner that its turn is over.</summary>
    private static readonly TimeSpan TurnEndTime = TimeSpan.FromSeconds(1.5);

    private ServerClock.Timer? stepTimer;

    private TimeSpan StepTime => TimeSpan.FromSeconds(Rules.StepDuration);

    private MatchThree.Types.Player Mover => info.Players[info.CurrentPlayerUid];

    private bool IsMoverHere => Players.Any(player => player.Uid == info.CurrentPlayerUid);

    /// <summary>A player's client has seen that no move is left.</summary>
    internal void EndTurn(Player player, int round)
    {
        if (info.State == State.SRunning
            && move is null
            && info.CurrentPlayerUid == player.Uid
            && round == info.RoundId
            && Mover.LeftStep == 0)
            PassTurn();
    }

    private void BeginTurn()
    {
        info.CurrentPlayerUid = FindNext();
        info.RoundId++;
        Mover.LeftStep = StepsOfTurn;
        StartStep();
        // The first turn is announced by the game's beginning.
        if (info.RoundId > 1)
            Push("room.matchthree.turn_push", new SCMatchThreeTurnPush { RoundId = info.RoundId, PlayerId = info.CurrentPlayerUid });
        Push("room.matchthree.info_push", info);
    }

    /// <summary>The teams take turns: whose partner has gone moves in their place, too.</summary>
    private long FindNext()
    {
        var next = order[info.RoundId % order.Count];
        var team = Players.Select(player => player.Uid).Where(uid => info.Players[uid].Color == info.Players[next].Color).ToList();
        return team.Contains(next) ? next : team[0];
    }

    private void PassTurn()
    {
        if (info.State != State.SRunning) return;
        move = null;
        BeginTurn();
    }

    /// <summary>The clock of one move; the first begins with the game.</summary>
    private void StartStep()
    {
        var wait = TimeSpan.FromMilliseconds(Math.Max(info.StartTime - Clock.Milliseconds, 0));
        Mover.StepEndTime = Clock.Milliseconds + (long)(wait + StepTime).TotalMilliseconds;
        stepTimer?.Stop();
        // Where four play, a player waits for three others.
        var thought = (1.2 + Random.NextDouble() * 1.6) / (Players.Count > 2 ? 2 : 1);
        if (Players.FirstOrDefault(player => player.Uid == info.CurrentPlayerUid) is Resident resident)
            stepTimer = After(wait + TimeSpan.FromSeconds(thought), () => MoveFor(resident));
        else
            stepTimer = After(wait + StepTime, GiveUpTurn);
    }

    /// <summary>Who lets their time run out loses the moves that are left.</summary>
    private void GiveUpTurn()
    {
        if (info.State != State.SRunning || move is not null) return;
        Mover.LeftStep = 0;
        Push("room.matchthree.info_push", info);
        FinishTurnSoon();
    }

    private void FinishTurnSoon()
    {
        var round = info.RoundId;
        stepTimer?.Stop();
        stepTimer = After(TurnEndTime, () =>
        {
            if (info.RoundId == round) PassTurn();
        });
    }

    /// <summary>Residents take any of the moves that they see, and against good players more often the best.</summary>
    private void MoveFor(Resident resident)
    {
        var moves = board.FindMoves();
        if (moves.Count == 0)
        {
            GiveUpTurn();
            return;
        }
        var care = 0.15 * Server.Get<MatchThreeGame>().Strengths.Of(Players);
        var chosen = Random.NextDouble() < care ? moves.MaxBy(move => move.Count) : moves[Random.Next(moves.Count)];
        Move(resident, info.RoundId, new MatchThree.Types.Operation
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
