namespace Client;

/// <summary>The hosted contest that runs.</summary>
public sealed partial class ActivityManager : Singleton<ActivityManager>, IOnClear
{
    public void Init() { }

    public ActivityType GetCurrentActivityType() => (ActivityType)(DataManager.Instance.gameReadyData?.GameType ?? 0);

    public void ChangeActivityState(ActivityState last) { }

    public void FixPlayerPosition(ActivityState last, ActivityState now, Action? done) { }

    public void OnClear() { }
}
