namespace Client;

/// <summary>The way to a thing that the player only has to come up to.</summary>
internal sealed class TouchWalk(SelfPlayer walker, Collider thing, Action? arrived) : Walk(walker, arrived)
{
    private const float ArmLength = 1.1f;

    public override SelfPlayer.TargetType Type => SelfPlayer.TargetType.Collider;

    public override float StopDistance => Walker.radius + ArmLength;

    public override Vector3? FindGoal() => thing.IsAlive() ? thing.ClosestPoint(Walker.Transform.Position) : null;
}
