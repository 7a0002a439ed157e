namespace Gallery;

public sealed class WaittingBoxWithCountdownSample : Sample
{
    public void Usual() => WaittingBoxWithCountdown.ShowBox(null, TimeUtil.GetServerTimeStampToMilliseconds() + 15_900);
}
