namespace Client;

public sealed partial class SelfPlayer : ITriggerListener
{
    public void OnTriggerEnter(Collider other)
    {
        if (other.IsTrigger && !PassesThrough(other)) Zones.Enter(SceneMan.Instance.GetCurrentSceneController(), this, other);
    }

    /// <summary>A step back on the ground from what the player has walked into, before they are asked about it.</summary>
    public void StepAwayFrom(Vector3 point)
    {
        var away = Maths.Normalize((Transform.Position - point) with { Y = 0 });
        ForceSetPosition(Transform.Position + (away == default ? -Transform.Forward : away));
    }

    /// <summary>Steps back, against the way that the character faces.</summary>
    public void BackForward(float length) => _controller.Teleport(Transform.Position - Transform.Forward * length);

    /// <summary>Who is on the way to somewhere else is not asked about what lies there.</summary>
    private bool PassesThrough(Collider zone) =>
        FindTargetPoint() is { } goal && Vector3.Distance(zone.ClosestPoint(goal), goal) > StopDistance;
}
