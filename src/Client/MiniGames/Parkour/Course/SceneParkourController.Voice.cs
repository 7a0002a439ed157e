/*
 * Moves the player between voice rooms and keeps the banner that belongs to the current room.
 * EnterVoice closes the old banner and asks to leave the old room before it asks to join the new
 * one. The new banner is stored only when its window has opened, so voiceBanner is null until then
 * and AddPlayerVoiceBanner does nothing.
 */
using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>
/// Lets teammates from the park talk during a parkour race. Players from the game's own lobby are already in a voice room.
/// </summary>
public sealed partial class SceneParkourController
{
    private VoiceBannerController? voiceBanner;

    public void EnterVoice(
        string roomId, VoiceRoomType type, Dictionary<long, PlayerData?> players, Action<VoiceBannerController?>? callback = null)
    {
        if (Data.IsFennikLogin()) return;
        CloseVoiceBanner();
        GuestVoiceManager.Instance.RequestExitRoom(null);
        GuestVoiceManager.Instance.RequestJoinRoom(roomId, type, false, true, () =>
        {
            // The player may have left the scene by the time the room is joined, and then no
            // banner must open.
            if (IsCurrent) UIManager.Instance.OpenLevelWindow(UIDef.UIVoiceBanner, window =>
            {
                voiceBanner = window as VoiceBannerController;
                callback?.Invoke(voiceBanner);
            }, players);
        });
    }

    public void ExitVoice()
    {
        if (Data.IsFennikLogin()) return;
        CloseVoiceBanner();
        if (!GuestVoiceManager.CheckNull()) GuestVoiceManager.Instance.RequestExitRoom(null);
    }

    public void AddPlayerVoiceBanner(List<Player> players)
    {
        if (!Data.IsFennikLogin() && players.Count > 0 && voiceBanner.IsAlive()) voiceBanner.AddPlayers(players);
    }

    /// <summary>
    /// The player's own uid is kept even if GetPlayer doesn't find it, but teammates count only
    /// while it does. Without a team the list is empty.
    /// </summary>
    public List<long> GetSelfTeamVoiceMember() =>
        [.. (MatchGroupController.Instance.SelfTeam?.PlayerIDs ?? [])
            .Where(uid => uid == DataManager.Instance.uid || GameManager.Instance.GetPlayer(uid) is not null)];

    public List<long> GetCommonVoiceMember() => chunkController.GetAllEnterFinishedPlayer();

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
