namespace Client;

/// <summary>Runs a callback when another collider touches this object's collider.</summary>
public sealed class CollideDetect : Component, ITriggerListener
{
    private event Action<Collider>? onTriggerEnterEvent;

    public void RegisterEvent(Action<Collider> onTouched) => onTriggerEnterEvent += onTouched;

    public void OnTriggerEnter(Collider other) => onTriggerEnterEvent?.Invoke(other);
}
