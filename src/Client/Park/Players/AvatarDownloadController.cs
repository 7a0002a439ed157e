namespace Client;

/// <summary>Downloads avatars that aren't on this machine yet.</summary>
public sealed class AvatarDownloadController : Singleton<AvatarDownloadController>, IOnClear, IStartsWithWorld
{
    private readonly Dictionary<string, Action> bundleDownloadSuccessCallbackDict = [];

    public void Init() { }

    /// <summary>Returns whether the newest version of an avatar's model is on this machine.</summary>
    public bool CheckAvatarComplete(string prefab)
    {
        var resources = ResourceManager.Instance;
        // Without a list of downloads, there are no versions to compare, so it's enough that the model exists.
        if (resources.remoteBundleQuery is null) return World.Current.Assets.HasAsset(prefab);
        if (ResourceManager.FindBundle(prefab)?.Name is not { } bundle || resources.BundleNeedDownload(bundle)) return false;
        resources.UpdateLocalVersionUsingRemoteIfNotExists(bundle);
        return true;
    }

    /// <summary>Downloads an avatar, and then runs an action. Does nothing if the avatar is already on this machine.</summary>
    public void DownloadIfMissing(int avatarId, Action onDownloaded)
    {
        if (TableManager.Instance.GetAvatarByID(Util.FixAvatarID(avatarId))?.Prefab is { } prefab && !CheckAvatarComplete(prefab))
            DownloadAvatar(prefab, onDownloaded);
    }

    /// <summary>Downloads the bundle that contains a model. Several requests for the same bundle share one download.</summary>
    public void DownloadAvatar(string prefab, Action onDownloadSuccess)
    {
        if (ResourceManager.FindBundle(prefab)?.Name is not { } bundle) return;
        if (bundleDownloadSuccessCallbackDict.TryGetValue(bundle, out var waiting))
        {
            bundleDownloadSuccessCallbackDict[bundle] = waiting + onDownloadSuccess;
            return;
        }
        bundleDownloadSuccessCallbackDict[bundle] = (() => ResourceManager.Instance.UpdateLocalVersionUsingRemote(bundle))
            + onDownloadSuccess;
        DownloadManager.Instance.Download(Global.RemoteURLWithVersion + bundle, bundle, hasLoaded =>
        {
            if (bundleDownloadSuccessCallbackDict.Remove(bundle, out var done) && hasLoaded) done();
        }, null, ResourceManager.Instance.GetRemoteBundleMD5(bundle));
    }

    public void OnClear() => bundleDownloadSuccessCallbackDict.Clear();
}
