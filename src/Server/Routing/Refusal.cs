namespace Server;

/// <summary>The reason why a request is refused, with a code for clients and a message for logs.</summary>
/// <param name="Reason">A text that is shown to the player, or null if the client's own message says enough.</param>
public sealed record Refusal(string Code, string Message, string? Reason = null)
{
    public static Refusal NotLoggedIn { get; } = new("OBE-001", "log in first");

    public static Refusal Malformed { get; } = new("OBE-002", "the request can't be read");

    public static Refusal UnknownRoute { get; } = new("OBE-003", "nobody answers this route");

    public static Refusal NotInScene { get; } = new("OBE-008", "join a scene first");

    public static Refusal DiskFull { get; } = new("OBE-507", "the disk is full", "乐园所在的磁盘满了，新的东西存不下");

    public static Refusal Failed { get; } = new("OBE-500", "the server failed");
}
