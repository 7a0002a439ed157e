/*
 * Opens the fishing bar 6000 ms into a 10000 ms wait, so it jumps to 0.6 and closes about four
 * seconds later.
 */
namespace Gallery;

public sealed class ParkFishingProgressSample : Sample
{
    public void ShowWindow() => UIManager.Instance.OpenLevelWindow(UIDef.UIParkFishingProgress, args: new ParkFishingProgress.Arg
    {
        duration = 10000,
        startTimeStamp = TimeUtil.GetServerTimeStampToMilliseconds() - 6000,
    });
}
