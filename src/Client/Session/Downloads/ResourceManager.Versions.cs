using System.Collections;
using System.Text;
using System.Text.Json;

namespace Client;

/// <summary>Which bundles there should be, and which there are.</summary>
public sealed partial class ResourceManager
{
    public const string VersionFile = "Version.txt";

    /// <summary>The list is small: a server that has not sent it by then never will.</summary>
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(7);

    private readonly FileHashes hashes = new();

    /// <summary>Over once the hashes of all cached bundles are known.</summary>
    public Task Hashing { get; }

    public BundleVersionConfigQuery? remoteBundleQuery { get; private set; }

    public BundleVersionConfigQuery? localBundleQuery { get; private set; }

    /// <summary>Why the server's list could not be had.</summary>
    public Exception? RemoteVersionProblem { get; private set; }

    /// <summary>The server has other content than was built with this program: what they have to say to each other may not fit.</summary>
    public bool IsOtherBuild { get; private set; }

    /// <summary>The server may have another list by now.</summary>
    public void ForgetRemoteVersionConfig() => remoteBundleQuery = null;

    /// <summary>Reads the server's list, unless it is known. Without an answer there is none.</summary>
    public IEnumerator LoadRemoteVersionConfig()
    {
        if (remoteBundleQuery is not null) yield break;
        if (ClientSettings.Current.HasAllContent)
        {
            remoteBundleQuery = new BundleVersionConfigQuery(new BundleVersionConfig());
            yield break;
        }
        var url = Global.RemoteURLWithVersion + VersionFile;
        while (!ClientSettings.Current.ServerOpening.IsCompleted) yield return null;
        using var request = new WebRequest(url, longest: LongestWait);
        while (!request.IsDone) yield return null;
        RemoteVersionProblem = request.Problem;
        if (!request.HasSucceeded) yield break;
        try
        {
            remoteBundleQuery = new BundleVersionConfigQuery(BundleVersionConfig.Parse(request.Data));
            IsOtherBuild = ClientSettings.Current.OwnVersionFile is { } own && !request.Data.AsSpan().SequenceEqual(File.ReadAllBytes(own));
        }
        catch (JsonException failure)
        {
            var text = Encoding.UTF8.GetString(request.Data);
            TrackPointManager.ReportInfoMsg(
                "RemoteVersionParseError", $"url:{url};download_md5:{Util.StringMD5(text)};exception:{failure.Message};result:Success");
        }
    }

    /// <summary>Reads the list of what lies in the cache, unless it is known. One that can't be read is empty.</summary>
    public IEnumerator LoadLocalVersionConfig()
    {
        if (localBundleQuery is not null) yield break;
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

    /// <summary>True unless the very file that the server's list names lies in the cache.</summary>
    public bool BundleNeedDownload(string bundleName) =>
        !ClientSettings.Current.HasAllContent
            && GetLocalBundleMD5(bundleName) is var md5
            && (md5.Length == 0 || md5 != GetRemoteBundleMD5(bundleName));

    public string GetLocalBundleMD5(string bundleName)
    {
        var file = new FileInfo(Path.Combine(Global.ResCachePath, bundleName));
        return Global.IsInCache(file.FullName) && file.Exists ? hashes.Of(file) : "";
    }

    public string GetRemoteBundleMD5(string bundleName) => remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName)?.MD5 ?? "";

    public long GetRemoteFileSize(string bundleName) => remoteBundleQuery?.FileInfoDict.GetValueOrDefault(bundleName)?.Size ?? 0;

    /// <summary>Deletes the cached files that are not those of the server's list: old ones and damaged ones.</summary>
    public void CheckFiles(string directory)
    {
        if (remoteBundleQuery is null || localBundleQuery is null) return;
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
