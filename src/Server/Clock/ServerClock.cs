namespace Server;

/// <summary>The park's clock, with timers for everything that the server does later. Tests control it through the time provider.</summary>
/// <param name="last">The times of both clocks when the park was last open.</param>
public sealed class ServerClock(TimeProvider time, ClockReadings? last = null)
{
    /// <summary>
    /// The most time by which the park's clock advances while the park is closed. Without this limit, a wrong system clock could make paid
    /// items expire.
    /// </summary>
    private static readonly TimeSpan MaxClosedTime = TimeSpan.FromDays(1);

    private readonly PriorityQueue<Timer, (DateTimeOffset Due, long Order)> timers = new();
    private readonly DateTimeOffset parkTimeAtStart = last is null
        ? time.GetUtcNow() : last.Park + LimitClosedTime(time.GetUtcNow() - last.Machine);
    private readonly DateTimeOffset systemTimeAtStart = time.GetUtcNow();
    private readonly long startTimestamp = time.GetTimestamp();
    private long order;

    /// <summary>
    /// The park's time, for everything that lasts a while or is saved with a time. It doesn't follow changes of the system clock.
    /// </summary>
    public DateTimeOffset Now => parkTimeAtStart + Elapsed;

    /// <summary>The time of the system clock, for dates that players read and for events that start on a certain date.</summary>
    public DateTimeOffset Date => time.GetUtcNow();

    /// <summary>Number of the current day in local time, for everything that starts again each day.</summary>
    public int Today => DateOnly.FromDateTime(Date.LocalDateTime).DayNumber;

    /// <summary>
    /// The current times of both clocks, to be saved for the next start. If the system clock was set back, this is ignored, because the
    /// change may be undone by then.
    /// </summary>
    internal ClockReadings CurrentReadings =>
        new() { Park = Now, Machine = systemTimeAtStart + Elapsed is var unset && unset > Date ? unset : Date };

    /// <summary>Returns how much time has passed since both clocks were read, including the time while the park was closed.</summary>
    internal TimeSpan GetTimeSince(ClockReadings readings)
    {
        var (parkTime, systemTime) = (Now - readings.Park, Date - readings.Machine);
        return systemTime > parkTime ? systemTime : parkTime;
    }

    private TimeSpan Elapsed => time.GetElapsedTime(startTimestamp);

    /// <summary>The park's time in Unix milliseconds, as it is used in messages.</summary>
    public long Milliseconds => Now.ToUnixTimeMilliseconds();

    public Timer After(TimeSpan delay, Action action) => AddTimer(delay, TimeSpan.Zero, action);

    public Timer Every(TimeSpan period, Action action) => AddTimer(period, period, action);

    /// <summary>Regularly runs an action for each item of a list. If it fails for one item, the others aren't affected.</summary>
    public Timer Every<T>(TimeSpan period, Func<IEnumerable<T>> getItems, Action<T> action) => Every(period, () =>
    {
        foreach (var item in getItems().ToArray())
            timers.Enqueue(new Timer(() => action(item), TimeSpan.Zero), (DateTimeOffset.MinValue, order++));
    });

    /// <summary>Returns the next action that is due, or null if there is none.</summary>
    internal Action? TakeDue(DateTimeOffset now)
    {
        while (timers.TryPeek(out var timer, out var at) && at.Due <= now)
        {
            timers.Dequeue();
            if (timer.IsStopped) continue;
            // Skip the runs that a repeating timer has missed. After a delay, they would otherwise all follow at once.
            if (timer.Period > TimeSpan.Zero) timers.Enqueue(timer, (GetNextDueTime(at.Due, now, timer.Period), order++));
            return timer.Action;
        }
        return null;
    }

    private static TimeSpan LimitClosedTime(TimeSpan passed) =>
        passed < TimeSpan.Zero ? TimeSpan.Zero : passed < MaxClosedTime ? passed : MaxClosedTime;

    private static DateTimeOffset GetNextDueTime(DateTimeOffset due, DateTimeOffset now, TimeSpan period) =>
        due + period > now ? due + period : now + period;

    private Timer AddTimer(TimeSpan delay, TimeSpan period, Action action)
    {
        var timer = new Timer(action, period);
        timers.Enqueue(timer, (Now + delay, order++));
        return timer;
    }

    public sealed class Timer(Action action, TimeSpan period)
    {
        internal Action Action => action;

        internal TimeSpan Period => period;

        internal bool IsStopped { get; private set; }

        public void Stop() => IsStopped = true;
    }
}
