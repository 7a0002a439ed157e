namespace Client;

/// <summary>Measures the frame rate, and lowers the picture quality once if the game is too slow.</summary>
public sealed partial class MainUI
{
    private const int KeptSeconds = 180;
    private const int KeptFrames = 60;
    private const int CheckedSeconds = 60;
    private const int MaxSlowSeconds = 53;
    private const int SlowFrameRate = 23;
    private const double CheckTime = 100;
    private const int LowQuality = 1;

    private readonly List<int> recentFpsList = [];
    private readonly Queue<double> recentFrameCostTimeList = [];
    private double lastUpdateTime;
    private double fpsLastTime;
    private double checkFpsStartTime;
    private int recentFrames;
    private bool needCheckFps;

    /// <summary>The lowest frame rate since the last report.</summary>
    [NotASetting]
    public float minFPS { get; set; } = float.MaxValue;

    [NotASetting]
    public float minFPSTime { get; private set; }

    protected override void OnStep()
    {
        var now = World.Time.RealNow;
        if (now - fpsLastTime >= 1)
        {
            // Don't count frames while the window is in the background, where the game runs more slowly.
            if (World.HasFocus) recentFpsList.Insert(0, recentFrames);
            if (recentFpsList.Count > KeptSeconds) recentFpsList.RemoveAt(KeptSeconds);
            recentFrames = 0;
            fpsLastTime = now;
        }
        if (checkFpsStartTime == 0 && GameManager.Instance.selfPlayer is not null) checkFpsStartTime = now;
        // Do nothing if the quality is already low, for example because the player has chosen that.
        if (!needCheckFps || checkFpsStartTime == 0 || now - checkFpsStartTime <= CheckTime
            || recentFpsList.Count <= CheckedSeconds || World.Visuals.Quality <= LowQuality) return;
        needCheckFps = false;
        if (recentFpsList.Take(CheckedSeconds).Count(frames => frames < SlowFrameRate) > MaxSlowSeconds) World.Visuals.Quality = LowQuality;
    }

    private void StartMeasuringFrameRate()
    {
        needCheckFps = true;
        lastUpdateTime = fpsLastTime = World.Time.RealNow;
    }

    private void MeasureFrameRate()
    {
        recentFrames++;
        var now = World.Time.RealNow;
        recentFrameCostTimeList.Enqueue(now - lastUpdateTime);
        lastUpdateTime = now;
        if (recentFrameCostTimeList.Count > KeptFrames) recentFrameCostTimeList.Dequeue();
        if (recentFrameCostTimeList.Count < KeptFrames) return;
        var totalTime = 0.0;
        foreach (var cost in recentFrameCostTimeList) totalTime += cost;
        var rate = (float)(KeptFrames / totalTime);
        ShowDebugReadings(rate);
        if (rate >= minFPS) return;
        minFPS = rate;
        minFPSTime = (float)now;
    }
}
