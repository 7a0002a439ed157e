namespace Client;

/// <summary>Hears what goes on in a mini-game's lobby, to show it around the game.</summary>
public interface IGameRoomBridge
{
    /// <param name="dataJson">What there is to say about it, as a JSON object.</param>
    void OnPlayerStateChange(string account, GameRoomState state, string dataJson, bool isInGame);

    void OnGameStateChange(GameRoomState state, string dataJson);

    void OnGameLoadSuccess();

    void OnVeldLoading();

    void HideView(bool isShow);

    void TeamMember(string membersJson);
}
