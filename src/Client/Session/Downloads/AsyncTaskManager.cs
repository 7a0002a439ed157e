using Platform;

namespace Client;

/// <summary>Loads pictures from the web, but not in a friend's park, because the park could supply harmful addresses.</summary>
public sealed class AsyncTaskManager : SingletonPersistent<AsyncTaskManager>
{
    private const int MAX_TASK_COUNT = 10;
    private const double MaxStallTime = 15;
    private const long MaxPictureBytes = 16 << 20;

    private readonly List<LoadImageTask> waitingTasks = [];
    private readonly List<LoadImageTask> doingTasks = [];

    /// <param name="onLoad">Receives the picture, or null if it can't be loaded.</param>
    public void LoadWebImage(string? url, Action<Sprite?>? onLoad, Action<float>? onProgress = null) =>
        waitingTasks.Add(new LoadImageTask(url ?? "") { onLoad = onLoad, onProgress = onProgress });

    /// <summary>Loads a picture. If the same picture is already being loaded, it isn't requested again.</summary>
    public void SafeLoadWebImage(string? url, Action<Sprite?>? onLoad, Action<float>? onProgress = null)
    {
        if (waitingTasks.Concat(doingTasks).FirstOrDefault(task => task.Url == url) is not { } known)
        {
            LoadWebImage(url, onLoad, onProgress);
            return;
        }
        known.onLoad += onLoad;
        known.onProgress += onProgress;
    }

    /// <summary>Doesn't cancel anything, because the callbacks check whether their picture is still needed.</summary>
    public override void Clear() { }

    /// <summary>Creates a sprite from a downloaded picture. Returns null if the data is invalid.</summary>
    internal static Sprite? Decode(byte[] data, int maxSideLength = int.MaxValue) =>
        Sprite.Decode(data, maxSideLength) is { } image ? new Sprite(image) { Pivot = Vector2.Zero } : null;

    protected override void OnFrame()
    {
        if (doingTasks.Count < MAX_TASK_COUNT && waitingTasks.Count > 0)
        {
            var next = waitingTasks[0];
            waitingTasks.RemoveAt(0);
            doingTasks.Add(next);
            next.Start(World.Time.RealNow);
        }
        foreach (var task in doingTasks.FindAll(task => task.CheckFinished(World.Time.RealNow)))
        {
            doingTasks.Remove(task);
            task.Finish();
        }
    }

    private sealed class LoadImageTask(string url)
    {
        public Action<Sprite?>? onLoad;
        public Action<float>? onProgress;

        private WebRequest? request;
        private StallWatch watch;

        public string Url => url;

        public void Start(double now)
        {
            if (url.Length > 0 && !ParkConnection.IsRemotePark)
                request = new WebRequest(url, maxBytes: MaxPictureBytes, httpClient: HostConnector.WebHttpClient);
            watch = new StallWatch(now, MaxStallTime);
        }

        public bool CheckFinished(double now)
        {
            if (request is not { IsDone: false }) return true;
            onProgress?.Invoke(request.Progress);
            return watch.IsStalled(request.Progress, now);
        }

        public void Finish()
        {
            onLoad?.Invoke(request is { HasSucceeded: true } ? Decode(request.Data) : null);
            request?.Dispose();
        }
    }
}
