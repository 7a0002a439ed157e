/*
 * Shows the countdown box with a time 15.9 seconds ahead of the server's.
 */
namespace Gallery;

public sealed class WaittingBoxWithCountdownSample : Sample
{
    public void ShowCountdown() => WaittingBoxWithCountdown.ShowBox(null, TimeUtil.GetServerTimeStampToMilliseconds() + 15_900);
}
