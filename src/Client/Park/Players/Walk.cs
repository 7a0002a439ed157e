namespace Client;

/// <summary>
/// A way that the player goes by themselves: where it leads, how near they come, how long they try, and what they do there.
/// </summary>
internal abstract class Walk(SelfPlayer walker, Action? arrived)
{
    /// <summary>Whoever has walked for so long and is still within reach of where they were gets nowhere.</summary>
    private const double LongestInVain = 3;

    private Vector3 lastPlace = walker.Transform.Position;
    private double lastTime = walker.World.Time.Now;

    public abstract SelfPlayer.TargetType Type { get; }

    public Action? Arrived => arrived;

    /// <summary>It leads to what the player may not see from here: the camera shows them the way.</summary>
    public bool IsShown { get; init; }

    public virtual float StopDistance => SelfPlayer.MinPlayerDistance;

    protected SelfPlayer Walker => walker;

    protected virtual float Reach => 5;

    /// <summary>Where it leads now; none when that is gone.</summary>
    public abstract Vector3? FindGoal();

    /// <summary>Something stands in the way: whether the player has come near enough to do without the rest of it.</summary>
    public virtual bool ReachOver() => false;

    public virtual float Measure(Vector3 goal) => Vector3.Distance(goal, walker.Transform.Position);

    /// <summary>What the player is sent to may lie behind a fence, or too high: they don't run against it for ever.</summary>
    public bool IsInVain(float speed)
    {
        var now = walker.World.Time.Now;
        if (speed > 0 && Vector3.Distance(walker.Transform.Position, lastPlace) <= Reach) return now - lastTime >= LongestInVain;
        (lastPlace, lastTime) = (walker.Transform.Position, now);
        return false;
    }
}
