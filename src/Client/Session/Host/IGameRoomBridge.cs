namespace Client;

/// <summary>Receives reports from a mini-game's lobby, so that the program around the game can show them.</summary>
public interface IGameRoomBridge
{
    /// <param name="dataJson">Details of the new state, as a JSON object.</param>
    void OnPlayerStateChange(string account, GameRoomState state, string dataJson, bool isInGame);

    void OnGameStateChange(GameRoomState state, string dataJson);

    void OnGameLoadSuccess();

    void OnVeldLoading();

    void HideView(bool isShow);

    void TeamMember(string membersJson);
}
