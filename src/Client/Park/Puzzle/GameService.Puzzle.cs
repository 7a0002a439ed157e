/*
 * Carries the puzzle's traffic with the server in both directions. Requests go out through Ask,
 * and the reply or error goes to the caller's callbacks. Pushes go straight to
 * EliminateDataManager, so no puzzle state is kept or changed here.
 */
using DefProto;
using Goods = DefProto.EliminateDef.Types.Goods;

namespace GameServer;

/// <summary>Sends the player's actions in the matching puzzle to the server, and receives its updates.</summary>
public sealed partial class GameService
{
    public void OnCSEliminateStart(
        EliminateDef.Types.EStartType startType, long gameId, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCEliminateStart>(
            "room.eliminate.start", new CSEliminateStart { StartType = startType, GameId = gameId }, _ => succ?.Invoke(), err);

    /// <param name="succ">Receives the uid of the item that the player now carries.</param>
    public void OnCSEliminatePickup(long uid, int id, Action<long>? succ = null, Action<string, string>? err = null) =>
        Ask<SCEliminatePickup>(
            "room.eliminate.pickup", new CSEliminatePickup { Goods = new Goods { Uid = uid, Id = id } },
            reply => succ?.Invoke(reply.GoodsUid), err);

    /// <summary>
    /// The message is empty, unlike that of a pickup, so it doesn't say which item is thrown.
    /// </summary>
    public void OnCSEliminateThrow(Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCEliminateThrow>("room.eliminate.throw", new CSEliminateThrow(), _ => succ?.Invoke(), err);

    /// <summary>
    /// The reply doesn't restart the level. The scene does that in ResetLevel, when it gets an
    /// update whose state is running again.
    /// </summary>
    public void OnCSEliminateContinue(Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCEliminateContinue>("room.eliminate.continue", new CSEliminateContinue(), _ => succ?.Invoke(), err);

    public void OnCSEliminateExit(Action? succ = null, Action<string, string>? err = null) =>
        Ask<CSEliminateExit>("room.eliminate.exit", new CSEliminateExit(), _ => succ?.Invoke(), err);

    /// <summary>
    /// The route in the attribute ties the handler to the server's message, so the two names have
    /// to match.
    /// </summary>
    [Push("room.eliminate.info_push")]
    private void OnSCEliminateInfoPush(SCEliminateInfoPush push) => EliminateDataManager.Instance.SetEliminateInfo(push);

    [Push("room.eliminate.scene_push")]
    private void OnSCEliminateScenePush(SCEliminateScenePush push) => EliminateDataManager.Instance.SetEliminateScenePush(push);

    /// <summary>
    /// Reports actions of the player as well as of the mate, and OnPlayerAction in the scene tells
    /// them apart.
    /// </summary>
    [Push("room.eliminate.action_push")]
    private void OnSCEliminateActionPush(SCEliminateActionPush push) => EliminateDataManager.Instance.SetEliminateActionPush(push);

    [Push("room.eliminate.level_push")]
    private void OnSCEliminateLevelPush(SCEliminateLevelPush push) => EliminateDataManager.Instance.SetEliminateLevelPush(push);
}
