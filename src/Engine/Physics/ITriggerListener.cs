namespace Engine;

/// <summary>
/// Lets a component know when its object enters or leaves a trigger. Components on the trigger's own object are notified, too.
/// </summary>
public interface ITriggerListener
{
    void OnTriggerEnter(Collider other);

    void OnTriggerExit(Collider other) { }
}
