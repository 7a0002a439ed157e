namespace Client;

public enum StartupType
{
    Normal = 0,

    /// <summary>The lobby of a single mini-game.</summary>
    GameRoom = 1,
}
