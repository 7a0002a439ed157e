namespace Client;

/// <summary>Lets the players of a mini-game talk to each other, beginning in the lobby.</summary>
public sealed class SubGameVoice : SingletonPersistent<SubGameVoice>
{
    /// <summary>The uids of players who have heard the player since the microphone was turned on.</summary>
    private readonly HashSet<long> company = [];
    private long lobbyId;

    /// <summary>The connection to the voice room. It stays open when the player moves between a game and its lobby.</summary>
    private VoiceRoomConnection? side;

    private static VoiceRoomConnection? Current => RtcManager.CheckNull() ? null : RtcManager.Instance.Main;

    public static bool IsMicOn => !CheckNull() && Instance.IsConnected() && Instance.side!.IsVoicing;

    /// <summary>Whether the player is in a voice room with their microphone off.</summary>
    public static bool IsSilent => !CheckNull() && Instance.side is { IsVoicing: false };

    /// <summary>Returns whether a player's microphone is on. This also works for the local player.</summary>
    public static bool IsPlayerMicrophoneOn(long playerUid) =>
        playerUid == DataManager.Instance.uid
            ? IsMicOn : !CheckNull() && Instance.IsConnected() && Instance.side!.HasMicrophoneOn(playerUid);

    /// <summary>Joins the voice room of a lobby. The microphone stays on if someone there has heard the player before.</summary>
    public void JoinLobbyVoiceRoom(long lobbyId, List<long> otherPlayerUids)
    {
        var isTalking = (company.Count == 0 && HostAppInfo.Instance.WasMicOn)
            || (side is { IsVoicing: true } && company.Overlaps(otherPlayerUids));
        if (!isTalking) company.Clear();
        company.UnionWith(otherPlayerUids);
        if (this.lobbyId == lobbyId && IsConnected())
        {
            // Turn the microphone off when only new players are listening, because the player didn't turn it on for them.
            if (!isTalking && IsMicOn) ToggleMicrophone();
            return;
        }
        this.lobbyId = lobbyId;
        var voice = RtcManager.Instance;
        voice.rtcUserSign = GameService.Instance.VoiceSignature;
        voice.Init();
        side = voice.Main!;
        side.UserAudioAvailable = (_, _) => EventDispatcher.Instance.DispatchEvent(EventType.FormTeamDataUpdate);
        side.RequestJoin($"house {lobbyId}", _ => { });
        voice.SetMicrophoneAllowed(side, true);
        if (isTalking) voice.SpeakIn(side);
    }

    public void ToggleMicrophone()
    {
        if (side is null || !IsConnected()) return;
        if (side.IsVoicing) RtcManager.Instance.StopSpeakingIn(side);
        else RtcManager.Instance.SpeakIn(side);
    }

    protected override void OnStep()
    {
        if (IsConnected()) RtcManager.Instance.StepUpdate();
        // Leave the voice room only in the park. Between a game and its lobby, the connection is interrupted only for a moment.
        else if (HostAppInfo.Instance.CurrentStartupType != StartupType.GameRoom) Clear();
    }

    private bool IsConnected() => side is not null && Current == side;
}
