using Platform;

namespace Client;

/// <summary>
/// Loads pictures from the web, some at once. Nobody is told of a failure: there is no picture then. A friend's park has none there, and
/// could have its visitors ask any machine that they reach.
/// </summary>
public sealed class AsyncTaskManager : SingletonPersistent<AsyncTaskManager>
{
    private const int MAX_TASK_COUNT = 10;
    private const double LongestStall = 15;
    private const long LargestPicture = 16 << 20;

    private readonly List<LoadImageTask> waitingTasks = [];
    private readonly List<LoadImageTask> doingTasks = [];

    /// <param name="onLoad">Gets the picture, or none.</param>
    public void LoadWebImage(string? url, Action<Sprite?>? onLoad, Action<float>? onProgress = null) =>
        waitingTasks.Add(new LoadImageTask(url ?? "") { onLoad = onLoad, onProgress = onProgress });

    /// <summary>Joins a load of the same picture that waits or runs already.</summary>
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

    /// <summary>Nothing to clear: whoever waits for a picture has an eye on whether it is still wanted.</summary>
    public override void Clear() { }

    /// <summary>A picture of an allowed size; none when the bytes are no such picture.</summary>
    internal static Sprite? Decode(byte[] data, int longest = int.MaxValue) =>
        Sprite.Decode(data, longest) is { } image ? new Sprite(image) { Pivot = Vector2.Zero } : null;

    protected override void OnFrame()
    {
        if (doingTasks.Count < MAX_TASK_COUNT && waitingTasks.Count > 0)
        {
            var next = waitingTasks[0];
            waitingTasks.RemoveAt(0);
            doingTasks.Add(next);
            next.Start(World.Time.RealNow);
        }
        foreach (var task in doingTasks.FindAll(task => task.Advance(World.Time.RealNow)))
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
            if (url.Length > 0 && !ParkConnection.IsVisit)
                request = new WebRequest(url, largest: LargestPicture, road: HostConnector.ToWeb);
            watch = new StallWatch(now, LongestStall);
        }

        public bool Advance(double now)
        {
            if (request is not { IsDone: false }) return true;
            onProgress?.Invoke(request.Progress);
            return watch.Check(request.Progress, now);
        }

        public void Finish()
        {
            onLoad?.Invoke(request is { HasSucceeded: true } ? Decode(request.Data) : null);
            request?.Dispose();
        }
    }
}
