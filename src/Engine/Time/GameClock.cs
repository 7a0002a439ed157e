namespace Engine;

/// <summary>The world's clocks. All of them hang on the world's <see cref="TimeProvider"/>.</summary>
public sealed class GameClock
{
    /// <summary>What one frame passes on of a stall, in seconds of scaled time.</summary>
    private const float LongestFrame = 0.3f;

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

    /// <summary>Scaled game time in seconds, constant within a frame; within a physics step the step's own.</summary>
    public double Now => IsStepping ? stepped : scaledNow;

    /// <summary>How long ago a moment of <see cref="Now"/> was.</summary>
    public float Since(double moment) => (float)(Now - moment);

    /// <summary>Scaled seconds since the last frame; within a physics step the step.</summary>
    public float Delta => IsStepping ? Step : frameDelta;

    /// <summary>Seconds since the last frame, neither scaled nor cut short.</summary>
    public float UnscaledDelta { get; private set; }

    /// <summary>Unscaled seconds since the world began, constant within a frame.</summary>
    public float UnscaledNow => (float)unscaledNow;

    /// <summary>Real seconds since the world began, at this very moment.</summary>
    public double RealNow => provider.GetElapsedTime(began).TotalSeconds;

    /// <summary>The calendar, in UTC, by the device's clock as it stood when the world began: it never leaps.</summary>
    public DateTimeOffset UtcNow => beganDate + provider.GetElapsedTime(began);

    /// <summary>A moment on the calendar of the device's own place.</summary>
    public DateTimeOffset ToLocal(DateTimeOffset moment) => TimeZoneInfo.ConvertTime(moment, provider.LocalTimeZone);

    /// <summary>The clock behind this one, for work that goes on outside the frames.</summary>
    public TimeProvider Provider => provider;

    public int Frame { get; private set; }

    /// <summary>How fast game time runs: 1 as the real one, 0 stands still.</summary>
    public float Scale { get; set; } = 1;

    /// <summary>The length of a physics step in seconds.</summary>
    public float Step { get; set; } = 0.02f;

    /// <summary>How far the frame stands past the last physics step, 0 to 1: what moves in steps is drawn in between.</summary>
    public float BetweenSteps => Math.Clamp((float)((scaledNow - stepped) / Step), 0, 1);

    internal bool IsStepping { get; private set; }

    internal void BeginFrame()
    {
        var now = provider.GetTimestamp();
        UnscaledDelta = (float)provider.GetElapsedTime(last, now).TotalSeconds;
        last = now;
        unscaledNow += UnscaledDelta;
        frameDelta = Math.Min(UnscaledDelta * Scale, LongestFrame);
        scaledNow += frameDelta;
        Frame++;
    }

    /// <summary>Moves on to the next physics step, if one is due in this frame.</summary>
    internal bool BeginStep()
    {
        // A hair's breadth of tolerance, so that a clock turned by whole steps gets each one in its own frame.
        IsStepping = scaledNow - stepped >= Step - 1e-6;
        if (IsStepping) stepped += Step;
        return IsStepping;
    }
}
