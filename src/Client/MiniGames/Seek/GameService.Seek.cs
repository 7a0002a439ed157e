/*
 * Connects the item search to the server in both directions. The public methods each send one
 * request through Ask under a fixed route, and the private methods marked with Push forward an
 * incoming message to EventDispatcher. Nothing is stored here: game windows such as MainUISeek
 * call the requests and react to the events.
 */
using DefProto;

namespace GameServer;

/// <summary>Sends the player's actions in the item search to the server, and receives updates about the game.</summary>
public sealed partial class GameService
{
    /// <summary>
    /// The picture is not changed by this call itself. MainUISeek removes found items and shows
    /// time changes when a SCFindSomethingFlushPush arrives.
    /// </summary>
    public void OnCSFindSomethingClick(long itemUuid, Action<SCFindSomethingClick>? succ = null, Action<string, string>? err = null) =>
        Ask("room.findsomething.click", new CSFindSomethingClick { ItemUuid = itemUuid }, succ, err);

    public void OnCSFindSomethingNext(bool agree, Action<SCFindSomethingNext>? succ = null, Action<string, string>? err = null) =>
        Ask("room.findsomething.next", new CSFindSomethingNext { Agree = agree }, succ, err);

    public void OnCSFindSomethingExit(Action<SCFindSomethingExit>? succ = null, Action<string, string>? err = null) =>
        Ask("room.findsomething.exit", new CSFindSomethingExit(), succ, err);

    public void OnCSFindSomethingMagnifier(Action<SCFindSomethingMagnifier>? succ = null, Action<string, string>? err = null) =>
        Ask("room.findsomething.magnifier", new CSFindSomethingMagnifier(), succ, err);

    /// <summary>
    /// The reply type is written out because the null callback gives the compiler nothing to infer
    /// it from. The same holds for the other requests without callbacks.
    /// </summary>
    public void OnCSFindSomethingSlideBegin() =>
        Ask<SCFindSomethingSlideBegin>("room.findsomething.slideBegin", new CSFindSomethingSlideBegin(), null);

    public void OnCSFindSomethingSlideEnd() =>
        Ask<SCFindSomethingSlideEnd>("room.findsomething.slideEnd", new CSFindSomethingSlideEnd(), null);

    /// <summary>
    /// The position is a share of the scrollable width from 0 to 1, not a pixel distance, so
    /// clients with differently sized windows can apply it directly.
    /// </summary>
    public void OnCSFindSomethingSlideUpdate(float scrollPosition) =>
        Ask<SCFindSomethingSlideUpdate>("room.findsomething.slideUpdate", new CSFindSomethingSlideUpdate { X = scrollPosition }, null);

    /// <summary>
    /// MainUISeek calls this once the player's own gift has been announced, not when the gift is
    /// ordered.
    /// </summary>
    public void OnCSFindSomethingGiftEnd() => Ask<SCFindSomethingGiftEnd>("room.findsomething.giftEnd", new CSFindSomethingGiftEnd(), null);

    [Push("room.findsomething.next_push")]
    private void OnSCFindSomethingNextPush(SCFindSomethingNextPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingNextPush, push);

    [Push("room.findsomething.info_push")]
    private void OnSCFindSomethingInfoPush(SCFindSomethingInfoPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingInfoPush, push);

    [Push("room.findsomething.flush_push")]
    private void OnSCFindSomethingFlushPush(SCFindSomethingFlushPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingFlushPush, push);

    /// <summary>
    /// Uses the same route as the outgoing position. MainUISeek ignores the message while the local
    /// player is the one scrolling.
    /// </summary>
    [Push("room.findsomething.slideUpdate")]
    private void OnSCFindSomethingSlideUpdate(SCFindSomethingSlideUpdate push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingSlideUpdate, push);

    [Push("room.findsomething.slide_push")]
    private void OnSCFindSomethingSlidePush(SCFindSomethingSlidePush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingCurrentSlidePlayer, push);

    [Push("room.findsomething.giftend_push")]
    private void OnSCFindSomethingGiftEndPush(SCFindSomethingGiftEndPush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingGiftEndPush);
}
