namespace Client;

/// <summary>The time on this device and on the server, in Unix milliseconds.</summary>
public static class TimeUtil
{
    /// <summary>How far two clocks can drift apart, as a share of the elapsed time.</summary>
    private const double Drift = 0.0001;

    private static StaticVar State => SingletonStatic<StaticVar>.Instance;

    public static long GetLocalTimeStampToMilliseconds() =>
        (long)Math.Round((World.Current.Time.UtcNow - DateTimeOffset.UnixEpoch).TotalMilliseconds);

    /// <summary>Returns the time on the server. Until the first synchronisation, this is the device's time.</summary>
    public static long GetServerTimeStampToMilliseconds()
    {
        var state = State;
        if (state.serverTimeMilliseconds < 1) return GetLocalTimeStampToMilliseconds();
        return (long)(state.serverTimeMilliseconds + (World.Current.Time.RealNow - state.syncRealtime) * 1000);
    }

    /// <summary>Returns the device's time, which is read only once per frame.</summary>
    public static long GetLocalTimeStampToMilliseconds_FromCache()
    {
        var state = State;
        var frame = World.Current.Time.Frame;
        if (state.RecordLocalTimeFrameCount != frame || state.RecordLocalTime == 0)
        {
            state.RecordLocalTime = GetLocalTimeStampToMilliseconds();
            state.RecordLocalTimeFrameCount = frame;
        }
        return state.RecordLocalTime;
    }

    /// <summary>Returns the server's time, which is calculated only once per frame.</summary>
    public static long GetServerTimeStampToMilliseconds_FromCache()
    {
        var state = State;
        var frame = World.Current.Time.Frame;
        if (state.RecordServerTimeFrameCount != frame || state.RecordServerTime == 0)
        {
            state.RecordServerTime = GetServerTimeStampToMilliseconds();
            state.RecordServerTimeFrameCount = frame;
        }
        return state.RecordServerTime;
    }

    /// <summary>Corrects the estimate of the server's time with a new answer from the server. Each answer makes it more precise.</summary>
    /// <param name="milliseconds">The server's time, in Unix milliseconds.</param>
    /// <param name="requestTime">When the request was sent, in seconds of real time.</param>
    public static void SyncServerMilliseconds(long milliseconds, double requestTime)
    {
        var (state, now) = (State, World.Current.Time.RealNow);
        var (earliest, latest) = ((double)milliseconds, milliseconds + (now - requestTime) * 1000 + 1);
        var passed = (now - state.syncRealtime) * 1000;
        var (known, uncertainty) = (state.serverTimeMilliseconds + passed, state.uncertainty + passed * Drift);
        // Ignore the old estimate if it contradicts the new answer. A clock may have stopped, or the game may have changed servers.
        if (known - uncertainty <= latest && known + uncertainty >= earliest)
            (earliest, latest) = (Math.Max(earliest, known - uncertainty), Math.Min(latest, known + uncertainty));
        (state.serverTimeMilliseconds, state.uncertainty, state.syncRealtime) = ((earliest + latest) / 2, (latest - earliest) / 2, now);
        EventDispatcher.Instance.DispatchEvent(EventType.SyncServerTime);
    }

    public static DateTime TimeStampToDateTime(long unixMilliseconds) =>
        World.Current.Time.ToLocal(DateTimeOffset.FromUnixTimeMilliseconds(unixMilliseconds)).DateTime;

    public sealed class StaticVar : IClearable, ISurvivesSoftClear
    {
        public double serverTimeMilliseconds;

        /// <summary>The largest possible error of the server's time, in milliseconds.</summary>
        public double uncertainty;
        public double syncRealtime;
        public int RecordLocalTimeFrameCount;
        public long RecordLocalTime;
        public int RecordServerTimeFrameCount;
        public long RecordServerTime;

        public bool HandleBySelf => true;

        public bool HasCleared() => false;

        public void Clear()
        {
            serverTimeMilliseconds = uncertainty = syncRealtime = 0;
            RecordLocalTimeFrameCount = RecordServerTimeFrameCount = 0;
            RecordLocalTime = RecordServerTime = 0;
        }
    }
}
