namespace Client;

/// <summary>What the game was opened for.</summary>
public enum StartupType
{
    Normal = 0,

    /// <summary>The lobby of one mini-game.</summary>
    GameRoom = 1,
}
