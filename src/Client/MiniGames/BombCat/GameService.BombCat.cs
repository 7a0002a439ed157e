using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.bombcat.info_push")]
    private void OnSCBombCatInfoPush(SCBombCatInfoPush push) => EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatInfoPush, push);

    [Push("room.bombcat.again_push")]
    private void OnSCBombCatAgainPush(SCBombCatAgainPush push) => EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatAgainPush, push);

    [Push("room.bombcat.exit_push")]
    private void OnSCBombCatExitPush(SCBombCatExitPush push) => EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatExitPush);
}
