namespace Client;

/// <summary>Makes the player walk to an object until they can touch it.</summary>
internal sealed class TouchWalk(SelfPlayer walker, Collider thing, Action? arrived) : Walk(walker, arrived)
{
    private const float ArmLength = 1.1f;

    private bool isReachingOver;

    public override SelfPlayer.TargetType Type => SelfPlayer.TargetType.Collider;

    public override float StopDistance => Walker.radius + ArmLength + (isReachingOver ? ExtraReach : 0);

    /// <summary>How much farther the player can reach if something is in front of the object, in units.</summary>
    public float ExtraReach { get; init; }

    public override Vector3? FindGoal() => thing.IsAlive() ? thing.GetClosestPoint(Walker.Transform.Position) : null;

    public override bool CanReachAcrossObstacle() =>
        isReachingOver = FindGoal() is { } goal && GetDistanceTo(goal) <= Walker.radius + ArmLength + ExtraReach;
}
