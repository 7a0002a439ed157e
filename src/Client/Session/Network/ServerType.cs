namespace GameServer;

/// <summary>The kinds of servers that the game can connect to.</summary>
public enum ServerType
{
    Dev = 1,
    Debug = 2,
    Release = 3,

    /// <summary>The server that was specified when the game was started.</summary>
    Define = 4,
}
