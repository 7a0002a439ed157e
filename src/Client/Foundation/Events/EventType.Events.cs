namespace Client;

/// <summary>Event names for the server's clock, and for messages from the server.</summary>
public static partial class EventType
{
    public const string SyncServerTime = "sync_server_time";
    public const string ServerMessage = "server_message";
}
