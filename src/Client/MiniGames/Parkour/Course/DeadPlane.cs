namespace Client;

/// <summary>A plane below the parkour course. Players who fall onto it go back to their last checkpoint.</summary>
public sealed class DeadPlane : Component, ITriggerListener
{
    private const string PlaneName = "PKO_DeadPlane";

    public static bool IsDeadPlane(SceneObject thing) => thing.Name == PlaneName;

    /// <summary>Reacts only to the local player. Other players' falls are handled by their own clients.</summary>
    void ITriggerListener.OnTriggerEnter(Collider other)
    {
        if (IsDeadPlane(Object) && other.Get<SelfPlayer>() is { } player)
            EventDispatcher.Instance.DispatchEvent<Player>(EventType.ParkourTriggerDeadPlane, player);
    }
}
