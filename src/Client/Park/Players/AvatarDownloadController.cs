namespace Client;

/// <summary>Fetches the looks of people that are not on this machine yet.</summary>
public sealed class AvatarDownloadController : Singleton<AvatarDownloadController>, IOnClear, IStartsWithWorld
{
    private readonly Dictionary<string, Action> bundleDownloadSuccessCallbackDict = [];

    public void Init() { }

    /// <summary>Whether the model at a path is here, in its newest form.</summary>
    public bool CheckAvatarComplete(string prefab)
    {
        var resources = ResourceManager.Instance;
        // Content that came in no download has no list to be compared with.
        if (resources.remoteBundleQuery is null) return World.Current.Assets.Has(prefab);
        if (ResourceManager.FindBundle(prefab)?.Name is not { } bundle || resources.BundleNeedDownload(bundle)) return false;
        resources.UpdateLocalVersionUsingRemoteIfNotExists(bundle);
        return true;
    }

    /// <summary>Does something as soon as a look has come that isn't here yet; nothing for all others.</summary>
    public void Await(int avatar, Action done)
    {
        if (TableManager.Instance.GetAvatarByID(Util.FixAvatarID(avatar))?.Prefab is { } prefab && !CheckAvatarComplete(prefab))
            DownloadAvatar(prefab, done);
    }

    /// <summary>Fetches the model's bundle; whoever else waits for the same one shares the download.</summary>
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
