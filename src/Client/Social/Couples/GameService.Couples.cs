using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.blindbox.state")]
    private void OnSCBlindboxState(SCBlindboxState push) => BlindBoxDataManager.Instance.SetBlindboxState(push);

    [Push("room.couple.become_push")]
    private void OnBecomeCouplePush(SCCouplePush push) => ParkDataManager.Instance.OnBecomeCouplePush(push);
}
