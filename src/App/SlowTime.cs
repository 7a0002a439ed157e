namespace App;

/// <summary>A clock that runs slower than real time, for scripts on computers that can't draw the game fast enough.</summary>
internal sealed class SlowTime(double factor) : TimeProvider
{
    private readonly DateTimeOffset began = System.GetUtcNow();
    private readonly long beganAt = System.GetTimestamp();

    public override long TimestampFrequency => System.TimestampFrequency;

    public override long GetTimestamp() => beganAt + (long)((System.GetTimestamp() - beganAt) / factor);

    public override DateTimeOffset GetUtcNow() => began + System.GetElapsedTime(beganAt) / factor;

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period) =>
        System.CreateTimer(callback, state, ToRealTime(dueTime), ToRealTime(period));

    private TimeSpan ToRealTime(TimeSpan time) => time == Timeout.InfiniteTimeSpan ? time : time * factor;
}
