/*
 * Moves the player between voice rooms as teams and contest phases change, and shows a banner with
 * the members of the team's room. OnActivitySelfTeamChanged handles joining, switching and leaving
 * a team, and RefreshStateVoice handles the change of phase. Both leave the old room before they
 * join the next, and show the banner once the join succeeds. The field lastMicStatus carries the
 * microphone's state from the start of the punishment to its end.
 */
using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>
/// Connects players to their team's voice room during a contest. During the losers' punishment, all teams share one room.
/// </summary>
public sealed partial class ActivityBaseUI
{
    public void ShowTeamVoiceBanner(int teamID)
    {
        // The old banner goes first, so two can't be open at once. A team ID of 0 or less
        // therefore just removes the banner.
        ClearTeamVoiceBanner();
        if (teamID > 0)
            UIManager.Instance.OpenLevelWindow(
                UIDef.UIVoiceBanner, window => teamVoiceBanner = window as VoiceBannerController,
                DataManager.Instance.GetTeamPlayerData(teamID));
    }

    public void ClearTeamVoiceBanner()
    {
        if (teamVoiceBanner is { IsAlive: true } banner)
        {
            banner.Close();
            banner.Release();
        }
        teamVoiceBanner = null;
    }

    private void OnExitScene(SceneType nextScene) => ClearTeamVoiceBanner();

    /// <summary>
    /// The banner was closed on leaving the previous scene, so it is built again from the current
    /// team.
    /// </summary>
    private void OnEnterScene(SceneType previousScene) => ShowTeamVoiceBanner(DataManager.Instance.selfTeamID);

    private void OnActivitySelfTeamChanged(int selfTeamID, int lastTeamID)
    {
        var guests = GuestVoiceManager.Instance;
        if (selfTeamID <= 0)
        {
            // Players without a team stay in their current voice room, unless it belongs to the contest.
            if (lastTeamID <= 0 && Rooms.MainRoomType is not (VoiceRoomType.TeamRoom or VoiceRoomType.PunishRoom)) return;
            // Reached when the player has just left a team, or is still in a contest room without
            // having one. The microphone is restored here too, because the player may leave while
            // muted for the punishment.
            ClearTeamVoiceBanner();
            guests.RequestExitRoom(null);
            RestoreMicrophone();
            return;
        }
        ClearTeamVoiceBanner();
        if (guests.IsInGuestRoom() || Rooms.IsInVoiceMainRoom) guests.RequestExitRoom(null);
        // The team's ID is passed to the callback because joining takes time, and the player may
        // have changed teams by then. Without team data no room is joined.
        if (DataManager.Instance.GetTeamData(selfTeamID) is { } team)
            guests.RequestJoinRoom(team.ChannelId, VoiceRoomType.TeamRoom, false, true, () => OnTeamVoiceRoomJoined(selfTeamID));
    }

    /// <summary>Shows who is in the team's voice room, if the player still belongs to that team.</summary>
    private void OnTeamVoiceRoomJoined(int teamID)
    {
        if (isOpen && this.IsAlive() && DataManager.Instance.selfTeamID == teamID) ShowTeamVoiceBanner(teamID);
    }

    /// <summary>Switches the microphone back on if it was switched off for the losers' punishment.</summary>
    private void RestoreMicrophone()
    {
        // True just if the microphone was on when it was muted, so a player who had it off stays
        // silent. Clearing it afterwards prevents a second restore.
        if (lastMicStatus) Rooms.MainMicOn(true);
        lastMicStatus = false;
    }

    private void RefreshStateVoice(ActivityState previousState)
    {
        var data = DataManager.Instance;
        if (data.activityRole == ActivityRole.None) return;
        var result = data.gameResultData;
        // Players of neither the winning nor the losing team, who only listen during the
        // punishment. Without a result both comparisons hold, so any player counts as neutral.
        var isNeutral = data.activityRole == ActivityRole.Player
            && data.selfTeamID != result?.WinnerId
            && data.selfTeamID != result?.DefeatId;
        switch (previousState, data.activityState)
        {
            // The contest was called off before it started, so the team's room is left and no
            // other is joined.
            case (ActivityState.Ready, ActivityState.None) when data.selfTeamID > 0:
                ClearTeamVoiceBanner();
                Rooms.ExitMainVoiceRoom(null);
                break;
            // The previous phase doesn't matter, which also covers a player who arrives in the
            // middle of the punishment.
            case (_, ActivityState.Show):
                ClearTeamVoiceBanner();
                GuestVoiceManager.Instance.HideChannelMembers();
                Rooms.ExitMainVoiceRoom(null);
                if (isNeutral)
                {
                    // The state must be read before the next line switches the microphone off, or
                    // there would be nothing to restore.
                    lastMicStatus = Rooms.IsMainMicOn;
                    Rooms.MainMicOn(false);
                }
                if (result is not null) Rooms.JoinMainVoiceRoom(result.ChannelId, VoiceRoomType.PunishRoom, null);
                GlobalHostVoice.Instance?.EnalbePunishVoice(true);
                break;
            case (ActivityState.Show, ActivityState.Ready):
                Rooms.ExitMainVoiceRoom(null);
                GlobalHostVoice.Instance?.EnalbePunishVoice(false);
                // A host has no team room to return to and goes back to the guest channel. The
                // microphone needs no restoring here, since muting applies to players.
                if (data.activityRole != ActivityRole.Player)
                {
                    GuestVoiceManager.Instance.RejoinChannel();
                    return;
                }
                RestoreMicrophone();
                // Remembers the team at the time of the request, so that the callback can tell
                // whether it is still the player's team.
                var teamID = data.selfTeamID;
                if (data.GetSelfTeamData() is { } team)
                    Rooms.JoinMainVoiceRoom(team.ChannelId, VoiceRoomType.TeamRoom, () => OnTeamVoiceRoomJoined(teamID));
                break;
        }
    }
}
