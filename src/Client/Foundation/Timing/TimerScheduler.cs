namespace Client;

/// <summary>Runs callbacks after a delay in milliseconds of game time.</summary>
public sealed class TimerScheduler : SingletonPersistent<TimerScheduler>
{
    private static readonly Comparison<TimerData> ByTimeThenId = (a, b) =>
        a.KeyTime != b.KeyTime ? a.KeyTime.CompareTo(b.KeyTime) : a.Id.CompareTo(b.Id);

    private readonly List<TimerData> timerList = [];
    private readonly List<TimerData> deferredTimers = [];
    private readonly List<TimerData> finished = [];
    private int nextTimerId = 1;

    public delegate void Callback();

    /// <summary>Runs a callback after a delay. Returns an ID for <see cref="StopTimer"/>.</summary>
    /// <param name="deferred">Whether to start the delay after the next update instead of now.</param>
    public int DelayCall(int timeMilliSeconds, Callback callback, bool deferred = false) =>
        AddTimer(CreateTimer(timeMilliSeconds, callback, false), deferred);

    /// <summary>Runs a callback again and again, until <see cref="StopTimer"/> is called with the returned ID.</summary>
    public int RepeatCall(int timeMilliSeconds, Callback callback, bool deferred = false) =>
        AddTimer(CreateTimer(timeMilliSeconds, callback, true), deferred);

    /// <summary>Runs a callback at a time on the server's clock, so that all players see an event at the same moment.</summary>
    public int CallAt(long serverTime, Callback callback)
    {
        var timer = CreateTimer(0, callback, false);
        timer.ServerTime = serverTime;
        return AddTimer(timer, false);
    }

    public int CallInNextFrame(Callback callback) => DelayCall(0, callback, true);

    public void StopTimer(int timerId)
    {
        if (timerId < 1) return;
        if (!Remove(timerList, timerId)) Remove(deferredTimers, timerId);
    }

    public bool IsTimerActive(int timerId) => IndexOf(timerList, timerId) >= 0 || IndexOf(deferredTimers, timerId) >= 0;

    public int AddTimer(TimerData timer, bool deferred)
    {
        if (deferred) deferredTimers.Add(timer);
        else StartTimer(timer);
        return timer.Id;
    }

    public void AddDeferredTimers()
    {
        foreach (var timer in deferredTimers) StartTimer(timer);
        deferredTimers.Clear();
    }

    public long GetKeyTime(double seconds) => (long)(seconds * 1000);

    public bool HasKeyTimePassed(long keyTime) => Now >= keyTime;

    public override void OnClear()
    {
        timerList.Clear();
        deferredTimers.Clear();
    }

    protected override void OnFrame()
    {
        if (timerList.Count > 0) RunDueTimers();
        if (deferredTimers.Count > 0) AddDeferredTimers();
    }

    private long Now => GetKeyTime(World.Time.Now);

    private void RunDueTimers()
    {
        var now = Now;
        foreach (var timer in timerList)
            if (timer.ServerTime is { } time) timer.KeyTime = time <= TimeUtil.GetServerTimeStampToMilliseconds() ? now : long.MaxValue;
        timerList.Sort(ByTimeThenId);
        for (var i = 0; i < timerList.Count; i++)
        {
            var timer = timerList[i];
            if (timer.KeyTime > now || timer.HasFired) continue;
            timer.HasFired = true;
            var before = timerList.Count;
            try
            {
                timer.Callback();
            }
            catch (Exception failure)
            {
                LogUtil.LogError($"TimerScheduler Callback Execute Failure : {failure}");
            }
            finished.Add(timer);
            // The callback may have stopped earlier timers, so start again from the beginning to avoid skipping one.
            if (timerList.Count < before) i = -1;
        }
        foreach (var timer in finished)
        {
            timer.HasFired = false;
            if (timer.Loop) timer.KeyTime = Now + timer.DurationMS;
            else timerList.Remove(timer);
        }
        finished.Clear();
    }

    private TimerData CreateTimer(int milliseconds, Callback callback, bool loop) => new(callback, milliseconds, loop, nextTimerId++);

    private void StartTimer(TimerData timer)
    {
        timer.KeyTime = Now + timer.DurationMS;
        timerList.Add(timer);
    }

    private static int IndexOf(List<TimerData> timers, int id)
    {
        for (var i = 0; i < timers.Count; i++)
            if (timers[i].Id == id) return i;
        return -1;
    }

    private static bool Remove(List<TimerData> timers, int id)
    {
        var index = IndexOf(timers, id);
        if (index >= 0) timers.RemoveAt(index);
        return index >= 0;
    }

    public sealed class TimerData(Callback callback, int durationMS, bool loop, int id)
    {
        public Callback Callback => callback;

        public int DurationMS => durationMS;

        public bool Loop => loop;

        public int Id => id;

        public long KeyTime { get; set; }

        internal long? ServerTime { get; set; }

        /// <summary>Whether the timer has already run in the current update.</summary>
        internal bool HasFired { get; set; }
    }
}
