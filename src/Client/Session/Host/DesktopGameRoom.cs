namespace Client;

/// <summary>
/// Nobody stands around a desktop window: whoever wants to sit down or to be ready may, and the player counts as being
/// in the room.
/// </summary>
public sealed class DesktopGameRoom(GameRoomManager manager) : IGameRoomBridge
{
    public void OnPlayerStateChange(string account, GameRoomState state, string dataJson, bool isInGame)
    {
        if (state == GameRoomState.PlayerTryReady) manager.JUReadyGameResult(true);
        else if (state == GameRoomState.PlayerTryJoin) manager.JUJoinGameResult(true, SlotIn(dataJson));
    }

    public void OnGameStateChange(GameRoomState state, string dataJson) { }

    public void OnGameLoadSuccess() { }

    public void OnVeldLoading() => manager.JUEnterRoom(true);

    public void HideView(bool isShow) { }

    public void TeamMember(string membersJson) { }

    private static int SlotIn(string dataJson)
    {
        using var data = System.Text.Json.JsonDocument.Parse(dataJson);
        return data.RootElement.GetProperty("slotId").GetInt32();
    }
}
