namespace Client;

/// <summary>
/// Marks the method of a <see cref="SceneController"/> that runs when the player walks into a zone, such as the entrance of a ride.
/// </summary>
/// <param name="name">The name of the zone's object in the scene.</param>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class ZoneAttribute(string name) : Attribute
{
    public string Name => name;
}
