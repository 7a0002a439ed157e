namespace Client;

/// <summary>Downloads several files at a time to the cache. If a download fails or stalls, it is repeated once.</summary>
public sealed class DownloadManager : SingletonPersistent<DownloadManager>
{
    public const int MAX_TASK_COUNT = 20;

    private const double MaxStallTime = 10;

    private readonly List<DownloadTask> downloadWaitingTasks = [];
    private readonly List<DownloadTask> downloadingTasks = [];

    /// <summary>Whether the last downloaded file couldn't be saved, for example because the disk is full.</summary>
    [NotASetting]
    public bool HasSavingFailed { get; private set; }

    /// <param name="path">Where to save the file, relative to the cache folder.</param>
    /// <param name="md5">The hash that the file must have, or null to accept any file.</param>
    public DownloadTask Download(string url, string path, Action<bool>? onLoad, Action<float>? onProgress, string? md5 = null)
    {
        var task = new DownloadTask(url, path, md5);
        task.AddCallbacks(onLoad, onProgress);
        downloadWaitingTasks.Add(task);
        return task;
    }

    /// <summary>Downloads a file. If the same file is already being downloaded, it isn't requested again.</summary>
    public DownloadTask SafeDownload(string url, string path, Action<bool>? onLoad, Action<float>? onProgress, string? md5 = null)
    {
        if (downloadWaitingTasks.Concat(downloadingTasks).FirstOrDefault(task => task.Url == url && task.Path == path) is not { } known)
            return Download(url, path, onLoad, onProgress, md5);
        known.AddCallbacks(onLoad, onProgress);
        return known;
    }

    /// <summary>Cancels a download without running its callback.</summary>
    public void RemoveTask(DownloadTask task)
    {
        downloadWaitingTasks.Remove(task);
        if (downloadingTasks.Remove(task)) task.End();
    }

    /// <summary>Replaces a file in the cache in one step, so that nothing reads a half-written file.</summary>
    /// <exception cref="IOException">Thrown if the file can't be written.</exception>
    public static void SaveToCache(string path, byte[] data)
    {
        var file = Path.Combine(Global.ResCachePath, path);
        if (!Global.IsInCacheFolder(file)) throw new IOException($"\"{path}\" lies outside the cache.");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        AtomicFile.Write(file, data);
    }

    public override void OnClear()
    {
        downloadWaitingTasks.Clear();
        foreach (var task in downloadingTasks) task.End();
        downloadingTasks.Clear();
    }

    protected override void OnFrame()
    {
        if (downloadingTasks.Count < MAX_TASK_COUNT && downloadWaitingTasks.Count > 0)
        {
            var next = downloadWaitingTasks[0];
            downloadWaitingTasks.RemoveAt(0);
            downloadingTasks.Add(next);
            next.Start(World.Time.RealNow);
        }
        foreach (var task in downloadingTasks.FindAll(task => task.CheckFinished(World.Time.RealNow)))
        {
            // Another download's callback may have cancelled this one.
            if (downloadingTasks.Remove(task)) task.Finish();
        }
    }

    public sealed class DownloadTask(string url, string path, string? md5)
    {
        private Action<bool>? onLoad;
        private Action<float>? onProgress;
        private WebRequest? www;
        private StallWatch watch;
        private bool isTimeout;
        private int retryCount;

        public string Url => url;

        public string Path => path;

        internal void AddCallbacks(Action<bool>? onLoad, Action<float>? onProgress)
        {
            this.onLoad += onLoad;
            this.onProgress += onProgress;
        }

        internal void Start(double now)
        {
            www?.Dispose();
            // Don't accept more data than the file's size in the list of bundles.
            www = ResourceManager.Instance.GetRemoteFileSize(path) is > 0 and var size
                ? new WebRequest(url, maxBytes: size)
                : new WebRequest(url);
            watch = new StallWatch(now, MaxStallTime);
            isTimeout = false;
        }

        internal void End() => www?.Dispose();

        /// <summary>Updates a download in progress. Returns whether the download has ended, successfully or not.</summary>
        internal bool CheckFinished(double now)
        {
            if (www!.IsDone || isTimeout)
            {
                if (www.HasSucceeded || retryCount > 0) return true;
                retryCount = 1;
                Start(now);
            }
            onProgress?.Invoke(www.Progress);
            isTimeout = watch.IsStalled(www.Progress, now);
            return false;
        }

        internal void Finish()
        {
            using var request = www!;
            var problem = request.HasSucceeded ? SaveFile(request.Data) : request.Error;
            if (problem is not null)
            {
                TrackPointManager.ReportInfoMsg(
                    TrackPointManager.INFO_DOWNLOAD_FAIL,
                    $"DownloadFail: path={path}, timeout={isTimeout}, result={(request.HasSucceeded ? "Unusable" : "Failed")}, "
                        + $"progress={request.Progress}, info={problem}.");
            }
            onLoad?.Invoke(problem is null);
        }

        /// <summary>
        /// Saves the downloaded data if its hash is correct. Returns a description of the problem, or null if the file was saved.
        /// </summary>
        private string? SaveFile(byte[] data)
        {
            if (md5 is not null && Util.MD5(data) != md5) return "the file is not the one that the list names";
            try
            {
                SaveToCache(path, data);
                Instance.HasSavingFailed = false;
                return null;
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                Instance.HasSavingFailed = true;
                return failure.Message;
            }
        }
    }
}
