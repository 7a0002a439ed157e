namespace GameServer;

/// <summary>
/// Marks a method of <see cref="GameService"/> that handles a kind of message from the server. Its only parameter is the message.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class PushAttribute(string route) : Attribute
{
    public string Route => route;

    /// <summary>
    /// Whether the message is handled at once, on the connection's thread. Other messages wait for the next physics step.
    /// </summary>
    public bool IsUrgent { get; init; }
}
