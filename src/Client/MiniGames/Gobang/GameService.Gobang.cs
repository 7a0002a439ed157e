using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.gobang.info_push")]
    private void OnSCGobangInfoPush(SCGobangInfoPush push) => EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangInfoPush, push);

    [Push("room.gobang.piece_push")]
    private void OnSCGobangPiecePush(SCGobangPiecePush push) => EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangPiecePush, push);

    [Push("room.gobang.again_push")]
    private void OnSCGobangAgainPush(SCGobangAgainPush push) => EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangAgainPush, push);

    [Push("room.gobang.exit_push")]
    private void OnSCGobangExitPush(SCGobangExitPush push) => EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangExitPush);
}
