/*
 * Keeps one row for each player in the dog's home and joins its voice room. OnStart subscribes to
 * scene, voice and dog events and then tries to join at once; OnPetDogInfoUpdate tries again
 * whenever the dog's data changes. Rows live in playerItems by uid, and loudness and microphone
 * events find their row there. The local player's microphone is shown on micImage instead.
 * micBefore carries the microphone setting from the first join to OnDestroy, which restores it.
 */
using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>
/// Shows who is in the dog's home, where partners can talk to each other. Players who are alone can invite their partner.
/// </summary>
public sealed partial class UIVoiceBannerController : Component
{
    private const string MicOn = "UI/Common/Textures/img_mic_on";
    private const string MicOff = "UI/Common/Textures/img_mic_off";

    public SceneObject list;
    public SceneObject itemTemplate;
    public Image micImage;

    private readonly Dictionary<long, UIVoiceBannerItemController> playerItems = [];

    /// <summary>Whether to turn on the microphone when the player leaves the dog's home. Null until they join its voice room.</summary>
    private bool? micBefore;

    private static VoiceRoomManager Rooms => VoiceRoomManager.Instance;

    /// <summary>
    /// Joins the voice room of the dog's home. In the player's own park, also turns on the microphone, because only their partner hears it.
    /// </summary>
    public void OnPetDogInfoUpdate()
    {
        // Does nothing until a channel id is known. While the user is in a main room, a repeated
        // update doesn't leave and join again.
        if (PetDataManager.Instance.ChannelId is not { Length: > 0 } channelId || Rooms.IsInVoiceMainRoom) return;
        // Must be read before the next line, which can turn the microphone on. A later update
        // keeps the first value.
        micBefore ??= Rooms.IsMainMicOn;
        Rooms.TurnOnMainMicInOwnPark();
        GuestVoiceManager.Instance.RequestExitRoom(VoiceRoomType.None, false, false);
        GuestVoiceManager.Instance.RequestJoinRoom(channelId, VoiceRoomType.PetHomeRoom, false, true);
    }

    /// <summary>
    /// Works only in a main room. Once micBefore is false it stays false: a click that turns the
    /// microphone off makes true into false, and a second click that turns it on again gives false
    /// &amp; true, still false.
    /// </summary>
    public void OnClickMicBtn()
    {
        if (!Rooms.IsInVoiceMainRoom) return;
        if (Rooms.IsMainMicOn) Util.ShowFlyText("闭麦后不能触发训练指令", 2);
        Rooms.MainMicOn(!Rooms.IsMainMicOn);
        // If the player turns off the microphone in the dog's home, keep it off when they return to the park.
        micBefore &= Rooms.IsMainMicOn;
        // The callback may run seconds later, when the banner is gone. The microphone is turned
        // off even then, and only the image is skipped. If the microphone is closed at the time of
        // this call, the check ends without a warning.
        RtcManager.Instance.VerifyMicrophone(() =>
        {
            Rooms.MainMicOn(false);
            if (IsAlive) ShowMicrophoneState(false);
        });
        ShowMicrophoneState(Rooms.IsMainMicOn);
    }

    protected override void OnStart()
    {
        itemTemplate.IsActive = false;
        SetInviteVisible(true);
        InitPlayerList();
        Rooms.AddPlayersVolumeEvent(PlayerVolumeEvent);
        Rooms.AddUserAudioAvailableEvent(OnUserAudioAvailable);
        var events = EventDispatcher.Instance;
        events.AddListener<string>(EventType.JoinRtcRoom, OnMainRoomJoined);
        events.AddListener<int>(EventType.ExitRtcRoom, OnMainRoomLeft);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
        // The local player may not exist yet in OnStart, so the list is filled again once they
        // have a position.
        events.AddListener(EventType.SelfPlayerFirstSetPosition, InitPlayerList);
        events.AddListener(EventType.PetDogInfoUpdate, OnPetDogInfoUpdate);
        events.AddListener<RoleData>(EventType.AvatarChanged, ChangeAvatar);
        ShowMicrophoneState(Rooms.IsMainMicOn);
        OnPetDogInfoUpdate();
    }

    protected override void OnDestroy()
    {
        if (!VoiceRoomManager.CheckNull())
        {
            Rooms.RemovePlayersVolumeEvent(PlayerVolumeEvent);
            Rooms.RemoveUserAudioAvailableEvent(OnUserAudioAvailable);
            // Null leaves the microphone as it is.
            if (micBefore is { } before) Rooms.MainMicOn(before);
        }
    }

    protected override void OnFrame() => UpdateInviteCountdown();

    private void InitPlayerList()
    {
        // Without a local player nobody is added, not even the partner. Running this twice is
        // harmless to the list, because AddPlayer skips uids that have a row.
        if (GameManager.Instance.selfPlayer is not { } self) return;
        AddPlayer(self);
        if (GameManager.Instance.GetPlayer(DataManager.Instance.CPId) is { } partner) AddPlayer(partner);
    }

    private void AddPlayer(Player player)
    {
        var data = player.playerData;
        // Comes before the duplicate check, so the invitation is hidden whenever the partner is
        // reported, even if their row exists.
        if (data.uid == DataManager.Instance.CPId) SetInviteVisible(false);
        if (playerItems.ContainsKey(data.uid)) return;
        var row = itemTemplate.CopyTo(list);
        row.IsActive = true;
        var item = row.Get<UIVoiceBannerItemController>()!;
        item.ShowPlayer(data.uid, data.nick_name, data.avatar);
        playerItems.Add(data.uid, item);
    }

    private void OnPlayerJoinScene(List<Player> players)
    {
        // Everyone who arrives gets a row, not just the partner.
        foreach (var player in players) AddPlayer(player);
    }

    private void OnPlayerExitScene(List<Player> players)
    {
        foreach (var player in players)
        {
            if (playerItems.Remove(player.playerData.uid, out var item)) item.Object.Destroy();
            // Doesn't depend on a row: the invitation returns, with its countdown reset, whenever
            // the partner leaves.
            if (player.playerData.uid == DataManager.Instance.CPId) SetInviteVisible(true);
        }
    }

    private void ChangeAvatar(RoleData role) => playerItems.GetValueOrDefault(role.uid)?.ShowPlayer(role.uid, role.nick_name, role.avatar);

    private void PlayerVolumeEvent(Dictionary<long, uint> volumes)
    {
        // Uids without a row are skipped.
        foreach (var (uid, volume) in volumes) playerItems.GetValueOrDefault(uid)?.ShowWaveIfSpeaking(volume);
    }

    private void OnUserAudioAvailable(long uid, bool isMicrophoneOn)
    {
        if (uid == DataManager.Instance.uid) ShowMicrophoneState(isMicrophoneOn);
        else playerItems.GetValueOrDefault(uid)?.ShowMicState(isMicrophoneOn);
    }

    private void OnMainRoomJoined(string channel) => ShowMicrophoneState(Rooms.IsMainMicOn);

    private void OnMainRoomLeft(int reason) => ShowMicrophoneState(Rooms.IsMainMicOn);

    private void ShowMicrophoneState(bool isOn) => Util.LoadAndSetImageSprite(micImage, isOn ? MicOn : MicOff);
}
