namespace Engine;

/// <summary>What a routine may yield. Anything else, and nothing, waits for the next frame.</summary>
public abstract class Wait
{
    /// <summary>Goes on at the end of this frame, after everything else; asked again there, at the end of the next.</summary>
    public static Wait EndOfFrame { get; } = new Mark();

    /// <summary>Goes on in the next physics step.</summary>
    public static Wait Step { get; } = new Mark();

    /// <summary>Goes on after so many seconds of scaled game time.</summary>
    public static Wait Seconds(float seconds) => new ForSeconds(seconds);

    /// <summary>Goes on in the first frame in which the condition holds.</summary>
    public static Wait Until(Func<bool> condition) => new ForCondition(condition);

    /// <summary>Told once, when a routine begins to wait.</summary>
    internal virtual void Begin(GameClock clock) { }

    internal abstract bool IsOver(GameClock clock);

    private sealed class Mark : Wait
    {
        internal override bool IsOver(GameClock clock) => true;
    }

    private sealed class ForSeconds(float seconds) : Wait
    {
        private double end;

        internal override void Begin(GameClock clock) => end = clock.Now + seconds;

        internal override bool IsOver(GameClock clock) => clock.Now >= end;
    }

    private sealed class ForCondition(Func<bool> condition) : Wait
    {
        internal override bool IsOver(GameClock clock) => condition();
    }
}
