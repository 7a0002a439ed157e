namespace Client;

/// <summary>Calls back when another collider touches this object's collider.</summary>
public sealed class CollideDetect : Component, ITriggerListener
{
    private event Action<Collider>? onTriggerEnterEvent;

    public void RegisterEvent(Action<Collider> callback) => onTriggerEnterEvent += callback;

    public void OnTriggerEnter(Collider other) => onTriggerEnterEvent?.Invoke(other);
}
