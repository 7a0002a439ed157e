using ActivityBtnInfo = Client.ActivityManager.ActivityBtnInfo;

namespace Client;

/// <summary>Stores the results of a singing contest. They exist only on the contest host's client.</summary>
public sealed class StageActivityManager : Singleton<StageActivityManager>, IOnClear
{
    /// <summary>The current singing contest, with the results of all singers.</summary>
    public StageSingActivity CurrentStageActivity { get; private set; } = new();

    public void Init() { }

    public List<ActivityBtnInfo> GetStageActivityBtnInfos()
    {
        CurrentStageActivity = new StageSingActivity();
        return DataManager.Instance.activityRole == ActivityRole.Host ? CurrentStageActivity.GetStageActivityBtnInfos() : [];
    }

    public void OnClear() { }
}
