namespace Client;

/// <summary>Sends and plays voices.</summary>
public sealed partial class RtcManager : Singleton<RtcManager>, IOnClear
{
    public string rtcUserSign { get; set; } = "";

    public void OnClear() { }
}
