using System.Collections;
using System.Text;
using System.Text.Json;

namespace Client;

/// <summary>Compares the bundles in the cache with the list of bundles on the server.</summary>
public sealed partial class ResourceManager
{
    public const string VersionFile = "Version.txt";

    /// <summary>Maximum size of a list of bundles, in bytes.</summary>
    private const int MaxListBytes = 1 << 20;

    /// <summary>How long to wait for the server's list of bundles.</summary>
    public static readonly TimeSpan ListTimeout = TimeSpan.FromSeconds(7);

    private readonly FileHashes hashes = new();

    /// <summary>Completes when the hashes of the cached bundles are known.</summary>
    public Task Hashing { get; }

    public BundleVersionConfigQuery? remoteBundleQuery { get; private set; }

    /// <summary>The list of cached bundles, or null if the game doesn't download any.</summary>
    public BundleVersionConfigQuery? localBundleQuery { get; private set; }

    /// <summary>Why the server's list of bundles couldn't be loaded, or null.</summary>
    public Exception? RemoteVersionProblem { get; private set; }

    /// <summary>Whether the server's content belongs to a different version of the game.</summary>
    public bool IsOtherBuild { get; private set; }

    /// <summary>Whether the game downloads its content. In a friend's park it doesn't, because that content may be harmful.</summary>
    private static bool DownloadsContent =>
        ClientSettings.Current is { HasAllContent: false, PackedVersionFile: null, HostApp.VisitedPark: null };

    /// <summary>Requests the list of bundles from a friend's park.</summary>
    public static WebRequest RequestVersionConfig(ParkAddress park) =>
        RequestVersionConfig(Global.GetContentUrl(park.ContentServer), Global.GetContentUrl(park.OldContentServer));

    /// <param name="folder">The address of the server's content.</param>
    /// <param name="oldFolder">The address to try if the server hangs up, or null.</param>
    private static WebRequest RequestVersionConfig(string folder, string? oldFolder) => new(
        folder + VersionFile, timeout: ListTimeout, maxBytes: MaxListBytes, otherUrl: oldFolder is null ? null : oldFolder + VersionFile);

    /// <summary>Discards the server's list of bundles, so that it is requested again.</summary>
    public void ForgetRemoteVersionConfig() => remoteBundleQuery = null;

    /// <summary>Loads the server's list of bundles, unless it is already known.</summary>
    public IEnumerator LoadRemoteVersionConfig()
    {
        if (remoteBundleQuery is not null) yield break;
        if (ClientSettings.Current.HasAllContent)
        {
            remoteBundleQuery = new BundleVersionConfigQuery(new BundleVersionConfig());
            yield break;
        }
        while (!ClientSettings.Current.ServerReady.IsCompleted) yield return null;
        using var request = RequestVersionConfig(
            Global.RemoteURLWithVersion,
            ClientSettings.Current.HostApp.VisitedPark is { } park ? Global.GetContentUrl(park.OldContentServer) : null);
        while (!request.IsDone) yield return null;
        RemoteVersionProblem = request.Problem;
        if (!request.HasSucceeded) yield break;
        try
        {
            var list = BundleVersionConfig.Parse(request.Data);
            if (ClientSettings.Current.PackedVersionFile is { } own)
            {
                var built = BundleVersionConfig.Parse(File.ReadAllBytes(own));
                IsOtherBuild = list.ContentHash != built.ContentHash;
                list = built;
            }
            remoteBundleQuery = new BundleVersionConfigQuery(list);
        }
        catch (JsonException failure)
        {
            RemoteVersionProblem = failure;
            var text = Encoding.UTF8.GetString(request.Data);
            TrackPointManager.ReportInfoMsg(
                "RemoteVersionParseError",
                $"url:{Global.RemoteURLWithVersion + VersionFile};download_md5:{Util.StringMD5(text)};exception:{failure.Message};"
                    + "result:Success");
        }
    }

    /// <summary>Loads the list of cached bundles, unless it is already known. If the file is damaged, the list is empty.</summary>
    public IEnumerator LoadLocalVersionConfig()
    {
        if (localBundleQuery is not null || !DownloadsContent) yield break;
        var config = new BundleVersionConfig();
        try
        {
            var file = Path.Combine(Global.ResCachePath, VersionFile);
            if (File.Exists(file)) config = BundleVersionConfig.Parse(File.ReadAllBytes(file));
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or JsonException)
        {
            LogUtil.LogDebug($"The list of downloaded bundles can't be read: {failure.Message}");
        }
        localBundleQuery = new BundleVersionConfigQuery(config);
    }

    /// <summary>
    /// Returns whether a bundle has to be downloaded, because it is missing in the cache or differs from the server's version.
    /// </summary>
    public bool BundleNeedDownload(string bundleName) =>
        DownloadsContent && GetLocalBundleMD5(bundleName) is var md5 && (md5.Length == 0 || md5 != GetRemoteBundleMD5(bundleName));

    public string GetLocalBundleMD5(string bundleName)
    {
        var file = Path.Combine(Global.ResCachePath, bundleName);
        return Global.IsInCacheFolder(file) && File.Exists(file) ? hashes.GetHash(new FileInfo(file)) : "";
    }

    public string GetRemoteBundleMD5(string bundleName) => remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName)?.MD5 ?? "";

    public long GetRemoteFileSize(string bundleName) => remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName)?.Size ?? 0;

    /// <summary>Deletes cached files that are outdated or damaged.</summary>
    public void CheckFiles(string directory)
    {
        if (remoteBundleQuery is null || localBundleQuery is null) return;
        Directory.CreateDirectory(directory);
        var everywhere = new EnumerationOptions { RecurseSubdirectories = true, AttributesToSkip = FileAttributes.ReparsePoint };
        foreach (var file in Directory.EnumerateFiles(directory, "*", everywhere).ToList())
        {
            var name = Path.GetRelativePath(Global.ResCachePath, file).Replace('\\', '/');
            if (name == VersionFile || !BundleNeedDownload(name)) continue;
            File.Delete(file);
            localBundleQuery.DelFileInfo(name, true);
        }
    }

    /// <summary>Adds a downloaded bundle to the list of cached bundles, and stops using the old version.</summary>
    public void UpdateLocalVersionUsingRemote(string bundleName)
    {
        BundleManager.Instance.RemoveFromCache(bundleName);
        if (remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName) is { } info) localBundleQuery?.UpdateFileInfo(info, true);
    }

    public void UpdateLocalVersionUsingRemoteIfNotExists(string bundleName)
    {
        if (remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName) is { } info)
            localBundleQuery?.UpdateFileInfoIfNotExists(info, true);
    }
}
