namespace Client;

/// <summary>Turns speech into text.</summary>
public sealed partial class AsrManager : Singleton<AsrManager>, IOnClear
{
    public void Init(string id, string key, string token, long expiredTime) { }

    public void OnClear() { }
}
