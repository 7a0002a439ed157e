/*
 * Exchanges match-three messages with the game server. The public methods wrap their arguments in
 * a request and send it with Ask, which takes optional callbacks for success and failure. The
 * private methods marked with Push work the other way: they pass each server message unchanged to
 * EventDispatcher, so listeners need no reference to this service. Requests about a single move
 * carry its operation uid, and those about a turn carry the round's id.
 */
using DefProto;
using Operation = DefProto.MatchThree.Types.Operation;
using OperationEnd = DefProto.MatchThree.Types.OperationEnd;

namespace GameServer;

public sealed partial class GameService
{
    /// <summary>
    /// The reply comes through succ or err, as nothing is returned.
    /// </summary>
    public void OnCSMatchThreeOperation(
        int roundId, Operation operation, Action<SCMatchThreeOperation>? succ = null, Action<string, string>? err = null) =>
        Ask("room.matchthree.operation", new CSMatchThreeOperation { RoundId = roundId, Operation = operation }, succ, err);

    public void OnCSMatchThreeTurnEnd(int roundId, Action<SCMatchThreeTurnEnd>? succ = null, Action<string, string>? err = null) =>
        Ask("room.matchthree.turnEnd", new CSMatchThreeTurnEnd { RoundId = roundId }, succ, err);

    /// <summary>
    /// The uid must be that of the operation being ended; it travels in the field named
    /// OperationUuid.
    /// </summary>
    public void OnCSMatchThreeOperationEnd(
        int roundId, long operationUid, OperationEnd operationEnd, Action<SCMatchThreeOperationEnd>? succ = null,
        Action<string, string>? err = null) =>
        Ask(
            "room.matchthree.operationEnd",
            new CSMatchThreeOperationEnd { RoundId = roundId, OperationUuid = operationUid, OperationEnd = operationEnd }, succ, err);

    /// <summary>Reports a group of pieces that have been removed together.</summary>
    /// <param name="times">Number of groups that were reported earlier in this move.</param>
    /// <param name="isAddStep">Whether the player has earned an extra move.</param>
    public void OnCSMatchThreeEliminate(
        long operationUid, int times, int count, bool isAddStep, bool isSpecial, DefProto.Vector3 pos,
        Action<SCMatchThreeEliminate>? succ = null, Action<string, string>? err = null)
    {
        // Since times counts earlier groups, the first group of a move sends 0 and the second
        // sends 1.
        var request = new CSMatchThreeEliminate
        {
            OperationUuid = operationUid, Times = times, EliminateCount = count, IsAddStep = isAddStep, IsSpecial = isSpecial,
            Position = pos
        };
        Ask<SCMatchThreeEliminate>("room.matchthree.eliminate", request, reply =>
        {
            // The caller's callback runs before the event, so listeners see whatever state it has
            // updated.
            succ?.Invoke(reply);
            // Raised only from the success callback, so a failed request announces no extra move.
            if (isAddStep) EventDispatcher.Instance.DispatchEvent(EventType.MatchThreeModeAddStep);
        }, err);
    }

    public void OnCSMatchThreeExit(Action<SCMatchThreeExit>? succ = null, Action<string, string>? err = null) =>
        Ask("room.matchthree.exit", new CSMatchThreeExit(), succ, err);

    /// <summary>
    /// A refusal is sent too, with isAgree set to false.
    /// </summary>
    public void OnCSMatchThreeAgain(bool isAgree, Action<SCMatchThreeAgain>? succ = null, Action<string, string>? err = null) =>
        Ask("room.matchthree.again", new CSMatchThreeAgain { IsAgree = isAgree }, succ, err);

    /// <summary>
    /// The attribute's text is the server's route and differs from the event key, so the two must
    /// be changed separately.
    /// </summary>
    [Push("room.matchthree.turn_push")]
    private void OnSCMatchThreeTurnPush(SCMatchThreeTurnPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeTurnPush, push);

    [Push("room.matchthree.operation_push")]
    private void OnSCMatchThreeOperationPush(SCMatchThreeOperationPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeOperationPush, push);

    [Push("room.matchthree.info_push")]
    private void OnSCMatchThreeInfoPush(SCMatchThreeInfoPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeInfoPush, push);

    [Push("room.matchthree.eliminate_push")]
    private void OnSCMatchThreeEliminatePush(SCMatchThreeEliminatePush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeEliminatePush, push);

    /// <summary>
    /// This route writes "operationend" as one word, unlike the event key, which has an underscore.
    /// </summary>
    [Push("room.matchthree.operationend_push")]
    private void OnSCMatchThreeOperationEndPush(SCMatchThreeOperationEndPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeOperationEndPush, push);

    [Push("room.matchthree.again_push")]
    private void OnSCMatchThreeAgainPush(SCMatchThreeAgainPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.OnSCMatchThreeAgainPush, push);
}
