namespace Client;

/// <summary>
/// Marks the method of <see cref="GameManager"/> that handles clicks on one kind of object. The method receives the object.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class TapAttribute(string itemType) : Attribute
{
    public string ItemType => itemType;
}
