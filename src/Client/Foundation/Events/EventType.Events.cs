namespace Client;

/// <summary>What is announced about the clock and the server's words.</summary>
public static partial class EventType
{
    public const string SyncServerTime = "sync_server_time";
    public const string ServerMessage = "server_message";
}
