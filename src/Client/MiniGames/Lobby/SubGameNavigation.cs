namespace Client;

/// <summary>The player's way from the park into a mini-game's lobby, and back.</summary>
public static class SubGameNavigation
{
    public static void GoTo(SubGameType game)
    {
        var host = HostAppInfo.Instance;
        host.CurrentStartupType = StartupType.GameRoom;
        host.GameId = (long)game;
        // The games that stand upright may turn the screen.
        host.IsInVoiceRoom = true;
        // Who talks with a friend does not fall silent on the way, not even by way of a lobby where nobody else was.
        if (!VoiceRoomManager.CheckNull()) host.IsTalking = VoiceRoomManager.Instance.IsMainMicOn;
        // Who sits in another lobby would be led into the game that begins there.
        GameService.Instance.OnCSHouseGameChange((long)game);
        SubGameStateManager.Instance.OnSubGameChange();
        App.QuitToGameEntry(FormTeamDataManager.Clear);
    }

    public static void ReturnToPark()
    {
        GameService.Instance.OnCSHouseExit(true);
        var host = HostAppInfo.Instance;
        host.CurrentStartupType = StartupType.Normal;
        host.IsInVoiceRoom = false;
        // Who talked in the park before the game goes on there; what was only said to those in the lobby stays with them.
        host.IsTalking &= !SubGameVoice.IsSilent;
        App.QuitToGameEntry(FormTeamDataManager.Clear);
    }
}
