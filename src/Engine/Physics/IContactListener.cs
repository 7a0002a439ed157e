namespace Engine;

/// <summary>Hears of the first touch between a <see cref="Body"/> and something solid. For a component on the body's object.</summary>
public interface IContactListener
{
    void OnContact(Collider other);
}
