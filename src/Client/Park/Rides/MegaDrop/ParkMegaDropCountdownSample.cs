/*
 * Opens the countdown window with a sample message and an end 9,900 ms after the current server
 * time.
 */
namespace Gallery;

public sealed class ParkMegaDropCountdownSample : Sample
{
    public void ShowWindow() => UIManager.Instance.OpenLevelWindow(UIDef.UIParkMegaDropCountdown, args: new ParkMegaDropCountdown.Arg
    {
        Content = "比赛即将开始",
        EndTime = TimeUtil.GetServerTimeStampToMilliseconds() + 9900,
    });
}
