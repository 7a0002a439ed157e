namespace Client;

/// <summary>The effects' own bundle, fetched when the scene begins.</summary>
public sealed partial class GiftManager
{
    private const string GiftBundleName = "gift.bdl";
    private const int RetryTime = 10000;

    private int NeedDownloadBundleCount;
    private int AlreadyDownloadBundleCount;

    /// <summary>The effects are on this machine.</summary>
    [NotASetting]
    public bool IsGiftReady { get; private set; }

    private void CheckGiftBundle()
    {
        var resources = ResourceManager.Instance;
        // Content that came in no download has no list to be compared with.
        var missing = resources.remoteBundleQuery is null
            ? []
            : BundleManager.Instance.GetBundleDependencies(GiftBundleName)
                .Append(GiftBundleName)
                .Distinct()
                .Where(resources.BundleNeedDownload)
                .ToList();
        (NeedDownloadBundleCount, AlreadyDownloadBundleCount) = (missing.Count, 0);
        IsGiftReady = missing.Count == 0;
        foreach (var bundle in missing)
            DownloadManager.Instance.SafeDownload(
                Global.RemoteURLWithVersion + bundle, bundle, hasLoaded => OnBundle(bundle, hasLoaded), null,
                resources.GetRemoteBundleMD5(bundle));
    }

    private void OnBundle(string bundle, bool hasLoaded)
    {
        if (!this.IsAlive()) return;
        if (hasLoaded) ResourceManager.Instance.UpdateLocalVersionUsingRemote(bundle);
        if (++AlreadyDownloadBundleCount < NeedDownloadBundleCount) return;
        if (hasLoaded) CheckGiftBundle();
        // A server that lacks it is not asked without a pause.
        else this.After(RetryTime, () => CheckGiftBundle());
    }
}
