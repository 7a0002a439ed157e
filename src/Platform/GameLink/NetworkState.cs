namespace Platform;

/// <summary>The state of a client's connection to the game server.</summary>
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
