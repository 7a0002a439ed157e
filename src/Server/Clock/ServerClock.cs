namespace Server;

/// <summary>The park's clock, with timers for everything that the server does later. Tests control it through the time provider.</summary>
/// <param name="lastReadings">The clock readings that were saved when the park was last open, or null at the first start.</param>
public sealed class ServerClock(TimeProvider time, ClockReadings? lastReadings = null)
{
    /// <summary>
    /// Limits how far the park's clock moves on while the park is closed. Otherwise, a wrong system clock could make paid items expire.
    /// </summary>
    private static readonly TimeSpan MaxClosedTime = TimeSpan.FromDays(1);

    private readonly PriorityQueue<Timer, (DateTimeOffset Due, long Order)> timers = new();
    private readonly DateTimeOffset parkTimeAtStart = lastReadings is null
        ? time.GetUtcNow() : lastReadings.Park + LimitClosedTime(time.GetUtcNow() - lastReadings.Machine);
    private readonly DateTimeOffset systemTimeAtStart = time.GetUtcNow();
    private readonly long startTimestamp = time.GetTimestamp();
    private long order;

    /// <summary>The park's time, for durations and for times that are saved. It isn't affected when the system clock is changed.</summary>
    public DateTimeOffset Now => parkTimeAtStart + Elapsed;

    /// <summary>The time of the system clock, for dates that players read and for events that start on a certain date.</summary>
    public DateTimeOffset Date => time.GetUtcNow();

    /// <summary>Number of the current day in local time, for everything that resets daily.</summary>
    public int Today => DateOnly.FromDateTime(Date.LocalDateTime).DayNumber;

    /// <summary>
    /// The current readings of the park's clock and the system clock. If the system clock was set back, its reading is corrected.
    /// </summary>
    internal ClockReadings CurrentReadings =>
        new() { Park = Now, Machine = systemTimeAtStart + Elapsed is var unset && unset > Date ? unset : Date };

    /// <summary>Returns how much time has passed since certain clock readings, including the time while the park was closed.</summary>
    internal TimeSpan GetTimeSince(ClockReadings readings)
    {
        var (parkTime, systemTime) = (Now - readings.Park, Date - readings.Machine);
        return systemTime > parkTime ? systemTime : parkTime;
    }

    private TimeSpan Elapsed => time.GetElapsedTime(startTimestamp);

    /// <summary>The park's time in Unix milliseconds, as used in messages.</summary>
    public long Milliseconds => Now.ToUnixTimeMilliseconds();

    public Timer RunAfter(TimeSpan delay, Action action) => AddTimer(delay, TimeSpan.Zero, action);

    public Timer RunEvery(TimeSpan period, Action action) => AddTimer(period, period, action);

    /// <summary>Regularly runs an action for each item of a list. If it fails for one item, it still runs for the others.</summary>
    public Timer RunEvery<T>(TimeSpan period, Func<IEnumerable<T>> getItems, Action<T> action) => RunEvery(period, () =>
    {
        foreach (var item in getItems().ToArray())
            timers.Enqueue(new Timer(() => action(item), TimeSpan.Zero), (DateTimeOffset.MinValue, order++));
    });

    /// <summary>Removes and returns the next action that is due, or returns null if there is none.</summary>
    internal Action? TakeDueAction(DateTimeOffset now)
    {
        while (timers.TryPeek(out var timer, out var at) && at.Due <= now)
        {
            timers.Dequeue();
            if (timer.Action is not { } action) continue;
            // Skip the runs that a repeating timer has missed. Otherwise, they would all happen at once.
            if (timer.Period > TimeSpan.Zero) timers.Enqueue(timer, (GetNextDueTime(at.Due, now, timer.Period), order++));
            else timer.Stop();
            return action;
        }
        return null;
    }

    private static TimeSpan LimitClosedTime(TimeSpan closedTime) =>
        closedTime < TimeSpan.Zero ? TimeSpan.Zero : closedTime < MaxClosedTime ? closedTime : MaxClosedTime;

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
        /// <summary>The action, or null if the timer has been stopped or has run for the last time.</summary>
        internal Action? Action { get; private set; } = action;

        internal TimeSpan Period => period;

        /// <summary>Stops the timer, and frees the memory that its action needs, because the timer itself is kept until it's due.</summary>
        public void Stop() => Action = null;
    }
}
