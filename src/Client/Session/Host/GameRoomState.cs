namespace Client;

/// <summary>What is told about a player or a game in a lobby.</summary>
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
