namespace Client;

public enum StartupType
{
    Normal = 0,

    /// <summary>The game starts in the lobby of a single mini-game, without the park.</summary>
    GameRoom = 1,
}
