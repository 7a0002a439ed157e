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

    public BundleVersionConfigQuery? localBundleQuery { get; private set; }

    /// <summary>Why the server's list could not be had.</summary>
    public Exception? RemoteVersionProblem { get; private set; }

    /// <summary>The server has other content than was built with this program: what they have to say to each other may not fit.</summary>
    public bool IsOtherBuild { get; private set; }

    /// <summary>Asks a server for its list.</summary>
    /// <param name="folder">Where it has its content.</param>
    public static WebRequest RequestVersionConfig(string folder) => new(folder + VersionFile, longest: LongestWait, largest: LongestList);

    /// <summary>The server may have another list by now.</summary>
    public void ForgetRemoteVersionConfig() => remoteBundleQuery = null;

    /// <summary>Reads the server's list, unless it is known. There is none without an answer, nor from a park that nobody knows.</summary>
    public IEnumerator LoadRemoteVersionConfig()
    {
        if (remoteBundleQuery is not null) yield break;
        if (ClientSettings.Current.HasAllContent)
        {
            remoteBundleQuery = new BundleVersionConfigQuery(new BundleVersionConfig());
            yield break;
        }
        while (!ClientSettings.Current.ServerOpening.IsCompleted) yield return null;
        var visited = ClientSettings.Current.Host.RecogniseVisited();
        using var request = RequestVersionConfig(Global.RemoteURLWithVersion);
        while (!request.IsDone || !visited.IsCompleted) yield return null;
        RemoteVersionProblem = request.Problem ?? visited.Exception?.InnerException;
        if (!request.HasSucceeded || RemoteVersionProblem is not null) yield break;
        try
        {
            remoteBundleQuery = new BundleVersionConfigQuery(BundleVersionConfig.Parse(request.Data));
            IsOtherBuild = ClientSettings.Current.OwnVersionFile is { } own && !request.Data.AsSpan().SequenceEqual(File.ReadAllBytes(own));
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
        if (localBundleQuery is not null) yield break;
        var config = new BundleVersionConfig();
        try
        {
            var file = new FileInfo(Path.Combine(Global.ResCachePath, VersionFile));
            if (file is { Exists: true, Length: <= LongestList }) config = BundleVersionConfig.Parse(File.ReadAllBytes(file.FullName));
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or JsonException)
        {
            LogUtil.LogDebug($"The list of downloaded bundles can't be read: {failure.Message}");
        }
        localBundleQuery = new BundleVersionConfigQuery(config);
    }

    /// <summary>True unless the very file that the server's list names lies here.</summary>
    public bool BundleNeedDownload(string bundleName) => !ClientSettings.Current.HasAllContent && FindListed(bundleName) is null;

    /// <summary>
    /// Where the very file lies that the server's list names; none before it has come. A friend's park may have the same one as the
    /// player's own.
    /// </summary>
    public string? FindListed(string bundleName) =>
        GetRemoteBundleMD5(bundleName) is { Length: > 0 } md5
            ? ParkFolder.KnownCaches.Select(cache => Path.Combine(cache, bundleName)).FirstOrDefault(file => HashOf(file) == md5)
            : null;

    public string GetLocalBundleMD5(string bundleName) =>
        Path.Combine(Global.ResCachePath, bundleName) is var file && Global.IsInCache(file) ? HashOf(file) : "";

    public string GetRemoteBundleMD5(string bundleName) => remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName)?.MD5 ?? "";

    public long GetRemoteFileSize(string bundleName) => remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName)?.Size ?? 0;

    /// <summary>Deletes the cached files that are not those of the server's list: old ones and damaged ones.</summary>
    public void CheckFiles(string directory)
    {
        if (remoteBundleQuery is null || localBundleQuery is null) return;
        foreach (var name in ParkFolder.RemoveStrays(directory, (name, _) => GetLocalBundleMD5(name) == GetRemoteBundleMD5(name)))
            localBundleQuery.DelFileInfo(name, true);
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

    private string HashOf(string path) => new FileInfo(path) is { Exists: true } file ? hashes.Of(file) : "";
}
