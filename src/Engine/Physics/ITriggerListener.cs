namespace Engine;

/// <summary>
/// Hears of colliders that begin or cease to overlap a trigger. For a component on the collider's object, or on the
/// object of its <see cref="Body"/>.
/// </summary>
public interface ITriggerListener
{
    void OnTriggerEnter(Collider other);

    void OnTriggerExit(Collider other) { }
}
