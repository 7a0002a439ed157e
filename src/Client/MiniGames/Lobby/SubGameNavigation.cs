namespace Client;

/// <summary>Takes the player to the lobby of a mini-game, and back to the park.</summary>
public static class SubGameNavigation
{
    public static void GoToLobby(SubGameType game)
    {
        var host = HostAppInfo.Instance;
        host.CurrentStartupType = StartupType.GameRoom;
        host.GameId = (long)game;
        // Games in portrait format can turn the screen only if this is set.
        host.IsInVoiceRoom = true;
        // Players who are talking in the park keep their microphone on in the lobby. If they come from another lobby, the old value stays.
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
        // In the park, the microphone is on only if it was on before the game, and hasn't been turned off since.
        host.WasMicOn &= !SubGameVoice.IsSilent;
        App.QuitToGameEntry(FormTeamDataManager.Clear);
    }
}
