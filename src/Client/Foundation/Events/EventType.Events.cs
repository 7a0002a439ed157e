namespace Client;

/// <summary>Names of the events for the server's clock and its messages.</summary>
public static partial class EventType
{
    public const string SyncServerTime = "sync_server_time";
    public const string ServerMessage = "server_message";
}
