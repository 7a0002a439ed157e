/*
 * Announces a billiards player who has come online, passing listeners only the uid.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.billiards.online_push")]
    private void OnBilliardPlayerOnlinePush(SCBilliardsOnlinePush push) =>
        EventDispatcher.Instance.DispatchEvent(EventType.BilliardPlayerOnlinePush, push.OnlineNewPlayerUid);
}
