/*
 * Works out which needed bundles are missing or outdated in the cache, downloads them and reports
 * the combined progress. Run is a coroutine that the caller steps: it loads both version lists,
 * waits for the file hashes, cleans the cache, then calls Begin for each needed bundle. From there
 * DownloadManager's callbacks drive the rest: they update the BundleState of their bundle and call
 * UpdateProgress, which raises Progressed or, at the end, Finished. Failures go through
 * OnBundleFailed, and HasFailed then stays set, so this object can't finish any more.
 */
using System.Collections;
namespace Client;

/// <summary>Downloads all content bundles that are needed to start the game or a mini-game.</summary>
public sealed class BundleDownload(Predicate<BundleFileInfo> isNeeded)
{
    private const string Manifest = BundleManager.manifestBundleName;

    private readonly Dictionary<string, BundleState> bundleStateMap = [];
    private readonly List<DownloadManager.DownloadTask> taskList = [];
    private readonly double StartDownloadTime = World.Current.Time.RealNow;
    private bool AlreadyReportFailureInfo;
    private bool isListComplete;

    /// <summary>Raised once, when all needed bundles are in the cache.</summary>
    public event Action? Finished;

    /// <summary>Raised each time a download fails. The other downloads continue.</summary>
    public event Action? Failed;

    public event Action<float>? Progressed;

    public bool HasFailed { get; private set; }

    public bool HasFinished { get; private set; }

    /// <summary>
    /// Evaluated anew at each use, so it follows the flags that Begin sets. Bundles already in the
    /// cache are left out of all totals.
    /// </summary>
    private IEnumerable<BundleState> Downloads => bundleStateMap.Values.Where(state => state.needDownload);

    /// <summary>Returns whether a bundle is needed to start the game or mini-game.</summary>
    public bool IsBundleNeeded(BundleFileInfo bundle) => bundle.File == Manifest || isNeeded(bundle);

    public IEnumerator Run()
    {
        var resources = ResourceManager.Instance;
        // The nested coroutines are stepped by hand, so that their waits become waits of this one.
        // The hashes must be ready afterwards, or comparing the cached files would calculate them
        // during a frame.
        for (var load = resources.LoadRemoteVersionConfig(); load.MoveNext();) yield return load.Current;
        for (var load = resources.LoadLocalVersionConfig(); load.MoveNext();) yield return load.Current;
        while (!resources.Hashing.IsCompleted) yield return null;
        if (resources.remoteBundleQuery is not { } remote)
        {
            OnBundleFailed(ResourceManager.VersionFile);
            yield break;
        }
        try
        {
            // Must come before Begin, which decides by what is left in the cache: a file deleted
            // here has the hash "" and is downloaded.
            resources.CheckFiles(Global.ResCachePath);
            foreach (var info in remote.Config.FileInfoList.FindAll(IsBundleNeeded)) Begin(info);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            LogUtil.LogError($"The folder of downloads can't be used: {failure.Message}");
            OnBundleFailed(ResourceManager.VersionFile);
            yield break;
        }
        // Opens the guard in UpdateProgress. The call below is needed even without downloads,
        // because then no callback would come to raise Finished.
        isListComplete = true;
        SendReport(
            "ob_download_info", ("download_url", Global.RemoteURLWithVersion),
            ("downloadSize", Downloads.Sum(state => state.size).ToString()), ("downloadBundleCount", Downloads.Count().ToString()));
        UpdateProgress();
    }

    public void Cancel()
    {
        // RemoveTask runs no callback, so cancelled downloads raise neither Finished nor Failed.
        foreach (var task in taskList) DownloadManager.Instance.RemoveTask(task);
        taskList.Clear();
    }

    private static void SendReport(string name, params (string Key, string Value)[] fields) =>
        TrackPointManager.TrackBeforeLogin(name, fields.ToDictionary(field => field.Key, field => field.Value));

    private void Begin(BundleFileInfo bundle)
    {
        var state = new BundleState();
        // If the list names a file twice, the first entry wins and the file is downloaded once.
        if (!bundleStateMap.TryAdd(bundle.File, state)) return;
        if (!ResourceManager.Instance.BundleNeedDownload(bundle.File))
        {
            ResourceManager.Instance.UpdateLocalVersionUsingRemoteIfNotExists(bundle.File);
            state.finished = true;
            return;
        }
        state.needDownload = true;
        state.size = bundle.Size;
        taskList.Add(DownloadManager.Instance.Download(Global.RemoteURLWithVersion + bundle.File, bundle.File, loaded =>
        {
            if (loaded)
            {
                state.finished = true;
                state.progress = 1;
                ResourceManager.Instance.UpdateLocalVersionUsingRemote(bundle.File);
                UpdateProgress();
            }
            else
            {
                OnBundleFailed(bundle.File);
            }
        }, progress =>
        {
            // The value can drop back towards 0 when DownloadManager repeats a failed download.
            state.progress = progress;
            UpdateProgress();
        }, bundle.MD5));
    }

    private void UpdateProgress()
    {
        if (!isListComplete || HasFailed || HasFinished) return;
        var (count, size, done) = GetDownloadTotals();
        // All is also true for an empty sequence, so with nothing to download this finishes at
        // once, without a report. Below this block, count is therefore at least 1 and can be a
        // divisor.
        if (Downloads.All(state => state.finished))
        {
            HasFinished = true;
            if (count > 0)
            {
                SendReport(
                    "ob_download_success", ("downloadBundleCount", count.ToString()), ("downloadSize", size.ToString()),
                    ("downloadTime", GetElapsedSeconds()));
            }
            Finished?.Invoke();
            return;
        }
        // If a file size is unknown, all bundles count equally towards the progress.
        var isSized = !Downloads.Any(state => state is { finished: true, size: 0 });
        Progressed?.Invoke(!isSized ? Downloads.Sum(state => state.progress) / count : size < 1 ? 0 : (float)((double)done / size));
    }

    /// <summary>
    /// With a finished bundle of 300 bytes and one of 100 bytes at progress 0.5, this returns (2,
    /// 400, 350), which UpdateProgress turns into 0.875.
    /// </summary>
    private (int Count, long Size, long Done) GetDownloadTotals() => (
        Downloads.Count(),
        Downloads.Sum(state => state.size),
        Downloads.Sum(state => state.finished ? state.size : (long)(state.progress * state.size)));

    private void OnBundleFailed(string bundle)
    {
        HasFailed = true;
        // Tracking gets the first failure only, but Failed is raised for each one.
        if (!AlreadyReportFailureInfo)
        {
            AlreadyReportFailureInfo = true;
            var (count, size, done) = GetDownloadTotals();
            SendReport(
                "ob_download_failure",
                ("downloadBundleCount", Downloads.Count(state => state.finished).ToString()),
                ("allBundleCount", count.ToString()),
                ("downloadSize", done.ToString()),
                ("allSize", size.ToString()),
                ("failureBundleName", bundle),
                ("downloadTime", GetElapsedSeconds()));
        }
        Failed?.Invoke();
    }

    private string GetElapsedSeconds() => (World.Current.Time.RealNow - StartDownloadTime).ToString();

    private sealed class BundleState
    {
        public float progress;
        public bool finished;
        public long size;
        public bool needDownload;
    }
}
