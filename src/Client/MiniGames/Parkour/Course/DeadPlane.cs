namespace Client;

/// <summary>Lies below the course: whoever falls so deep begins at the last checkpoint again.</summary>
public sealed class DeadPlane : Component, ITriggerListener
{
    private const string PlaneName = "PKO_DeadPlane";

    public static bool IsDeadPlane(SceneObject thing) => thing.Name == PlaneName;

    /// <summary>Others fall on their own screens.</summary>
    void ITriggerListener.OnTriggerEnter(Collider other)
    {
        if (IsDeadPlane(Object) && other.Get<SelfPlayer>() is { } player)
            EventDispatcher.Instance.DispatchEvent<Player>(EventType.ParkourTriggerDeadPlane, player);
    }
}
