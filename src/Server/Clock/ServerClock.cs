namespace Server;

/// <summary>The park's time, and what is to happen later. A test turns the provider and steps the server.</summary>
/// <param name="last">How the clocks stood when the park was last open.</param>
public sealed class ServerClock(TimeProvider time, ClockHands? last = null)
{
    /// <summary>
    /// Nobody can tell a long absence from a machine's clock that was wrong, or is. So much of either is all that it may cost
    /// whoever has paid for a week.
    /// </summary>
    private static readonly TimeSpan LongestNight = TimeSpan.FromDays(1);

    private readonly PriorityQueue<Timer, (DateTimeOffset Due, long Order)> timers = new();
    private readonly DateTimeOffset began = last is null ? time.GetUtcNow() : last.Park + Night(time.GetUtcNow() - last.Machine);
    private readonly DateTimeOffset shown = time.GetUtcNow();
    private readonly long beganAt = time.GetTimestamp();
    private long order;

    /// <summary>
    /// By this all is reckoned that lasts for a while, and all that is kept with a time. It goes on where it was when the park
    /// closed, and never leaps, whatever the machine's clock is set to: nothing lasts longer than it should.
    /// </summary>
    public DateTimeOffset Now => began + Elapsed;

    /// <summary>What the machine's clock shows, for what players read the date of, and for what begins on a date.</summary>
    public DateTimeOffset Date => time.GetUtcNow();

    /// <summary>The day that players live in, for what counts anew each day.</summary>
    public int Today => DateOnly.FromDateTime(Date.LocalDateTime).DayNumber;

    /// <summary>
    /// How the clocks stand, for the next time. A machine's clock that has been set back since the park opened may be as wrong
    /// again by then: two systems on one machine do that at each start.
    /// </summary>
    internal ClockHands Hands => new() { Park = Now, Machine = shown + Elapsed is var unset && unset > Date ? unset : Date };

    /// <summary>
    /// How long ago the clocks stood like that, for who grows older also while the park is closed: by the date, or by the park's clock,
    /// which all are told of, where the date is wrong.
    /// </summary>
    internal TimeSpan Since(ClockHands then)
    {
        var (open, all) = (Now - then.Park, Date - then.Machine);
        return all > open ? all : open;
    }

    private TimeSpan Elapsed => time.GetElapsedTime(beganAt);

    /// <summary>Unix milliseconds, as messages carry them.</summary>
    public long Milliseconds => Now.ToUnixTimeMilliseconds();

    public Timer After(TimeSpan delay, Action action) => Add(delay, TimeSpan.Zero, action);

    public Timer Every(TimeSpan period, Action action) => Add(period, period, action);

    /// <summary>Does something for each of many. Each is a piece of work of its own: what fails for one is done for the others.</summary>
    public Timer Every<T>(TimeSpan period, Func<IEnumerable<T>> all, Action<T> work) => Every(period, () =>
    {
        foreach (var one in all().ToArray()) timers.Enqueue(new Timer(() => work(one), TimeSpan.Zero), (DateTimeOffset.MinValue, order++));
    });

    /// <summary>What is to be done next, of all that is due by then.</summary>
    internal Action? TakeDue(DateTimeOffset now)
    {
        while (timers.TryPeek(out var timer, out var at) && at.Due <= now)
        {
            timers.Dequeue();
            if (timer.IsStopped) continue;
            // What fell behind is not made up for: a server that stood still goes on from now.
            if (timer.Period > TimeSpan.Zero) timers.Enqueue(timer, (Later(at.Due, now, timer.Period), order++));
            return timer.Action;
        }
        return null;
    }

    private static TimeSpan Night(TimeSpan passed) =>
        passed < TimeSpan.Zero ? TimeSpan.Zero : passed < LongestNight ? passed : LongestNight;

    private static DateTimeOffset Later(DateTimeOffset due, DateTimeOffset now, TimeSpan period) =>
        due + period > now ? due + period : now + period;

    private Timer Add(TimeSpan delay, TimeSpan period, Action action)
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
