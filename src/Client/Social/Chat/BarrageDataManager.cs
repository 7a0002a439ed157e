namespace Client;

/// <summary>Comments that float over the scene.</summary>
public sealed partial class BarrageDataManager : Singleton<BarrageDataManager>, IOnClear
{
    public void AddBarrageInfo(List<BarrageData> comments) { }

    public void OnClear() { }
}
