using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("game.parkguide.info_push")]
    private void OnParkGuidePush(SCParkGuideInfoPush push)
    {
        if (push.Info is { } info) ParkDataManager.Instance.UpdateParkGuideData(info);
    }
}
