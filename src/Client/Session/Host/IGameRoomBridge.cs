namespace Client;

/// <summary>Receives reports from a mini-game's lobby for the program around the game.</summary>
public interface IGameRoomBridge
{
    /// <param name="dataJson">Details of the new state, as a JSON object.</param>
    void OnPlayerStateChange(string account, GameRoomState state, string dataJson, bool isInGame);

    void OnGameStateChange(GameRoomState state, string dataJson);

    void OnGameLoadSuccess();

    void OnVeldLoading();

    void ShowAppView(bool isShow);

    void TeamMember(string membersJson);
}
