namespace Client;

/// <summary>Shows new players around.</summary>
public sealed partial class ParkGuideController : Singleton<ParkGuideController>, IOnClear
{
    public void Init() { }

    public void OnClear() { }
}
