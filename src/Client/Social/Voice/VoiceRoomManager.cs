namespace Client;

/// <summary>
/// Manages the two voice rooms that a player can be in: the main room for talking to others, and the sub room for broadcasts and the stage.
/// </summary>
public sealed partial class VoiceRoomManager : SingletonPersistent<VoiceRoomManager>, IStartsWithWorld
{
    private const double ReportTime = 0.3;
    private const uint Speech = 30;
    private const float MicHintTime = 4;

    private readonly VoiceRoom main = new(isMain: true);
    private readonly VoiceRoom sub = new(isMain: false);
    private bool hasInit;
    private bool isPause;
    private int roomJoinCount;

    /// <summary>Whether to turn the main room's microphone on again when the player stops speaking in the sub room.</summary>
    private bool resumesMainMic;

    public VoiceRoomType MainRoomType => main.Type;

    public string? CurrentVoiceMainRoomId => IsInVoiceMainRoom ? main.ChannelId : null;

    public string? CurrentVoiceSubRoomId => IsInVoiceSubRoom ? sub.Connection!.RoomId : null;

    public bool IsInVoiceMainRoom => main.Connection is { IsIn: true };

    public bool IsInVoiceSubRoom => sub.Connection is { IsIn: true };

    public bool IsMainMicOn => main.MicOn;

    public bool IsSubMicOn => sub.MicOn;

    public bool IsMuteMainAudio => main.IsMuted;

    public bool IsMuteSubAudio => sub.IsMuted;

    /// <summary>Returns whether another player in the main room has their microphone on.</summary>
    public bool HasMicrophoneOn(long uid) => main.Connection?.HasMicrophoneOn(uid) == true;

    /// <summary>Returns whether another player's microphone is on in the room for broadcasts and the stage.</summary>
    public bool HasSubMicrophoneOn(long uid) => sub.Connection?.HasMicrophoneOn(uid) == true;

    public void Init()
    {
        RtcManager.Instance.Init();
        // Start with the microphone off, unless it was on in the mini-game that the player has just left.
        main.Begin(isMicrophoneOn: HostAppInfo.Instance is { WasMicOn: true, CurrentStartupType: StartupType.Normal });
        if (main.MicOn) HostAppInfo.Instance.WasMicOn = false;
        sub.Begin(isMicrophoneOn: false);
        main.Connection!.UserEntered = _ => ShowMicHint();
        GuestVoiceManager.Instance.Init();
        hasInit = true;
    }

    /// <param name="onJoined">Runs after the player has joined the room. Never runs if joining fails, or if the player is still in
    /// another room.</param>
    public void JoinMainVoiceRoom(string channelId, VoiceRoomType type, Action? onJoined)
    {
        roomJoinCount++;
        Track(TrackPointManager.EVENT_JOIN_VOICE_ROOM, channelId);
        JoinRoom(main, channelId, type, onJoined);
    }

    public void JoinSubVoiceRoom(string channelId, VoiceRoomType type, Action? onJoined) => JoinRoom(sub, channelId, type, onJoined);

    /// <param name="onLeft">Receives a reason code when the player has left the room.</param>
    public void ExitMainVoiceRoom(Action<int>? onLeft)
    {
        var left = main.ChannelId;
        Exit(main, onLeft);
        Track(TrackPointManager.EVENT_LEAVE_VOICE_ROOM, left);
    }

    public void ExitSubVoiceRoom(Action<int>? onLeft) => Exit(sub, onLeft);

    /// <summary>Turns the microphone for the main room on or off. Turning it on turns off the sub room's microphone.</summary>
    public void MainMicOn(bool isOn)
    {
        resumesMainMic = false;
        SwitchMicrophone(main, sub, isOn);
    }

    /// <summary>
    /// Turns on the microphone automatically, but only in the player's own park. Elsewhere, the owner could listen to guests without their
    /// consent.
    /// </summary>
    public void TurnOnMainMicInOwnPark()
    {
        if (!ParkConnection.IsRemotePark) MainMicOn(true);
    }

    /// <summary>Turns the microphone for the sub room on or off. Turning it off restores the main room's microphone.</summary>
    public void SubMicOn(bool isOn)
    {
        if (isOn == sub.MicOn) return;
        var talked = isOn ? main.MicOn : resumesMainMic;
        SwitchMicrophone(sub, main, isOn);
        resumesMainMic = isOn && talked;
        if (!isOn && talked) SwitchMicrophone(main, sub, true);
    }

    public void MuteMainAudio(bool mute) => main.SetSoundMuted(mute);

