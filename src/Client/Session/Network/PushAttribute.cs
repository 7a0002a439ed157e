namespace GameServer;

/// <summary>Marks a method of <see cref="GameService"/> as the handler of a message from the server.</summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class PushAttribute(string route) : Attribute
{
    public string Route => route;

    /// <summary>
    /// Whether the message is handled at once, on the connection's thread. Other messages wait for the next physics step.
    /// </summary>
    public bool IsUrgent { get; init; }
}
