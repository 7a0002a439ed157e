using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.parkour.start_push")]
    private void OnSCParkourStartPush(SCParkourStartPush push)
    {
        ParkourDataManager.Instance.FennikBeginTimeStamp = push.BeginTimestamp;
        EventDispatcher.Instance.DispatchEvent(EventType.FennikParkourGameStart);
    }

    [Push("game.match.enter_push")]
    private void OnSCMatchEnterPush(SCMatchEnterPush push) => ParkourDataManager.Instance.OnMatchEnterPush(push, false);
}
