using DefProto;
using Operation = DefProto.MatchThree.Types.Operation;
using OperationEnd = DefProto.MatchThree.Types.OperationEnd;
using OperationType = DefProto.MatchThree.Types.OperationType;
using State = DefProto.MatchThree.Types.State;

namespace Server;

/// <summary>Handles moves in match-three, from the swap until the pieces have come to rest on every player's screen.</summary>
public sealed partial class MatchThreeRoom
{
    /// <summary>How long the game waits for slower clients after the first one has finished showing a move.</summary>
    private static readonly TimeSpan SlowClientTime = TimeSpan.FromSeconds(4);

    /// <summary>Time between a team's defeat and the end of the round, so that players can see what happened.</summary>
    private static readonly TimeSpan LastHitTime = TimeSpan.FromSeconds(1);

    /// <summary>Largest share of its hit points that a team can lose in one move.</summary>
    private const float MaxDamageShare = 0.3f;

    private RunningMove? currentMove;
    private long lastMoveId;

    /// <summary>
    /// Swaps two pieces for a player, and starts the chain of matches that follows. Returns the seed for the colours of new pieces, or null
    /// if the player can't move now.
    /// </summary>
    internal int? PlayMove(Player player, int turnNumber, Operation? operation)
    {
        // Don't make the player wait for other clients that are still showing the last move.
        if (currentMove is { } last && info.CurrentPlayerUid == player.Uid && last.ReportedBoards.ContainsKey(player.Uid)) FinishMove(last);
        if (info.State != State.SRunning || currentMove is not null || info.CurrentPlayerUid != player.Uid || turnNumber != info.RoundId)
            return null;
        if (CurrentPlayer.LeftStep < 1
            || Clock.Milliseconds < info.StartTime
            || operation is not { OperationType: OperationType.OtMoveItem, MoveItemOp: { } swap })
            return null;
        if (!MatchThreeBoard.AreNeighbours(swap.SourceX, swap.SourceY, swap.TargetX, swap.TargetY)) return null;
        info.RandSeed = CreateSeed();
        var begun = currentMove = new RunningMove(
            ++lastMoveId, board.SimulateSwap((swap.SourceX, swap.SourceY), (swap.TargetX, swap.TargetY), info.RandSeed));
        moveTimer?.Stop();
        Push("room.matchthree.operation_push", new SCMatchThreeOperationPush
        {
            OperationUuid = begun.Id,
            PlayerId = player.Uid,
            Operation = new Operation { OperationType = OperationType.OtMoveItem, MoveItemOp = swap, RandSeed = info.RandSeed },
            Board = { board.ToRows() },
        });
        RunAfter(TimeSpan.FromSeconds(Rules.WaitOperationEndDuration), () => FinishMove(begun));
        return info.RandSeed;
    }

    /// <summary>Damages the other team when the first client reports that a group of pieces has disappeared.</summary>
    internal void DamageOtherTeam(Player player, CSMatchThreeEliminate request)
    {
        if (currentMove is not { } running
            || running.Id != request.OperationUuid
            || !Players.Contains(player)
            || request.Times <= running.LastReportedGroup)
            return;
        running.LastReportedGroup = request.Times;
        DamageOtherTeam(running, request.Position);
    }

    private void DamageOtherTeam(RunningMove running, DefProto.Vector3? position)
    {
        if (running.Combo >= running.Cascade.Strikes.Count) return;
        var strike = running.Cascade.Strikes[running.Combo];
        var target = info.Teams.Values.First(team => team.Color != CurrentPlayer.Color);
        var lost = Math.Min(
            strike.Count * (1 + running.Combo++ * Rules.CombinDamageRate), Math.Max(target.MaxHp * MaxDamageShare - running.Damage, 0));
        var wasStanding = target.Hp > 0;
        target.Hp = Math.Max(target.Hp - lost, 0);
        running.Damage += lost;
        running.IsFree |= strike.EarnsExtraMove;
        CurrentPlayer.Score += (int)MathF.Round(lost * Rules.DamageToScore);
        UpdateStats(CurrentPlayer.Uid, running.Damage, strike.IsSpecial);
        Push(
            "room.matchthree.eliminate_push",
            new SCMatchThreeEliminatePush { TargetTeam = target, Damage = lost, Combo = running.Combo, Position = position });
        if (wasStanding && target.Hp <= 0) RunAfter(LastHitTime, () =>
        {
            if (currentMove == running) EndRound(CurrentPlayer.Color);
        });
    }

