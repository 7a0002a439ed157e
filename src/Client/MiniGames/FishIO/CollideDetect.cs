namespace Client;

/// <summary>Tells others what its object's collider begins to touch.</summary>
public sealed class CollideDetect : Component, ITriggerListener
{
    private event Action<Collider>? onTriggerEnterEvent;

    public void RegisterEvent(Action<Collider> callback) => onTriggerEnterEvent += callback;

    public void OnTriggerEnter(Collider other) => onTriggerEnterEvent?.Invoke(other);
}
