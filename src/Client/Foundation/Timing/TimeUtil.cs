namespace Client;

/// <summary>The device's clock and the server's, in Unix milliseconds.</summary>
public static class TimeUtil
{
    /// <summary>Two clocks that were set alike part by no more than this share.</summary>
    private const double Drift = 0.0001;

    private static StaticVar State => SingletonStatic<StaticVar>.Instance;

    public static long GetLocalTimeStampToMilliseconds() =>
        (long)Math.Round((World.Current.Time.UtcNow - DateTimeOffset.UnixEpoch).TotalMilliseconds);

    /// <summary>The server's clock; the device's until the first sync.</summary>
    public static long GetServerTimeStampToMilliseconds()
    {
        var state = State;
        if (state.serverTimeMilliseconds < 1) return GetLocalTimeStampToMilliseconds();
        return (long)(state.serverTimeMilliseconds + (World.Current.Time.RealNow - state.syncRealtime) * 1000);
    }

    /// <summary>The device's clock, read once a frame.</summary>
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

    /// <summary>The server's clock, read once a frame.</summary>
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

    /// <summary>
    /// Takes what the server has answered about its clock. It has read it since it was asked: each answer gives an earliest and a latest
    /// value, all of them together a narrow gap, in whose middle the clock is set.
    /// </summary>
    /// <param name="asked">When that was, in real time.</param>
    public static void SyncServerMilliseconds(long milliseconds, double asked)
    {
        var (state, now) = (State, World.Current.Time.RealNow);
        var (earliest, latest) = ((double)milliseconds, milliseconds + (now - asked) * 1000 + 1);
        var passed = (now - state.syncRealtime) * 1000;
        var (known, doubt) = (state.serverTimeMilliseconds + passed, state.doubt + passed * Drift);
        // Otherwise one of the two clocks has stood still, or this is another server.
        if (known - doubt <= latest && known + doubt >= earliest)
            (earliest, latest) = (Math.Max(earliest, known - doubt), Math.Min(latest, known + doubt));
        (state.serverTimeMilliseconds, state.doubt, state.syncRealtime) = ((earliest + latest) / 2, (latest - earliest) / 2, now);
        EventDispatcher.Instance.DispatchEvent(EventType.SyncServerTime);
    }

    public static DateTime TimeStampToDateTime(long stamp) =>
        World.Current.Time.ToLocal(DateTimeOffset.FromUnixTimeMilliseconds(stamp)).DateTime;

    public sealed class StaticVar : IClearable, ISurvivesSoftClear
    {
        public double serverTimeMilliseconds;

        /// <summary>By no more than this it may be wrong, in milliseconds.</summary>
        public double doubt;
        public double syncRealtime;
        public int RecordLocalTimeFrameCount;
        public long RecordLocalTime;
        public int RecordServerTimeFrameCount;
        public long RecordServerTime;

        public bool HandleBySelf => true;

        public bool HasCleared() => false;

        public void Clear()
        {
            serverTimeMilliseconds = doubt = syncRealtime = 0;
            RecordLocalTimeFrameCount = RecordServerTimeFrameCount = 0;
            RecordLocalTime = RecordServerTime = 0;
        }
    }
}
