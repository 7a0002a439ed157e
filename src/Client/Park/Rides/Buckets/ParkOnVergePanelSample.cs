/*
 * Opens the hole window with swords in holes 2 and 7, either on the local player's turn or while
 * they wait.
 */
using DefProto;

namespace Gallery;

public sealed class ParkOnVergePanelSample : Sample
{
    public void Turn() => Open(DataManager.Instance.uid);

    public void Wait() => Open(-1);

    private static void Open(long nextPlayerUid) => UIManager.Instance.OpenPopWindow(
        UIDef.UIParkOnVerge,
        window => ((ParkOnVergePanel)window).InitData(new PopUpBucketState { NextPlayerId = nextPlayerUid, KnifeInHole = { 2, 7 } }));
}
