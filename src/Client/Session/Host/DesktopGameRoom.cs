namespace Client;

/// <summary>
/// Replaces the chat room that surrounds mini-games on other platforms. It always lets players take a seat and get ready.
/// </summary>
public sealed class DesktopGameRoom(GameRoomManager manager) : IGameRoomBridge
{
    public void OnPlayerStateChange(string account, GameRoomState state, string dataJson, bool isInGame)
    {
        if (state == GameRoomState.PlayerTryReady) manager.JUReadyGameResult(true);
        else if (state == GameRoomState.PlayerTryJoin) manager.JUJoinGameResult(true, ReadSlotId(dataJson));
    }

    public void OnGameStateChange(GameRoomState state, string dataJson) { }

    public void OnGameLoadSuccess() { }

    public void OnVeldLoading() => manager.JUEnterRoom(true);

    public void ShowAppView(bool isShow) { }

    public void TeamMember(string membersJson) { }

    private static int ReadSlotId(string dataJson)
    {
        using var data = System.Text.Json.JsonDocument.Parse(dataJson);
        return data.RootElement.GetProperty("slotId").GetInt32();
    }
}
