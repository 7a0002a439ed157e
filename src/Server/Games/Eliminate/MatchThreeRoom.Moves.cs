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
        if (Mover.LeftStep < 1
            || Clock.Milliseconds < info.StartTime
            || operation is not { OperationType: OperationType.OtMoveItem, MoveItemOp: { } swap })
            return null;
        if (!MatchThreeBoard.AreNeighbours(swap.SourceX, swap.SourceY, swap.TargetX, swap.TargetY)) return null;
        info.RandSeed = DrawSeed();
        var begun = move = new RunningMove(
            ++lastMove, board.Play((swap.SourceX, swap.SourceY), (swap.TargetX, swap.TargetY), info.RandSeed));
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

    /// <summary>
    /// Pieces have gone together on somebody's board: the first who tells says when, and where to show it. What goes the server
    /// knows by itself.
    /// </summary>
    internal void Strike(Player player, CSMatchThreeEliminate request)
    {
        if (move is not { } running
            || running.Id != request.OperationUuid
            || !Players.Contains(player)
            || request.Times <= running.LastTold)
            return;
        running.LastTold = request.Times;
        Strike(running, request.Position);
    }

    private void Strike(RunningMove running, DefProto.Vector3? place)
    {
        if (running.Combo >= running.Cascade.Strikes.Count) return;
        var strike = running.Cascade.Strikes[running.Combo];
        var target = info.Teams.Values.First(team => team.Color != Mover.Color);
        var lost = Math.Min(
            strike.Count * (1 + running.Combo++ * Rules.CombinDamageRate), Math.Max(target.MaxHp * MostOfTeam - running.Damage, 0));
        var wasStanding = target.Hp > 0;
        target.Hp = Math.Max(target.Hp - lost, 0);
        running.Damage += lost;
        running.IsFree |= strike.AddsStep;
        Mover.Score += (int)MathF.Round(lost * Rules.DamageToScore);
        Remember(Mover.Uid, running.Damage, strike.IsSpecial);
        Push(
            "room.matchthree.eliminate_push",
            new SCMatchThreeEliminatePush { TargetTeam = target, Damage = lost, Combo = running.Combo, Position = place });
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
        else if (move is null && id == lastMove && info.State == State.SRunning)
        {
            TakeMixed(end);
        }
    }

    private void CloseMoveWhenAllAreDone()
    {
        if (move is { } running && Players.All(player => player is Resident || running.Ends.ContainsKey(player.Uid))) CloseMove(running);
    }

    private void CloseMove(RunningMove ended)
    {
        if (move != ended || info.State != State.SRunning) return;
        if (ended.Cascade.Strikes.Count == 0)
        {
            move = null;
            if (IsMoverHere) TakeBack();
            else PassTurn();
            return;
        }
        // What nobody has told of counts all the same.
        while (ended.Combo < ended.Cascade.Strikes.Count) Strike(ended, null);
        move = null;
        board = new MatchThreeBoard(ended.Cascade.Colors);
        // The mover's own board counts before all others.
        TakeMixed(ended.Ends.GetValueOrDefault(info.CurrentPlayerUid) ?? ended.Ends.Values.FirstOrDefault());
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
        if (!IsMoverHere)
        {
            PassTurn();
            return;
        }
        if (!ended.IsFree) Mover.LeftStep--;
        StartStep();
        Push("room.matchthree.info_push", info);
        if (Mover.LeftStep == 0) FinishTurnSoon();
    }

    /// <summary>When no move is left, the players' boards mix their pieces anew.</summary>
    private void TakeMixed(OperationEnd? end)
    {
        if (board.FindMoves().Count == 0 && end is not null && MatchThreeBoard.Read(end.Board) is { } mixed && mixed.IsMixOf(board))
            board = mixed;
    }

    /// <summary>Nothing went: the move is not counted, but neither does the clock wait, whatever is tried next.</summary>
    private void TakeBack()
    {
        var left = TimeSpan.FromMilliseconds(Mover.StepEndTime - Clock.Milliseconds);
        stepTimer?.Stop();
        if (left > TimeSpan.Zero) stepTimer = After(left, GiveUpTurn);
        else GiveUpTurn();
    }
}
