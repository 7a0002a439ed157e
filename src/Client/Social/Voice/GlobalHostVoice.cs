using FamilyRoom = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>The voices that everyone in a scene hears: the contest host in the woods, and the performers on the stage.</summary>
public sealed partial class GlobalHostVoice : SingletonOnce<GlobalHostVoice>
{
    private const uint Speech = 30;
    private const double WaveTime = 0.4;
    private const double StartTime = 2;
    private const string HeadMicOn = "UI/Common/Textures/img_head_mic_on";
    private const string MicOff = "UI/Common/Textures/img_mic_off";

    public SceneObject hostHeadObj;
    public Button hostHeadButton;
    public Image hostHeadImg;
    public Text hostNameText;
    public Image hostHeadMic;
    public SceneObject hostWave;
    public SceneObject globalVoiceNoticeObj;
    public Text globalVoiceNotice;

    private bool hostPlayerAudioAvailable;
    private double beginGlobalVoiceTime;
    private double lastSpeakTime;
    private bool listensToSub;
    private bool listensToMain;

    /// <summary>Whether the contest host is speaking to everyone in the woods.</summary>
    [NotASetting]
    public bool enalbeGlobalVoice { get; private set; }

    private static DataManager Data => DataManager.Instance;

    private static VoiceRoomManager Rooms => VoiceRoomManager.Instance;

    private static bool IsHost => Data.activityRole == ActivityRole.Host;

    private static bool IsIdle => Data.activityState is ActivityState.None or ActivityState.Ready or ActivityState.Start;

    private static SceneType Here => SceneMan.Instance.GetCurrentSceneType();

    /// <summary>
    /// Turns the contest host's broadcast on or off. During the punishment after a contest, turns the host's microphone on or off instead.
    /// </summary>
    public void OnClickHostHead()
    {
        if (!IsHost) return;
        if (Data.activityState == ActivityState.Show)
        {
            Rooms.MainMicOn(!Rooms.IsMainMicOn);
            ShowMicrophoneState(Rooms.IsMainMicOn);
        }
        else if (IsIdle)
        {
            enalbeGlobalVoice = !enalbeGlobalVoice;
            beginGlobalVoiceTime = enalbeGlobalVoice ? World.Time.RealNow : 0;
            if (enalbeGlobalVoice) ShowBroadcastNotice("正在开启世界广播...");
            else Rooms.SubMicOn(false);
            GameService.Instance.EnalbeVoiceGlobal(enalbeGlobalVoice);
        }
    }

    /// <summary>
    /// Shows the contest host's portrait and microphone to everyone in the contest during the punishment of the losing team.
    /// </summary>
    public void EnalbePunishVoice(bool isEnabled)
    {
        if (isEnabled == listensToMain) return;
        SetMainRoomListeners(isEnabled);
        hostHeadObj.IsActive = isEnabled;
        if (IsHost) HostShowHostHead(isEnabled && Rooms.IsMainMicOn);
        else if (isEnabled) PlayerShowHostHead(false);
    }

    protected override void OnStart()
    {
        AddListeners();
        if (Here != SceneType.None) OnEnterScene(Here);
    }

    protected override void OnDestroy()
    {
        if (!VoiceRoomManager.CheckNull())
        {
            SetMainRoomListeners(false);
            SetSubRoomListeners(false);
        }
        base.OnDestroy();
    }

    protected override void OnFrame()
    {
        var now = World.Time.RealNow;
        if (now - lastSpeakTime > WaveTime) hostWave.IsActive = false;
        if (beginGlobalVoiceTime != 0 && now - beginGlobalVoiceTime > StartTime && IsHost) globalVoiceNotice.Value = "世界广播中";
    }

    /// <summary>Starts or ends the contest host's broadcast, which everyone in the woods hears.</summary>
    private void OnBroadcastChanged(bool isOn)
    {
        if (Here != SceneType.MainScene) return;
        enalbeGlobalVoice = isOn;
        SetSubRoomListeners(isOn);
        if (isOn)
        {
            Rooms.JoinSubVoiceRoom(Data.familyChannelId, FamilyRoom.GlobalRoom, null);
            // Turn on the microphone only for the contest host who started the broadcast, and only if they haven't stopped it since.
            Rooms.SubMicOn(IsHost && beginGlobalVoiceTime != 0);
            if (IsHost) HostShowHostHead(Rooms.IsSubMicOn);
            else PlayerShowHostHead(false);
            // Contest hosts who have just started the broadcast see another message, so don't show this one to them.
            if (beginGlobalVoiceTime == 0) ShowBroadcastNotice("世界广播中");
            return;
        }
        beginGlobalVoiceTime = 0;
        Rooms.SubMicOn(false);
        // Leave the voice room even if the player hasn't finished joining it.
        Rooms.ExitSubVoiceRoom(null);
        globalVoiceNoticeObj.IsActive = hostHeadObj.IsActive = hostPlayerAudioAvailable = false;
        if (IsHost && IsIdle) HostShowHostHead(false);
    }

