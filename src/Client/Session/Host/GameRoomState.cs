namespace Client;

/// <summary>What the lobby reports about a player or a game to the program around the game.</summary>
public enum GameRoomState
{
    PlayerIn,
    PlayerReady,
    PlayerTryReady,
    PlayerTryJoin,
    PlayerPlaying,
    GameState,
    GameSettle,
}
