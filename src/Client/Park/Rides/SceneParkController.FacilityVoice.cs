namespace Client;

/// <summary>The voice room for players who share a ride.</summary>
public sealed partial class SceneParkController
{
    private UITopWindow? facilityVoiceBanner;
    private bool isInFacilityVoice;

    public void EnterFacilityVoice(string roomId, Dictionary<long, PlayerData> players, bool showBanner)
    {
        CloseVoiceBanner();
        isInFacilityVoice = true;
        GuestVoiceManager.Instance.ForbiddenGuestVoice(true, this);
        GuestVoiceManager.Instance.RequestJoinRoom(roomId, VoiceRoomManager.VoiceRoomType.ParkFacilityRoom, false, true, () =>
        {
            if (!showBanner || !isInFacilityVoice) return;
            // Some riders may have left while the player was joining the voice room.
            var presentPlayers = players.Where(rider => GameManager.Instance.GetPlayer(rider.Key) is not null).ToDictionary();
            UIManager.Instance.OpenLevelWindow(UIDef.UIVoiceBanner, window => facilityVoiceBanner = window, presentPlayers);
        });
    }

    /// <summary>Adds players to the banner that shows who is in the ride's voice room.</summary>
    public void AddPlayerVoiceBanner(List<Player> players)
    {
        if (players.Count > 0 && facilityVoiceBanner.IsAlive()) (facilityVoiceBanner as VoiceBannerController)?.AddPlayers(players);
    }

    public void ExitFacilityVoice()
    {
        isInFacilityVoice = false;
        CloseVoiceBanner();
        GuestVoiceManager.Instance.RequestExitRoom(null);
        GuestVoiceManager.Instance.ForbiddenGuestVoice(false, this);
    }

    private void CloseVoiceBanner()
    {
        if (facilityVoiceBanner.IsAlive())
        {
            facilityVoiceBanner.Close();
            facilityVoiceBanner.Release();
        }
        facilityVoiceBanner = null;
    }
}
