namespace Engine;

/// <summary>
/// Is notified when a collider enters or leaves a trigger. Components implement it on the object of either collider, or on the object of
/// its <see cref="Body"/>.
/// </summary>
public interface ITriggerListener
{
    void OnTriggerEnter(Collider other);

    void OnTriggerExit(Collider other) { }
}
