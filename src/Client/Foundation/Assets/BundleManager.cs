/*
 * Finds bundle files by name, opens them after the bundles they depend on, and registers those it
 * caches with the world's assets. GetAssetBundle does this at once; PreloadBundle opens the file
 * on another thread and leaves caching and callbacks to a frame routine. Both share bundleCache
 * and loadingBundles, and take dependencies from a manifest that is read on first need.
 */
using System.Text.Json;
using Tables;

namespace Client;

/// <summary>Opens bundles, the files that contain the game's assets, and caches them.</summary>
public sealed class BundleManager : Singleton<BundleManager>, IOnClear
{
    public const string manifestBundleName = "android";

    /// <summary>
    /// A null value records a preload that failed: GetAssetBundle then returns null without another
    /// attempt until RemoveFromCache or OnClear drops the entry. A failure in GetAssetBundle itself
    /// leaves no entry.
    /// </summary>
    private readonly Dictionary<string, Bundle?> bundleCache = [];
    private readonly HashSet<string> loadingBundles = [];
    private readonly List<(string Name, Task<Bundle?> Load, Action<Bundle?> OnLoad)> bundleRequests = [];
    private Dictionary<string, string[]>? manifest;

    /// <summary>Returns a bundle, and loads it if necessary. Returns null if it can't be opened.</summary>
    public Bundle? GetAssetBundle(string bundleName, bool withDependencies)
    {
        if (bundleCache.TryGetValue(bundleName, out var known)) return known;
        // This bundle is already being loaded. Stop here, because bundles that depend on each other would be loaded endlessly.
        if (!loadingBundles.Add(bundleName)) return null;
        if (withDependencies) GetAssetBundleDependency(bundleName);
        var bundle = Open(bundleName);
        loadingBundles.Remove(bundleName);
        if (bundle is not null) AddToCache(bundleName, bundle);
        return bundle;
    }

    public void GetAssetBundleDependency(string bundleName)
    {
        // Follows the manifest through all levels. If A and B need each other, loading A marks A,
        // then loads B; B's request for A returns null, B is opened, and A is opened last.
        foreach (var name in GetBundleDependencies(bundleName)) GetAssetBundle(name, true);
    }

    /// <summary>Loads a bundle in the background.</summary>
    /// <param name="onLoad">Receives the bundle, or null if it can't be opened.</param>
    public void PreloadBundle(string bundleName, Action<Bundle?> onLoad)
    {
        if (bundleCache.TryGetValue(bundleName, out var known))
        {
            onLoad(known);
            return;
        }
        var running = bundleRequests.Find(request => request.Name == bundleName);
        if (running.Load is not null)
        {
            bundleRequests.Add((bundleName, running.Load, onLoad));
            return;
        }
        loadingBundles.Add(bundleName);
        GetAssetBundleDependency(bundleName);
        bundleRequests.Add((bundleName, Task.Run(() => Open(bundleName)), onLoad));
        // The routine ends once the list is empty, so the request that fills an empty list starts
        // one. Later requests are picked up by its loop.
        if (bundleRequests.Count == 1) FrameRoutineMgr.StartRoutine(RunPreloadCallbacks());
    }

    public List<string> GetBundleDependencies(string bundleName)
    {
        manifest ??= LoadManifest();
        return [.. manifest.GetValueOrDefault(bundleName) ?? []];
    }

    public bool IsBundleExists(string bundleName) => bundleCache.ContainsKey(bundleName);

    /// <summary>Removes a bundle from the cache, so that a newly downloaded version is used next time.</summary>
    public void RemoveFromCache(string bundleName)
    {
        if (bundleCache.Remove(bundleName, out var old) && old is not null) World.Current.Assets.Remove(old);
    }

    public TableBundle? GetTableBundleByName(string bundleName) => TableManager.Instance.GetBundle(row => row.Name == bundleName);

    public void OnClear()
    {
        foreach (var bundle in bundleCache.Values)
            if (bundle is not null) World.Current.Assets.Remove(bundle);
        bundleCache.Clear();
        bundleRequests.Clear();
        loadingBundles.Clear();
        manifest = null;
    }

    private static Bundle? Open(string bundleName)
    {
        var own = Path.GetDirectoryName(ClientSettings.Current.PackedVersionFile);
        var file = Path.Combine(own ?? Global.ResCachePath, bundleName);
        // Packed content is read from the folder of its version file. Without one, the name must
        // stay within the download cache, so "../x" gives null even if that file exists.
        if (own is null && !Global.IsInCacheFolder(file) || !File.Exists(file)) return null;
        try
        {
            return Bundle.Map(file);
        }
        catch (Exception failure) when (failure is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            LogUtil.LogError($"The bundle {bundleName} can't be opened: {failure.Message}");
            return null;
        }
    }

    private static Dictionary<string, string[]> LoadManifest()
    {
        if (Open(manifestBundleName) is not { } bundle || !bundle.TryRead("manifest", out var bytes)) return [];
        var manifest = JsonSerializer.Deserialize<Dictionary<string, string[]>>(bytes.Span);
        // Nothing else uses the bundle after TryRead, so the collector could otherwise reclaim it
        // while the parser still reads the bytes.
        GC.KeepAlive(bundle);
        return manifest ?? [];
    }

    private void AddToCache(string bundleName, Bundle? bundle)
    {
        bundleCache[bundleName] = bundle;
        if (bundle is not null) World.Current.Assets.Add(bundle);
    }

    private System.Collections.IEnumerator RunPreloadCallbacks()
    {
        while (bundleRequests.Count > 0)
        {
            for (var i = 0; i < bundleRequests.Count; i++)
            {
                var (name, load, onLoad) = bundleRequests[i];
                if (!load.IsCompleted) continue;
                // Stepping back makes i++ land on the request that moved into this place: after
                // index 1 is removed, the former index 2 is looked at next.
                bundleRequests.RemoveAt(i--);
                // Of several requests for one name, the first to get here caches the result, even
                // null; the others find that entry.
                if (!bundleCache.ContainsKey(name)) AddToCache(name, load.Result);
                loadingBundles.Remove(name);
                onLoad(bundleCache[name]);
            }
            yield return null;
        }
    }
}
