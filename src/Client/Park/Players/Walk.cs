namespace Client;

/// <summary>A walk that the player's character makes by itself, for example to a place that the player clicked.</summary>
internal abstract class Walk(SelfPlayer walker, Action? arrived)
{
    /// <summary>Seconds without progress after which the player counts as stuck.</summary>
    private const double StuckTimeout = 3;

    private Vector3 lastPosition = walker.Transform.Position;
    private double lastTime = walker.World.Time.Now;

    public abstract SelfPlayer.TargetType Type { get; }

    public Action? Arrived => arrived;

    /// <summary>Whether the camera shows the player the way, because they may not see the destination yet.</summary>
    public bool IsShown { get; init; }

    public virtual float StopDistance => SelfPlayer.MinPlayerDistance;

    protected SelfPlayer Walker => walker;

    protected virtual float StuckRange => 5;

    /// <summary>Returns where the walk leads now, or null if the destination no longer exists.</summary>
    public abstract Vector3? FindGoal();

    /// <summary>Returns whether a player who has met an obstacle is close enough to reach across it.</summary>
    public virtual bool CanReachAcrossObstacle() => false;

    public virtual float GetDistanceTo(Vector3 goal) => Vector3.Distance(goal, walker.Transform.Position);

    /// <summary>Returns whether the player is stuck, for example because the destination is behind a fence.</summary>
    public bool IsStuck(float currentSpeed)
    {
        var now = walker.World.Time.Now;
        if (currentSpeed > 0 && Vector3.Distance(walker.Transform.Position, lastPosition) <= StuckRange)
            return now - lastTime >= StuckTimeout;
        (lastPosition, lastTime) = (walker.Transform.Position, now);
        return false;
    }
}
