namespace Client;

/// <summary>Fetches the looks of people that are not on this machine yet.</summary>
public sealed partial class AvatarDownloadController : Singleton<AvatarDownloadController>, IOnClear
{
    public void Init() { }

    public bool CheckAvatarComplete(string prefab) => true;

    public void OnClear() { }
}
