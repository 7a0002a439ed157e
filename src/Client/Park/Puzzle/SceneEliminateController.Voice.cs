/*
 * Brings the player into the puzzle's voice room and shows the banner of its members. Joining
 * needs both a channel and the player's own object, which may come in either order, so several
 * events call SelfJoinVoice and the first one that finds both goes through. Clear calls ExitVoice
 * to leave the room.
 */
using DefProto;

namespace Client;

/// <summary>The voice room in which the two players of a puzzle can talk.</summary>
public sealed partial class SceneEliminateController
{
    private VoiceBannerController? voiceBanner;
    private bool selfEnterVoice;

    private void EliminateLevelUpdatePush(SCEliminateLevelPush push) => SelfJoinVoice();

    private void OnPlayerJoinScene(List<Player> players)
    {
        if (voiceBanner.IsAlive()) voiceBanner.AddPlayers(players.FindAll(player => !player.isSelf));
    }

    private void SelfJoinVoice()
    {
        if (selfEnterVoice || Data.EliminateVoiceChanel.Length == 0 || GameManager.Instance.selfPlayer is not { } self) return;
        // Set before the request, so that later events don't ask for the room again while the join
        // is under way.
        selfEnterVoice = true;
        EnterVoice(Data.EliminateVoiceChanel, new Dictionary<long, PlayerData?> { [self.playerData.uid] = self.playerData });
    }

    private void EnterVoice(string channel, Dictionary<long, PlayerData?> players)
    {
        CloseVoiceBanner();
        GuestVoiceManager.Instance.RequestExitRoom(null);
        GuestVoiceManager.Instance.RequestJoinRoom(channel, VoiceRoomManager.VoiceRoomType.EliminateRoom, false, true, () =>
        {
            // The player may have left the scene before the join succeeds.
            if (IsCurrent) UIManager.Instance.OpenLevelWindow(UIDef.UIVoiceBanner, window =>
            {
                voiceBanner = window as VoiceBannerController;
                // Adds a mate who came before the banner existed, because OnPlayerJoinScene skips
                // them then.
                if (Mate is { } mate) voiceBanner?.AddPlayers([mate]);
            }, players);
        });
    }

    private void ExitVoice()
    {
        CloseVoiceBanner();
        if (!GuestVoiceManager.CheckNull()) GuestVoiceManager.Instance.RequestExitRoom(null);
    }

    private void CloseVoiceBanner()
    {
        if (voiceBanner.IsAlive())
        {
            voiceBanner.Close();
            voiceBanner.Release();
        }
        voiceBanner = null;
    }
}
