namespace Gallery;

public sealed class UISubGameEliminateStartSample : Sample
{
    public override double SecondsUntilPicture => 1.6;

    public void Two() => Open(2);

    public void Four() => Open(4);

    private static void Open(int players)
    {
        var info = UISubGameEliminateSample.MakeInfo(players);
        info.StartTime = TimeUtil.GetServerTimeStampToMilliseconds() + 4000;
        UISubGameEliminateSample.Show(info);
    }
}
