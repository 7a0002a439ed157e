namespace GameServer;

/// <summary>Which servers the game talks to.</summary>
public enum ServerType
{
    Dev = 1,
    Debug = 2,
    Release = 3,

    /// <summary>The one that whoever started the game has named.</summary>
    Define = 4,
}
