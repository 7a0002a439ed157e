namespace Engine;

/// <summary>The clocks of a world. All of them are based on the same <see cref="TimeProvider"/>.</summary>
public sealed class GameClock
{
    /// <summary>
    /// The most game time that can pass in one frame, in seconds, so that the game doesn't jump ahead after a long pause.
    /// </summary>
    private const float MaxFrameTime = 0.3f;

    private readonly TimeProvider provider;
    private readonly long began;
    private readonly DateTimeOffset beganDate;
    private long last;
    private double scaledNow;
    private double unscaledNow;
    private double stepped;
    private float frameDelta;

    internal GameClock(TimeProvider provider)
    {
        this.provider = provider;
        began = last = provider.GetTimestamp();
        beganDate = provider.GetUtcNow();
    }

    /// <summary>
    /// Game time in seconds, which <see cref="Scale"/> can slow down or stop. The value only changes between frames, and between physics
    /// steps.
    /// </summary>
    public double Now => IsStepping ? stepped : scaledNow;

    /// <summary>Returns how many seconds of game time have passed since a certain moment.</summary>
    public float GetSecondsSince(double moment) => (float)(Now - moment);

    /// <summary>Seconds of game time since the last frame. In a physics step, it is the length of the step.</summary>
    public float Delta => IsStepping ? Step : frameDelta;

    /// <summary>Real seconds since the last frame, even if the game time is slowed down or stopped.</summary>
    public float UnscaledDelta { get; private set; }

    /// <summary>Real seconds since the world was created. The value stays the same during a frame.</summary>
    public float UnscaledNow => (float)unscaledNow;

    /// <summary>Real seconds since the world was created. The value also advances during a frame.</summary>
    public double RealNow => provider.GetElapsedTime(began).TotalSeconds;

    /// <summary>The date and time in UTC. It never jumps, even if the device's clock is changed during the game.</summary>
    public DateTimeOffset UtcNow => beganDate + provider.GetElapsedTime(began);

    /// <summary>Converts a date and time to the device's time zone.</summary>
    public DateTimeOffset ToLocal(DateTimeOffset moment) => TimeZoneInfo.ConvertTime(moment, provider.LocalTimeZone);

    /// <summary>The time source of all clocks, for code that doesn't run in frames.</summary>
    public TimeProvider Provider => provider;

    public int Frame { get; private set; }

    /// <summary>The speed of the game time. 1 is normal, and 0 stops it.</summary>
    public float Scale { get; set; } = 1;

    /// <summary>The length of a physics step in seconds.</summary>
    public float Step { get; set; } = 0.02f;

    /// <summary>How much of the time until the next physics step has passed, from 0 to 1, for drawing smooth movements.</summary>
    public float StepProgress => Math.Clamp((float)((scaledNow - stepped) / Step), 0, 1);

    internal bool IsStepping { get; private set; }

    internal void BeginFrame()
    {
        var now = provider.GetTimestamp();
        UnscaledDelta = (float)provider.GetElapsedTime(last, now).TotalSeconds;
        last = now;
        unscaledNow += UnscaledDelta;
        frameDelta = Math.Min(UnscaledDelta * Scale, MaxFrameTime);
        scaledNow += frameDelta;
        Frame++;
    }

    /// <summary>Starts the next physics step. Returns false if no more steps are due in this frame.</summary>
    internal bool TryBeginStep()
    {
        // Allow for rounding errors. Otherwise, a frame could miss its step, and the next frame would run two.
        IsStepping = scaledNow - stepped >= Step - 1e-6;
        if (IsStepping) stepped += Step;
        return IsStepping;
    }
}
