using ActivityBtnInfo = Client.ActivityManager.ActivityBtnInfo;

namespace Client;

/// <summary>A contest that a host can hold on the stage.</summary>
public abstract class StageActivityBase
{
    public abstract string mStageActitivyName { get; }

    public abstract List<ActivityBtnInfo> GetStageActivityBtnInfos();
}
