namespace Client;

/// <summary>The way to a thing.</summary>
internal sealed class ThingWalk(SelfPlayer walker, Transform thing, Action? arrived) : Walk(walker, arrived)
{
    public override SelfPlayer.TargetType Type => SelfPlayer.TargetType.Transform;

    public override Vector3? FindGoal() => thing.Object.IsAlive ? thing.Position : null;
}
