namespace Client;

/// <summary>Calls back when another collider touches the one of this object.</summary>
public sealed class CollideDetect : Component, ITriggerListener
{
    private event Action<Collider>? onTriggerEnterEvent;

    public void RegisterEvent(Action<Collider> callback) => onTriggerEnterEvent += callback;

    public void OnTriggerEnter(Collider other) => onTriggerEnterEvent?.Invoke(other);
}
