namespace Gallery;

public sealed class ActivityInfoControllerSample : Sample
{
    public void Apples() => Show(ActivityType.AppleContest);

    public void Ghosts() => Show(ActivityType.GhostChase);

    public void Stars() => Show(ActivityType.ShiningLight);

    private static void Show(ActivityType type)
    {
        Contest.SetUp(type);
        UIManager.Instance.ShowSubPopWindow(UIDef.UIActivityInfo);
    }
}
