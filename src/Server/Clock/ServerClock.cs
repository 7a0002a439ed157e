namespace Server;

/// <summary>The server's time, and what is to happen later. A test turns the provider and steps the server.</summary>
public sealed class ServerClock(TimeProvider time)
{
    private readonly PriorityQueue<Timer, (DateTimeOffset Due, long Order)> timers = new();
    private readonly DateTimeOffset began = time.GetUtcNow();
    private readonly long beganAt = time.GetTimestamp();
    private long order;

    /// <summary>The time at which the park opened, and how long that is ago: it never leaps when the machine's clock is set.</summary>
    public DateTimeOffset Now => began + time.GetElapsedTime(beganAt);

    /// <summary>What the machine's clock shows, for what players read the date of.</summary>
    public DateTimeOffset Date => time.GetUtcNow();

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