    /// <summary>Handles a client's report that all pieces have come to rest after a move.</summary>
    internal void OnMoveEnded(Player player, long moveId, OperationEnd report)
    {
        if (!Players.Contains(player)) return;
        if (currentMove is { } running && running.Id == moveId)
        {
            // Don't keep the client's whole message, because it can be large.
            running.ReportedBoards.TryAdd(player.Uid, MatchThreeBoard.FromRows(report.Board));
            if (running.ReportedBoards.Count == 1) RunAfter(SlowClientTime, () => FinishMove(running));
            FinishMoveWhenAllAreDone();
        }
        else if (currentMove is null && moveId == lastMoveId && info.State == State.SRunning)
        {
            AcceptReshuffledBoard(MatchThreeBoard.FromRows(report.Board));
        }
    }

    private void FinishMoveWhenAllAreDone()
    {
        if (currentMove is { } running && Players.All(player => player is Resident || running.ReportedBoards.ContainsKey(player.Uid)))
            FinishMove(running);
    }

    private void FinishMove(RunningMove ended)
    {
        if (currentMove != ended || info.State != State.SRunning) return;
        if (ended.Cascade.Strikes.Count == 0)
        {
            currentMove = null;
            if (IsCurrentPlayerHere) ResumeMoveTimer();
            else BeginNextTurn();
            return;
        }
        // Also apply the damage of matches that no client has reported.
        while (ended.Combo < ended.Cascade.Strikes.Count) DamageOtherTeam(ended, null);
        currentMove = null;
        board = new MatchThreeBoard(ended.Cascade.Colors);
        // Clients may have reshuffled the pieces. Prefer the board of the player who has made the move.
        AcceptReshuffledBoard(
            ended.ReportedBoards.GetValueOrDefault(info.CurrentPlayerUid) ?? ended.ReportedBoards.Values.FirstOrDefault());
        Push("room.matchthree.operationend_push", new SCMatchThreeOperationEndPush
        {
            PlayerId = info.CurrentPlayerUid,
            OperationEnd = new OperationEnd { OperationType = OperationType.OtMoveItem, Board = { board.ToRows() } },
        });
        if (info.Teams.Values.FirstOrDefault(team => team.Hp <= 0) is { } beaten)
        {
            EndRound(info.Teams.Values.First(team => team != beaten).Color);
            return;
        }
        if (!IsCurrentPlayerHere)
        {
            BeginNextTurn();
            return;
        }
        if (!ended.IsFree) CurrentPlayer.LeftStep--;
        StartMoveTimer();
        Push("room.matchthree.info_push", info);
        if (CurrentPlayer.LeftStep == 0) WaitForTurnEnd();
    }

    /// <summary>Accepts the board of a client that has reshuffled the pieces because no move was possible.</summary>
    private void AcceptReshuffledBoard(MatchThreeBoard? reshuffled)
    {
        if (reshuffled is not null && board.FindMoves().Count == 0 && reshuffled.IsReshuffleOf(board)) board = reshuffled;
    }

    /// <summary>Continues the time limit after a swap without a match, so that the player gets no extra time.</summary>
    private void ResumeMoveTimer()
    {
        var left = TimeSpan.FromMilliseconds(CurrentPlayer.StepEndTime - Clock.Milliseconds);
        moveTimer?.Stop();
        if (left > TimeSpan.Zero) moveTimer = RunAfter(left, EndTurnEarly);
        else EndTurnEarly();
    }
}
