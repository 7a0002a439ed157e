/*
 * Holds methods with empty bodies, so calling them changes nothing.
 */
using DefProto;

namespace Client;

public sealed partial class ParkDataManager
{
    public void PrepareParkGuide() { }

    public void UpdateParkGuideData(ParkGuide.Types.Info info) { }

    public void SetAirdropStates(AirdropState? state) { }
}
