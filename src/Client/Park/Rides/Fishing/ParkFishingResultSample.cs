/*
 * Opens the catch window for a fixed item without any callbacks, so closing or taking only shuts
 * it, and sending does nothing.
 */
using DefProto;

namespace Gallery;

public sealed class ParkFishingResultSample : Sample
{
    public void ShowCatch() => Open(1016);

    public void ShowAvatarReward() => Open(300012);

    private static void Open(int item)
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(
            UIDef.UIParkFishingResult,
            args: new ParkFishingResult.Arg { fishingState = new FishingState { Item = new Item { ItemConfigId = item } } });
    }
}
