using DefProto;
using Operation = DefProto.MatchThree.Types.Operation;
using OperationEnd = DefProto.MatchThree.Types.OperationEnd;
using OperationType = DefProto.MatchThree.Types.OperationType;
using State = DefProto.MatchThree.Types.State;

namespace Server;

/// <summary>What a move does, from the swap until every board is still.</summary>
public sealed partial class MatchThreeRoom
{
    /// <summary>How much longer the slowest may take than the first.</summary>
    private static readonly TimeSpan PatienceTime = TimeSpan.FromSeconds(4);

    /// <summary>The last blow is seen before the game ends; what else falls doesn't matter any more.</summary>
    private static readonly TimeSpan LastBlowTime = TimeSpan.FromSeconds(1);

    /// <summary>However long a chain is, one move takes no more than this share of a team's strength.</summary>
    private const float MostOfTeam = 0.3f;

    private RunningMove? move;
    private long lastMove;

    /// <returns>The seed of the pieces to come; none when the player can't move now.</returns>
    internal int? Move(Player player, int round, Operation? operation)
    {
        // Who goes on need not wait until the others have seen the end of the last move.
        if (move is { } last && info.CurrentPlayerUid == player.Uid && last.Ends.ContainsKey(player.Uid)) CloseMove(last);
        if (info.State != State.SRunning || move is not null || info.CurrentPlayerUid != player.Uid || round != info.RoundId) return null;
        if (Mover.LeftStep < 1 || Clock.Milliseconds < info.StartTime || operation is not { OperationType: OperationType.OtMoveItem, MoveItemOp: { } swap }) return null;
        if (!MatchThreeBoard.AreNeighbours(swap.SourceX, swap.SourceY, swap.TargetX, swap.TargetY)) return null;
        var begun = move = new RunningMove(++lastMove);
        info.RandSeed = DrawSeed();
        stepTimer?.Stop();
        Push("room.matchthree.operation_push", new SCMatchThreeOperationPush
        {
            OperationUuid = begun.Id,
            PlayerId = player.Uid,
            Operation = new Operation { OperationType = OperationType.OtMoveItem, MoveItemOp = swap, RandSeed = info.RandSeed },
            Board = { board.ToRows() },
        });
        After(TimeSpan.FromSeconds(Rules.WaitOperationEndDuration), () => CloseMove(begun));
        return info.RandSeed;
    }

    /// <summary>Pieces have gone together. Everybody's client tells of them; the first who does counts.</summary>
    internal void Strike(Player player, CSMatchThreeEliminate request)
    {
        if (move is not { } running || running.Id != request.OperationUuid || !Players.Contains(player)) return;
        if (request.EliminateCount is < 1 or > MatchThreeBoard.Size * MatchThreeBoard.Size || request.Times != running.Combo) return;
        var target = info.Teams.Values.First(team => team.Color != Mover.Color);
        var lost = Math.Min(request.EliminateCount * (1 + running.Combo++ * Rules.CombinDamageRate), Math.Max(target.MaxHp * MostOfTeam - running.Damage, 0));
        var wasStanding = target.Hp > 0;
        target.Hp = Math.Max(target.Hp - lost, 0);
        running.Damage += lost;
        running.IsFree |= request.IsAddStep;
        Mover.Score += (int)MathF.Round(lost * Rules.DamageToScore);
        Remember(Mover.Uid, running.Damage, request.IsSpecial);
        Push("room.matchthree.eliminate_push", new SCMatchThreeEliminatePush { TargetTeam = target, Damage = lost, Combo = running.Combo, Position = request.Position });
        if (wasStanding && target.Hp <= 0) After(LastBlowTime, () =>
        {
            if (move == running) Decide(Mover.Color);
        });
    }

    /// <summary>A player's board has come to rest.</summary>
    internal void EndMove(Player player, long id, OperationEnd end)
    {
        if (!Players.Contains(player)) return;
        if (move is { } running && running.Id == id)
        {
            running.Ends.TryAdd(player.Uid, end);
            if (running.Ends.Count == 1) After(PatienceTime, () => CloseMove(running));
            CloseMoveWhenAllAreDone();
        }
        else if (move is null && id == lastMove && info.State == State.SRunning && MatchThreeBoard.Read(end.Board) is { } mixed)
        {
            // No move was left, and the pieces were mixed anew.
            board = mixed;
        }
    }

    private void CloseMoveWhenAllAreDone()
    {
        if (move is { } running && Players.All(player => player is Resident || running.Ends.ContainsKey(player.Uid))) CloseMove(running);
    }

    private void CloseMove(RunningMove ended)
    {
        if (move != ended || info.State != State.SRunning) return;
        move = null;
        // The mover's own board counts before all others.
        var end = ended.Ends.GetValueOrDefault(info.CurrentPlayerUid) ?? ended.Ends.Values.FirstOrDefault();
        if (end is { OperationType: OperationType.OtMoveBack } && ended.Combo == 0)
        {
            TakeBack();
            return;
        }
        if (end is not null && MatchThreeBoard.Read(end.Board) is { } still) board = still;
        Push("room.matchthree.operationend_push", new SCMatchThreeOperationEndPush
        {
            PlayerId = info.CurrentPlayerUid,
            OperationEnd = new OperationEnd { OperationType = OperationType.OtMoveItem, Board = { board.ToRows() } },
        });
        if (info.Teams.Values.FirstOrDefault(team => team.Hp <= 0) is { } beaten)
        {
            Decide(info.Teams.Values.First(team => team != beaten).Color);
            return;
        }
        if (!ended.IsFree) Mover.LeftStep--;
        StartStep();
        Push("room.matchthree.info_push", info);
        if (Mover.LeftStep == 0) FinishTurnSoon();
    }

    /// <summary>Nothing went: the move is not counted, but neither does the clock wait.</summary>
    private void TakeBack()
    {
        var left = TimeSpan.FromMilliseconds(Math.Max(Mover.StepEndTime - Clock.Milliseconds, 0));
        stepTimer?.Stop();
        stepTimer = After(left, GiveUpTurn);
    }
}
