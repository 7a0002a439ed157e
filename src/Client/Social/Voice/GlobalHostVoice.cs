using FamilyRoom = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>
/// The voices that everybody hears: the host's, who can speak to the whole place and is seen while they do, and those of
/// the people on the stage.
/// </summary>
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

    /// <summary>The host speaks to the whole place.</summary>
    [NotASetting]
    public bool enalbeGlobalVoice { get; private set; }

    private static DataManager Data => DataManager.Instance;

    private static VoiceRoomManager Rooms => VoiceRoomManager.Instance;

    private static bool IsHost => Data.activityRole == ActivityRole.Host;

    private static bool IsIdle => Data.activityState is ActivityState.None or ActivityState.Ready or ActivityState.Start;

    private static SceneType Here => SceneMan.Instance.GetCurrentSceneType();

    /// <summary>The host switches their broadcast, or, while the losers are punished, their microphone.</summary>
    public void OnClickHostHead()
    {
        if (!IsHost) return;
        if (Data.activityState == ActivityState.Show)
        {
            Rooms.MainMicOn(!Rooms.IsMainMicOn);
            ShowMic(Rooms.IsMainMicOn);
        }
        else if (IsIdle)
        {
            enalbeGlobalVoice = !enalbeGlobalVoice;
            beginGlobalVoiceTime = enalbeGlobalVoice ? World.Time.RealNow : 0;
            if (enalbeGlobalVoice) ShowNotice("正在开启世界广播...");
            else Rooms.SubMicOn(false);
            GameService.Instance.EnalbeVoiceGlobal(enalbeGlobalVoice);
        }
    }

    /// <summary>Has everybody see and hear the host while the losers are punished.</summary>
    public void EnalbePunishVoice(bool en)
    {
        if (en == listensToMain) return;
        ListenToMain(en);
        hostHeadObj.IsActive = en;
        if (IsHost) HostShowHostHead(en && Rooms.IsMainMicOn);
        else if (en) PlayerShowHostHead(false);
    }

    protected override void OnStart()
    {
        Listen();
        if (Here != SceneType.None) OnEnterScene(Here);
    }

    protected override void OnDestroy()
    {
        if (!VoiceRoomManager.CheckNull())
        {
            ListenToMain(false);
            ListenToSub(false);
        }
        base.OnDestroy();
    }

    protected override void OnFrame()
    {
        var now = World.Time.RealNow;
        if (now - lastSpeakTime > WaveTime) hostWave.IsActive = false;
        if (beginGlobalVoiceTime != 0 && now - beginGlobalVoiceTime > StartTime && IsHost) globalVoiceNotice.Value = "世界广播中";
    }

    /// <summary>Goes by what the server says of the broadcast. It is heard in the woods only.</summary>
    private void OnGlobalVoice(bool isOn)
    {
        if (Here != SceneType.MainScene) return;
        enalbeGlobalVoice = isOn;
        ListenToSub(isOn);
        if (isOn)
        {
            Rooms.JoinSubVoiceRoom(Data.familyChannelId, FamilyRoom.GlobalRoom, null);
            // Nobody is heard who hasn't asked for it, or has thought better of it meanwhile.
            Rooms.SubMicOn(IsHost && beginGlobalVoiceTime != 0);
            if (IsHost) HostShowHostHead(Rooms.IsSubMicOn);
            else PlayerShowHostHead(false);
            // Who has just switched it on reads first that it begins.
            if (beginGlobalVoiceTime == 0) ShowNotice("世界广播中");
            return;
        }
        beginGlobalVoiceTime = 0;
        Rooms.SubMicOn(false);
        // The way in may have only begun.
        Rooms.ExitSubVoiceRoom(null);
        globalVoiceNoticeObj.IsActive = hostHeadObj.IsActive = hostPlayerAudioAvailable = false;
        if (IsHost && IsIdle) HostShowHostHead(false);
    }

    private void HostShowHostHead(bool hasMic)
    {
        if (Here == SceneType.StageScene) return;
        hostHeadObj.IsActive = true;
        hostHeadButton.IsInteractable = true;
        ShowHost(GameManager.Instance.selfPlayer?.playerData);
        ShowMic(hasMic);
    }

    private void PlayerShowHostHead(bool hasMic)
    {
        if (Here == SceneType.StageScene) return;
        hostHeadObj.IsActive = true;
        var host = GameManager.Instance.GetPlayer(Data.hostUID)?.playerData;
        // Drawn pale while the host is elsewhere.
        hostHeadButton.IsInteractable = host is not null;
        ShowHost(host);
        ShowMic(hasMic);
    }

    private void ShowHost(PlayerData? host)
    {
        hostHeadMic.Object.IsActive = host is not null;
        hostNameText.Value = host?.nick_name ?? "";
        if (host is not null) Util.ShowHeadPic(hostHeadImg, host.avatar);
    }

    private void ShowMic(bool isOn) => Util.LoadAndSetImageSprite(hostHeadMic, isOn ? HeadMicOn : MicOff);

    private void ShowNotice(string text)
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

    private void OnPlayerAudioAvailable(long uid, bool isAvailable)
    {
        if (uid == Data.hostUID && hostHeadObj.IsActive)
        {
            hostPlayerAudioAvailable = isAvailable;
            ShowMic(isAvailable);
            if (!isAvailable) hostWave.IsActive = false;
        }
        else if (Here == SceneType.StageScene)
        {
            stagePlayers.GetValueOrDefault(uid)?.PlayerAudioAvailable(isAvailable);
            if (uid == Data.uid && Data.IsPlayerOnStage(uid)) ShowStageSwitch(isAvailable);
        }
    }

    private void ListenToSub(bool listens)
    {
        if (listens == listensToSub) return;
        listensToSub = listens;
        if (listens)
        {
            Rooms.AddPlayersSubVolumeEvent(OnPlayerVolumeEvent);
            Rooms.AddUserSubAudioAvailableEvent(OnPlayerAudioAvailable);
            return;
        }
        Rooms.RemovePlayersSubVolumeEvent(OnPlayerVolumeEvent);
        Rooms.RemoveUserSubAudioAvailableEvent(OnPlayerAudioAvailable);
    }

    private void ListenToMain(bool listens)
    {
        if (listens == listensToMain) return;
        listensToMain = listens;
        if (listens)
        {
            Rooms.AddPlayersVolumeEvent(OnPlayerVolumeEvent);
            Rooms.AddUserAudioAvailableEvent(OnPlayerAudioAvailable);
            return;
        }
        Rooms.RemovePlayersVolumeEvent(OnPlayerVolumeEvent);
        Rooms.RemoveUserAudioAvailableEvent(OnPlayerAudioAvailable);
    }
}
