using ActivityBtnInfo = Client.ActivityManager.ActivityBtnInfo;

namespace Client;

/// <summary>Something that a host can hold at the stage.</summary>
public abstract class StageActivityBase
{
    public abstract string mStageActitivyName { get; }

    public abstract List<ActivityBtnInfo> GetStageActivityBtnInfos();
}
