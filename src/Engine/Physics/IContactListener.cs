namespace Engine;

/// <summary>Lets a component know when a collider or <see cref="Body"/> on the same object starts to touch something solid.</summary>
public interface IContactListener
{
    void OnContact(Collider other);
}
