namespace Client;

public sealed partial class ActivityManager
{
    /// <summary>What the main screen offers while a contest is prepared or runs.</summary>
    public List<ActivityBtnInfo> GetActivityBtnInfos() => [];

    public sealed record ActivityBtnInfo(string btnImage, Action btnCallback);
}
