namespace Client;

/// <summary>
/// Marks the method of <see cref="GameManager"/> that runs when the player taps things of a kind. Its one argument is the
/// thing.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class TapAttribute(string itemType) : Attribute
{
    public string ItemType => itemType;
}
