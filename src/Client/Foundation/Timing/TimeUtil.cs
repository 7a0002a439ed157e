namespace Client;

/// <summary>The device's clock and the server's, in Unix milliseconds.</summary>
public static class TimeUtil
{
    private static StaticVar State => SingletonStatic<StaticVar>.Instance;

    public static long GetLocalTimeStampToMilliseconds() =>
        (long)Math.Round((World.Current.Time.UtcNow - DateTimeOffset.UnixEpoch).TotalMilliseconds);

    /// <summary>The server's clock; the device's until the first sync.</summary>
    public static long GetServerTimeStampToMilliseconds()
    {
        var state = State;
        if (state.serverTimeMilliseconds < 1) return GetLocalTimeStampToMilliseconds();
        return state.serverTimeMilliseconds + (long)((World.Current.Time.RealNow - state.syncRealtime) * 1000);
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

    public static void SyncServerMilliseconds(long milliseconds)
    {
        var state = State;
        state.serverTimeMilliseconds = milliseconds;
        state.syncRealtime = World.Current.Time.RealNow;
        EventDispatcher.Instance.DispatchEvent(EventType.SyncServerTime);
    }

    public static DateTime TimeStampToDateTime(long stamp) =>
        World.Current.Time.ToLocal(DateTimeOffset.FromUnixTimeMilliseconds(stamp)).DateTime;

    public sealed class StaticVar : IClearable, ISurvivesSoftClear
    {
        public long serverTimeMilliseconds;
        public double syncRealtime;
        public int RecordLocalTimeFrameCount;
        public long RecordLocalTime;
        public int RecordServerTimeFrameCount;
        public long RecordServerTime;

        public bool HandleBySelf => true;

        public bool HasCleared() => false;

        public void Clear()
        {
            serverTimeMilliseconds = 0;
            syncRealtime = 0;
            RecordLocalTimeFrameCount = RecordServerTimeFrameCount = 0;
            RecordLocalTime = RecordServerTime = 0;
        }
    }
}
