namespace GameServer;

/// <summary>
/// Marks the method of <see cref="GameService"/> that takes what the server sends on a route. Its one argument is the
/// message.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class PushAttribute(string route) : Attribute
{
    public string Route => route;

    /// <summary>Taken as soon as it arrives, on the line's own thread, instead of in the next physics step.</summary>
    public bool IsUrgent { get; init; }
}