    public void MuteSubAudio(bool mute) => sub.SetSoundMuted(mute);

    public void AddPlayersVolumeEvent(Action<Dictionary<long, uint>> listener) => main.PlayersVolume += listener;

    public void RemovePlayersVolumeEvent(Action<Dictionary<long, uint>> listener) => main.PlayersVolume -= listener;

    public void AddUserAudioAvailableEvent(Action<long, bool> listener) => main.UserAudioAvailable += listener;

    public void RemoveUserAudioAvailableEvent(Action<long, bool> listener) => main.UserAudioAvailable -= listener;

    public void AddPlayersSubVolumeEvent(Action<Dictionary<long, uint>> listener) => sub.PlayersVolume += listener;

    public void RemovePlayersSubVolumeEvent(Action<Dictionary<long, uint>> listener) => sub.PlayersVolume -= listener;

    public void AddUserSubAudioAvailableEvent(Action<long, bool> listener) => sub.UserAudioAvailable += listener;

    public void RemoveUserSubAudioAvailableEvent(Action<long, bool> listener) => sub.UserAudioAvailable -= listener;

    /// <summary>Returns the uids of everyone in the main room, or an empty list if the client doesn't know them.</summary>
    public List<long> GetMainVoiceRoomPlayerUIDList()
    {
        var data = DataManager.Instance;
        return MainRoomType switch
        {
            VoiceRoomType.GuestRoom => Guests(),
            VoiceRoomType.None when GuestVoiceManager.Instance.IsInGuestRoom() => Guests(),
            VoiceRoomType.TeamRoom when data.selfTeamID >= 1 =>
                [.. data.GetTeamData(data.selfTeamID)?.Players.Select(mate => mate.PlayerId) ?? []],
            VoiceRoomType.ParkourTeamRoom =>
                SceneMan.Instance.GetCurrentSceneController<SceneParkourController>()?.GetSelfTeamVoiceMember() ?? [],
            VoiceRoomType.ParkourComRoom =>
                SceneMan.Instance.GetCurrentSceneController<SceneParkourController>()?.GetCommonVoiceMember() ?? [],
            VoiceRoomType.PunishRoom => [.. data.teamData.Keys.SelectMany(team => data.GetTeamPlayerId(team) ?? [])],
            _ => [],
        };

        static List<long> Guests() => [.. GuestVoiceManager.Instance.currentMainChannel?.player_uids ?? []];
    }

    public override void OnClear()
    {
        if (!GuestVoiceManager.CheckNull()) GuestVoiceManager.Instance.Clear();
    }

    protected override void OnStep()
    {
        if (!hasInit) return;
        RtcManager.Instance.StepUpdate();
        AsrManager.Instance.Update();
    }

    protected override void OnAppPause(bool paused)
    {
        if (paused == isPause || !hasInit) return;
        isPause = paused;
        foreach (var room in new[] { main, sub })
        {
            if (paused) room.PauseSound();
            else room.ResumeSound();
        }
    }

    protected override void OnDestroy()
    {
        RtcManager.Clear();
        AsrManager.Clear();
        base.OnDestroy();
    }

    /// <summary>Tells the player once how to turn on the microphone, which is off at first.</summary>
    private void ShowMicHint()
    {
        if (!HostAppInfo.Instance.HasSeenMicHint) FrameRoutineMgr.StartRoutine(ShowMicHintWhenFree());
    }

    /// <summary>Shows the hint when all windows have been closed for half a second.</summary>
    private System.Collections.IEnumerator ShowMicHintWhenFree()
    {
        for (var freeTime = 0f; freeTime < 0.5f; freeTime = UIRoot.Front is not null ? 0 : freeTime + World.Time.Delta) yield return null;
        if (IsHintObsolete() || HostAppInfo.Instance.HasSeenMicHint) yield break;
        HostAppInfo.Instance.HasSeenMicHint = true;
        Util.ShowFlyText("点一下麦克风就能说话", MicHintTime)?.RemoveWhen(IsHintObsolete);

        bool IsHintObsolete() => main.MicOn || !IsInVoiceMainRoom;
    }

    private static void JoinRoom(VoiceRoom room, string channelId, VoiceRoomType type, Action? done)
    {
        if (room.Connection is not { } connection) return;
        connection.IsMuted = room.IsMuted;
        connection.RequestJoin(channelId, result =>
        {
            if (result < 1) return;
            (room.ChannelId, room.Type) = (channelId, type);
            room.TurnMicrophone(room.MicOn);
            connection.SetVolumeListener(ReportTime, room.OnVolumesReported);
            RtcManager.Instance.SetMicrophoneAllowed(connection, true);
            EventDispatcher.Instance.DispatchEvent(room.IsMain ? EventType.JoinRtcRoom : EventType.JoinRtcSubRoom, channelId);
            GameService.Instance.EnterRTC(channelId, type.ToString(), room.IsMain);
            done?.Invoke();
        });
    }

