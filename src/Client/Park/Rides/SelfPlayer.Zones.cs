namespace Client;

public sealed partial class SelfPlayer : ITriggerListener
{
    public void OnTriggerEnter(Collider other)
    {
        if (!other.IsTrigger || PassesThrough(other)) return;
        var isLed = IsFollowing();
        Zones.Enter(SceneMan.Instance.GetCurrentSceneController(), this, other);
        // Who has not steered may look anywhere; they shall see what they are asked about.
        if (isLed && IsFrozen)
            CameraController.Instance?.TurnSlowly((other.Transform.Position - Transform.Position) with { Y = 0 }, pitch: 10);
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
