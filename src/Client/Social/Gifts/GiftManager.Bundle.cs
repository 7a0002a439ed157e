namespace Client;

/// <summary>Downloads the asset bundle with the effects of gifts when a scene starts.</summary>
public sealed partial class GiftManager
{
    private const string GiftBundleName = "gift.bdl";
    private const int RetryTime = 10000;

    private int NeedDownloadBundleCount;
    private int AlreadyDownloadBundleCount;

    /// <summary>Whether the effects of gifts have been downloaded.</summary>
    [NotASetting]
    public bool IsGiftReady { get; private set; }

    private void CheckGiftBundle()
    {
        var resources = ResourceManager.Instance;
        // Without a list of remote bundles, all content is already on this computer.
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
                Global.RemoteURLWithVersion + bundle, bundle, hasLoaded => OnBundleDownloaded(bundle, hasLoaded), null,
                resources.GetRemoteBundleMD5(bundle));
    }

    private void OnBundleDownloaded(string bundle, bool hasLoaded)
    {
        if (!this.IsAlive()) return;
        if (hasLoaded) ResourceManager.Instance.UpdateLocalVersionUsingRemote(bundle);
        if (++AlreadyDownloadBundleCount < NeedDownloadBundleCount) return;
        if (hasLoaded) CheckGiftBundle();
        // Wait before trying again. Otherwise, the game would keep sending requests for a bundle that the server doesn't have.
        else this.RunAfter(RetryTime, () => CheckGiftBundle());
    }
}
