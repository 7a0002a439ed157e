using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.findsomething.next_push")]
    private void OnSCFindSomethingNextPush(SCFindSomethingNextPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingNextPush, push);

    [Push("room.findsomething.info_push")]
    private void OnSCFindSomethingInfoPush(SCFindSomethingInfoPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingInfoPush, push);

    [Push("room.findsomething.flush_push")]
    private void OnSCFindSomethingFlushPush(SCFindSomethingFlushPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingFlushPush, push);

    [Push("room.findsomething.slideUpdate")]
    private void OnSCFindSomethingSlideUpdate(SCFindSomethingSlideUpdate push) => EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingSlideUpdate, push);

    [Push("room.findsomething.slide_push")]
    private void OnSCFindSomethingSlidePush(SCFindSomethingSlidePush push) => EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingCurrentSlidePlayer, push);

    [Push("room.findsomething.giftend_push")]
    private void OnSCFindSomethingGiftEndPush(SCFindSomethingGiftEndPush push) => EventDispatcher.Instance.DispatchEvent(EventType.FindSomethingGiftEndPush);
}
