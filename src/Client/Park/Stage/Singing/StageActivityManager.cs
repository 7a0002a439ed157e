using ActivityBtnInfo = Client.ActivityManager.ActivityBtnInfo;

namespace Client;

/// <summary>What the host has going on at the stage. It lives in the host's own game.</summary>
public sealed class StageActivityManager : Singleton<StageActivityManager>, IOnClear
{
    /// <summary>How the singers stand.</summary>
    public StageSingActivity CurrentStageActivity { get; private set; } = new();

    public void Init() { }

    public List<ActivityBtnInfo> GetStageActivityBtnInfos()
    {
        CurrentStageActivity = new StageSingActivity();
        return DataManager.Instance.activityRole == ActivityRole.Host ? CurrentStageActivity.GetStageActivityBtnInfos() : [];
    }

    public void OnClear() { }
}
