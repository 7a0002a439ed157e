namespace Platform;

/// <summary>What became of a connection. The numbers are those that the game's session trace knows.</summary>
public enum NetworkState
{
    Closed = 0,
    FailToConnect = 2,
    Connected = 3,
    Disconnected = 4,
    Timeout = 5,
    Error = 6,
    Kicked = 7,
}
