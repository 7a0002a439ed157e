/*
 * Sends a match-three move, the end of a move or a removed group to the server. Each method packs
 * its arguments into one message and hands it to Ask together with the optional callbacks.
 */
using DefProto;

namespace GameServer;

/// <summary>What players ask for in match-three.</summary>
public sealed partial class GameService
{
    public void OnCSMatchThreeOperation(int roundId, MatchThree.Types.Operation operation, Action<SCMatchThreeOperation>? succ = null, Action<string, string>? err = null) =>
        Ask("room.matchthree.operation", new CSMatchThreeOperation { RoundId = roundId, Operation = operation }, succ, err);

    public void OnCSMatchThreeOperationEnd(
        int roundId, long operationUid, MatchThree.Types.OperationEnd operationEnd, Action<SCMatchThreeOperationEnd>? succ = null, Action<string, string>? err = null) =>
        Ask("room.matchthree.operationEnd", new CSMatchThreeOperationEnd { RoundId = roundId, OperationUuid = operationUid, OperationEnd = operationEnd }, succ, err);

    /// <param name="isAddStep">The group has earned another move; players are told once the server has taken it.</param>
    public void OnCSMatchThreeEliminate(
        long operationUid, int times, int count, bool isAddStep, bool isSpecial, DefProto.Vector3 pos, Action<SCMatchThreeEliminate>? succ = null, Action<string, string>? err = null)
    {
        // Times comes from a counter that ReportRemovedGroup raises by one per report, which
        // numbers the groups in order.
        var message = new CSMatchThreeEliminate
        {
            OperationUuid = operationUid,
            Times = times,
            EliminateCount = count,
            IsAddStep = isAddStep,
            IsSpecial = isSpecial,
            Position = pos,
        };
        // The reply type is named here because it can't be inferred from a lambda whose parameter
        // has no type.
        Ask<SCMatchThreeEliminate>("room.matchthree.eliminate", message, reply =>
        {
            succ?.Invoke(reply);
            // Runs after succ, so the event is not raised if succ throws.
            if (isAddStep) EventDispatcher.Instance.DispatchEvent(EventType.MatchThreeModeAddStep);
        }, err);
    }
}
