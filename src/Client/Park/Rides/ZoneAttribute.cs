namespace Client;

/// <summary>
/// Marks the method of a <see cref="SceneController"/> that runs when the player's own character walks into a zone: a
/// trigger whose object has this name, unless they ride or are asked something already. Its arguments are the character and the zone.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class ZoneAttribute(string name) : Attribute
{
    public string Name => name;
}