    private void HostShowHostHead(bool isMicrophoneOn)
    {
        if (Here == SceneType.StageScene) return;
        hostHeadObj.IsActive = true;
        hostHeadButton.IsInteractable = true;
        ShowHostPortrait(GameManager.Instance.selfPlayer?.playerData);
        ShowMicrophoneState(isMicrophoneOn);
    }

    private void PlayerShowHostHead(bool isMicrophoneOn)
    {
        if (Here == SceneType.StageScene) return;
        hostHeadObj.IsActive = true;
        var host = GameManager.Instance.GetPlayer(Data.hostUID)?.playerData;
        // Fade the portrait while the contest host is in another scene.
        hostHeadButton.IsInteractable = host is not null;
        ShowHostPortrait(host);
        ShowMicrophoneState(isMicrophoneOn);
    }

    private void ShowHostPortrait(PlayerData? host)
    {
        hostHeadMic.Object.IsActive = host is not null;
        hostNameText.Value = host?.nick_name ?? "";
        if (host is not null) Util.ShowHeadPic(hostHeadImg, host.avatar);
    }

    private void ShowMicrophoneState(bool isOn) => Util.LoadAndSetImageSprite(hostHeadMic, isOn ? HeadMicOn : MicOff);

    private void ShowBroadcastNotice(string text)
    {
        globalVoiceNoticeObj.IsActive = true;
        globalVoiceNotice.Value = text;
    }

    private void OnPlayerVolumeEvent(Dictionary<long, uint> volumes)
    {
        foreach (var (uid, volume) in volumes)
        {
            stagePlayers.GetValueOrDefault(uid)?.PlayerVolumeEvent(volume);
            if (uid != Data.hostUID || !hostHeadObj.IsActive || volume <= Speech || !hostPlayerAudioAvailable) continue;
            lastSpeakTime = World.Time.RealNow;
            hostWave.IsActive = true;
        }
    }

    private void OnPlayerAudioAvailable(long uid, bool isMicrophoneOn)
    {
        if (uid == Data.hostUID && hostHeadObj.IsActive)
        {
            hostPlayerAudioAvailable = isMicrophoneOn;
            ShowMicrophoneState(isMicrophoneOn);
            if (!isMicrophoneOn) hostWave.IsActive = false;
        }
        else if (Here == SceneType.StageScene)
        {
            stagePlayers.GetValueOrDefault(uid)?.PlayerAudioAvailable(isMicrophoneOn);
            if (uid == Data.uid && Data.IsPlayerOnStage(uid)) ShowStageMicrophoneState(isMicrophoneOn);
        }
    }

    private void SetSubRoomListeners(bool isListening)
    {
        if (isListening == listensToSub) return;
        listensToSub = isListening;
        if (isListening)
        {
            Rooms.AddPlayersSubVolumeEvent(OnPlayerVolumeEvent);
            Rooms.AddUserSubAudioAvailableEvent(OnPlayerAudioAvailable);
            return;
        }
        Rooms.RemovePlayersSubVolumeEvent(OnPlayerVolumeEvent);
        Rooms.RemoveUserSubAudioAvailableEvent(OnPlayerAudioAvailable);
    }

    private void SetMainRoomListeners(bool isListening)
    {
        if (isListening == listensToMain) return;
        listensToMain = isListening;
        if (isListening)
        {
            Rooms.AddPlayersVolumeEvent(OnPlayerVolumeEvent);
            Rooms.AddUserAudioAvailableEvent(OnPlayerAudioAvailable);
            return;
        }
        Rooms.RemovePlayersVolumeEvent(OnPlayerVolumeEvent);
        Rooms.RemoveUserAudioAvailableEvent(OnPlayerAudioAvailable);
    }
}
