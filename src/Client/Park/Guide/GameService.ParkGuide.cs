using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    public void FetchParkGuide(Action<SCParkGuideInfo> succ) => Ask("game.parkguide.info", new CSParkGuideInfo(), succ);

    [Push("game.parkguide.info_push")]
    private void OnParkGuidePush(SCParkGuideInfoPush push)
    {
        if (push.Info is { } info) ParkDataManager.Instance.UpdateParkGuideData(info);
    }
}