    private static void Exit(VoiceRoom room, Action<int>? done)
    {
        if (room.Connection is not { } connection) return;
        RtcManager.Instance.SetMicrophoneAllowed(connection, false);
        connection.SetVolumeListener(0, null);
        connection.RequestExit(reason =>
        {
            // Turn the microphone off again, because a late answer to a join request may have turned it on.
            RtcManager.Instance.SetMicrophoneAllowed(connection, false);
            EventDispatcher.Instance.DispatchEvent(room.IsMain ? EventType.ExitRtcRoom : EventType.ExitRtcSubRoom, reason);
            done?.Invoke(reason);
            room.Volumes.Clear();
            room.Type = VoiceRoomType.None;
            if (room.ChannelId is { } left) GameService.Instance.ExitRTC(left);
            room.ChannelId = null;
        });
    }

    private static void SwitchMicrophone(VoiceRoom room, VoiceRoom otherRoom, bool isOn)
    {
        if (room.MicOn == isOn) return;
        if (isOn) SwitchMicrophone(otherRoom, room, false);
        room.TurnMicrophone(isOn);
        room.MicOn = isOn;
    }

    private void Track(string name, string? channelId) => TrackPointManager.TrackPoint(
        name, ("room_id", channelId), ("room_index", roomJoinCount));

    /// <summary>The state of the main room or the sub room.</summary>
    private sealed class VoiceRoom(bool isMain)
    {
        private bool isPaused;
        private bool resumesMic;
        private bool resumesAudio;

        public event Action<Dictionary<long, uint>>? PlayersVolume;

        public event Action<long, bool>? UserAudioAvailable;

        public bool IsMain => isMain;

        public VoiceRoomConnection? Connection => isMain ? RtcManager.Instance.Main : RtcManager.Instance.Sub;

        public string? ChannelId { get; set; }

        public VoiceRoomType Type { get; set; }

        public bool MicOn { get; set; }

        public bool IsMuted { get; private set; }

        /// <summary>The latest volume of each speaker, by uid.</summary>
        public Dictionary<long, uint> Volumes { get; } = [];

        public void Begin(bool isMicrophoneOn)
        {
            (Type, MicOn, IsMuted) = (VoiceRoomType.None, isMicrophoneOn, false);
            Volumes.Clear();
            Connection!.UserAudioAvailable = (uid, available) => UserAudioAvailable?.Invoke(uid, available);
        }

        /// <summary>Turns the microphone on or off in this room, and tells the server. While the game is paused, it stays off.</summary>
        public void TurnMicrophone(bool isOn)
        {
            if (Connection is not { } connection) return;
            resumesMic = isOn && isPaused;
            isOn &= !isPaused;
            if (isOn) RtcManager.Instance.SpeakIn(connection);
            else RtcManager.Instance.StopSpeakingIn(connection);
            if (ChannelId is { } channel) GameService.Instance.MicOnRTC(isOn, channel);
        }

        public void SetSoundMuted(bool shouldMute)
        {
            if (IsMuted == shouldMute) return;
            IsMuted = shouldMute;
            if (Connection is { } connection) connection.IsMuted = shouldMute;
        }

        public void OnVolumesReported(Dictionary<long, uint> report)
        {
            if (report.Count == 0 || ChannelId is null) return;
            var data = DataManager.Instance;
            foreach (var (uid, volume) in report) Volumes[uid] = volume;
            if (report.GetValueOrDefault(data.uid) > Speech)
            {
                data.lastSpeakTime = (float)World.Current.Time.RealNow;
                if (Connection is { IsIn: true }) data.lastSpeakRoomID = ChannelId;
            }
            PlayersVolume?.Invoke(new Dictionary<long, uint>(Volumes));
        }

        public void PauseSound()
        {
            isPaused = true;
            if (Connection is { IsVoicing: true }) TurnMicrophone(true);
            resumesAudio = !IsMuted;
            SetSoundMuted(true);
        }

        public void ResumeSound()
        {
            isPaused = false;
            if (resumesMic) TurnMicrophone(true);
            if (resumesAudio) SetSoundMuted(false);
            resumesAudio = false;
        }
    }
}
