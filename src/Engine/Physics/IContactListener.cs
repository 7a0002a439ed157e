namespace Engine;

/// <summary>
/// Is notified when a <see cref="Body"/> starts to touch something solid. Components implement it on the object of either collider, or on
/// the object of its body.
/// </summary>
public interface IContactListener
{
    void OnContact(Collider other);
}
