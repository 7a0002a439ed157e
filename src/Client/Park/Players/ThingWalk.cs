namespace Client;

/// <summary>Makes the player walk to an object.</summary>
internal sealed class ThingWalk(SelfPlayer walker, Transform thing, Action? arrived) : Walk(walker, arrived)
{
    public override SelfPlayer.TargetType Type => SelfPlayer.TargetType.Transform;

    public override Vector3? FindGoal() => thing.Object.IsAlive ? thing.Position : null;
}
