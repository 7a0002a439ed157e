namespace Client;

/// <summary>The kinds of reports that a mini-game's lobby sends to the program around the game.</summary>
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
