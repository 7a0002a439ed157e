/*
 * Sends the player's moves in Bomb Cat to the server and passes the server's pushes on to the
 * game. Requests go through Ask with a route and a message, and the answer comes back through the
 * optional callbacks. Pushes arrive in the private methods, which turn them into events, so the
 * game's screens needn't know the routes.
 */
using DefProto;

namespace GameServer;

/// <summary>The messages between the client and the server in the card game Bomb Cat.</summary>
public sealed partial class GameService
{
    public void CSBombCatDraw(Action<SCBombCatDraw>? succ = null, Action<string, string>? err = null) =>
        Ask("room.bombcat.draw", new CSBombCatDraw(), succ, err);

    public void CSBombCatPlay(long cardId, long targetPlayerUid, Action<SCBombCatPlay>? succ = null, Action<string, string>? err = null) =>
        Ask("room.bombcat.play", new CSBombCatPlay { CardId = cardId, TargetPlayerUid = targetPlayerUid }, succ, err);

    public void CSBombCatRobChoose(long cardId, Action<SCBombCatRobChoose>? succ = null, Action<string, string>? err = null) =>
        Ask("room.bombcat.robChoose", new CSBombCatRobChoose { CardId = cardId }, succ, err);

    /// <summary>
    /// The caller gets no answer. The response type has to be written out, because null gives the
    /// compiler nothing to infer it from.
    /// </summary>
    public void CSBombCatAction(int drawDeckIndex) =>
        Ask<SCBombCatAction>("room.bombcat.action", new CSBombCatAction { DrawDeckIndex = drawDeckIndex }, null);

    /// <summary>
    /// Takes no callback for errors, so a caller learns only of success.
    /// </summary>
    public void CSBombCatAgain(bool isAgree, Action<SCBombCatAgain>? succ = null) =>
        Ask("room.bombcat.again", new CSBombCatAgain { IsAgree = isAgree }, succ);

    /// <summary>
    /// The attribute ties the method to its route, and listeners receive the message itself.
    /// </summary>
    [Push("room.bombcat.info_push")]
    private void OnSCBombCatInfoPush(SCBombCatInfoPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatInfoPush, push);

    [Push("room.bombcat.again_push")]
    private void OnSCBombCatAgainPush(SCBombCatAgainPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatAgainPush, push);

    /// <summary>
    /// Only the fact of the exit is passed on, and the content of the message is dropped.
    /// </summary>
    [Push("room.bombcat.exit_push")]
    private void OnSCBombCatExitPush(SCBombCatExitPush push) => EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatExitPush);
}
