namespace Client;

/// <summary>Takes the player to the lobby of a mini-game, and back to the park.</summary>
public static class SubGameNavigation
{
    public static void GoToLobby(SubGameType game)
    {
        var host = HostAppInfo.Instance;
        host.CurrentStartupType = StartupType.GameRoom;
        host.GameId = (long)game;
        // Portrait mini-games can rotate the screen only while this is true.
        host.IsInVoiceRoom = true;
        // Remember whether the microphone was on in the park, so that it can stay on in the lobby.
        if (!VoiceRoomManager.CheckNull()) host.WasMicOn = VoiceRoomManager.Instance.IsMainMicOn;
        // Give up the seat in the old lobby. Otherwise, the player would be taken into the game that starts there.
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
        // Turn the microphone on in the park only if it was on before the game, and hasn't been turned off since.
        host.WasMicOn &= !SubGameVoice.IsSilent;
        App.QuitToGameEntry(FormTeamDataManager.Clear);
    }
}
