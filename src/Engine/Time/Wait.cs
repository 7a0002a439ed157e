namespace Engine;

/// <summary>
/// What a routine waits for after a "yield return". After other values, such as null, the routine waits for the next frame.
/// </summary>
public abstract class Wait
{
    /// <summary>Waits until all components have been updated in this frame. The layout of the UI is updated afterwards.</summary>
    public static Wait EndOfFrame { get; } = new Mark();

    /// <summary>Waits for the next physics step.</summary>
    public static Wait Step { get; } = new Mark();

    /// <summary>Waits for the given number of seconds in game time.</summary>
    public static Wait Seconds(float seconds) => new ForSeconds(seconds);

    /// <summary>Waits for the first frame in which the condition is true.</summary>
    public static Wait Until(Func<bool> condition) => new ForCondition(condition);

    /// <summary>Called once, when a routine starts to wait.</summary>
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
