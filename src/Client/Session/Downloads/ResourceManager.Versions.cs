using System.Collections;
using System.Text;
using System.Text.Json;

namespace Client;

/// <summary>Which bundles there should be, and which there are.</summary>
public sealed partial class ResourceManager
{
    public const string VersionFile = "Version.txt";

    /// <summary>A list has some ten thousand letters.</summary>
    private const int LongestList = 1 << 20;

    /// <summary>A server that has not sent it by then never will.</summary>
    public static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(7);

    private readonly FileHashes hashes = new();

    /// <summary>Over once the hashes of the cached bundles are known.</summary>
    public Task Hashing { get; }

    public BundleVersionConfigQuery? remoteBundleQuery { get; private set; }

    /// <summary>None where nothing is downloaded.</summary>
    public BundleVersionConfigQuery? localBundleQuery { get; private set; }

    /// <summary>Why the server's list could not be had.</summary>
    public Exception? RemoteVersionProblem { get; private set; }

    /// <summary>The server has other content than was built with this program: what they have to say to each other may not fit.</summary>
    public bool IsOtherBuild { get; private set; }

    /// <summary>Never from a friend's park: what acts comes from whoever made the game.</summary>
    private static bool IsDownloaded => ClientSettings.Current is { HasAllContent: false, OwnVersionFile: null, HostApp.Visited: null };

    /// <summary>Asks a server for its list.</summary>
    /// <param name="folder">Where it has its content.</param>
    public static WebRequest RequestVersionConfig(string folder) => new(folder + VersionFile, longest: LongestWait, largest: LongestList);

    /// <summary>The server may have another list by now.</summary>
    public void ForgetRemoteVersionConfig() => remoteBundleQuery = null;

    /// <summary>Reads the server's list, unless it is known; without an answer there is none. Own content goes by its own list.</summary>
    public IEnumerator LoadRemoteVersionConfig()
    {
        if (remoteBundleQuery is not null) yield break;
        if (ClientSettings.Current.HasAllContent)
        {
            remoteBundleQuery = new BundleVersionConfigQuery(new BundleVersionConfig());
            yield break;
        }
        while (!ClientSettings.Current.ServerOpening.IsCompleted) yield return null;
        using var request = RequestVersionConfig(Global.RemoteURLWithVersion);
        while (!request.IsDone) yield return null;
        RemoteVersionProblem = request.Problem;
        if (!request.HasSucceeded) yield break;
        try
        {
            var list = BundleVersionConfig.Parse(request.Data);
            if (ClientSettings.Current.OwnVersionFile is { } own)
            {
                var built = File.ReadAllBytes(own);
                IsOtherBuild = !request.Data.AsSpan().SequenceEqual(built);
                list = BundleVersionConfig.Parse(built);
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

    /// <summary>Reads the list of what lies in the cache, unless it is known. One that can't be read is empty.</summary>
    public IEnumerator LoadLocalVersionConfig()
    {
        if (localBundleQuery is not null || !IsDownloaded) yield break;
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

    /// <summary>True unless the very file that the server's list names lies in the cache, or nothing has to be downloaded.</summary>
    public bool BundleNeedDownload(string bundleName) =>
        IsDownloaded && GetLocalBundleMD5(bundleName) is var md5 && (md5.Length == 0 || md5 != GetRemoteBundleMD5(bundleName));

    public string GetLocalBundleMD5(string bundleName)
    {
        var file = Path.Combine(Global.ResCachePath, bundleName);
        return Global.IsInCache(file) && File.Exists(file) ? hashes.Of(new FileInfo(file)) : "";
    }

    public string GetRemoteBundleMD5(string bundleName) => remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName)?.MD5 ?? "";

    public long GetRemoteFileSize(string bundleName) => remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName)?.Size ?? 0;

    /// <summary>Deletes the cached files that are not those of the server's list: old ones and damaged ones.</summary>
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

    /// <summary>A bundle has been downloaded. Another one may have opened its old file before.</summary>
    public void UpdateLocalVersionUsingRemote(string bundleName)
    {
        BundleManager.Instance.Forget(bundleName);
        if (remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName) is { } info) localBundleQuery?.UpdateFileInfo(info, true);
    }

    public void UpdateLocalVersionUsingRemoteIfNotExists(string bundleName)
    {
        if (remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName) is { } info)
            localBundleQuery?.UpdateFileInfoIfNotExists(info, true);
    }
}
