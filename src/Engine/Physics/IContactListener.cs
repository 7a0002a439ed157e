namespace Engine;

/// <summary>
/// Hears of the first touch between a <see cref="Body"/> and something solid. For a component on the object of either
/// collider, or of its body.
/// </summary>
public interface IContactListener
{
    void OnContact(Collider other);
}
