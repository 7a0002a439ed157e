using DefProto;

namespace Client;

/// <summary>Shows the members of a team, and who is speaking, during the punishment after a contest.</summary>
public sealed class PunishVoiceBannerController : Component
{
    private const string MicOn = "UI/Common/Textures/img_mic_on";
    private const string MicOff = "UI/Common/Textures/img_mic_off";

    public RowList list;
    public Button micOn;
    public Image micImage;
    public Text teamName;

    private readonly Dictionary<long, PunishVoiceBannerItemController> playerItems = [];
    private bool isOpen;

    private static VoiceRoomManager Rooms => VoiceRoomManager.Instance;

    /// <param name="players">The team's members by uid. The value is null for members who are in another scene.</param>
    public void Init(Dictionary<long, PlayerData?> players, int teamId)
    {
        Close();
        isOpen = Object.IsActive = true;
        var data = DataManager.Instance;
        teamName.Value = data.GetTeamData(teamId)?.Name ?? "";
        micOn.Object.IsActive = players.ContainsKey(data.uid);
        var mates = players.Keys.OrderByDescending(uid => uid == data.uid)
            .Select(uid => data.GetTeamMateInfo(uid, teamId))
            .OfType<TeamMate>()
            .ToList();
        list.Show(mates, (row, mate) =>
        {
            var item = playerItems[mate.PlayerId] = row.Get<PunishVoiceBannerItemController>()!;
            var player = players[mate.PlayerId];
            item.InitData(mate.PlayerId, player?.nick_name ?? mate.NickName, player?.avatar ?? mate.Avatar);
            item.SetOnline(player is not null);
        });
        ShowMic();
        Rooms.AddPlayersVolumeEvent(PlayerVolumeEvent);
        Rooms.AddUserAudioAvailableEvent(OnUserAudioAvailable);
        var events = EventDispatcher.Instance;
        events.AddListener<string>(EventType.JoinRtcRoom, OnJoinRoom);
        events.AddListener<int>(EventType.ExitRtcRoom, OnExitRoom);
        events.AddListener<RoleData>(EventType.AvatarChanged, ChangeAvatar);
        events.AddListener(EventType.ActivityBanSelfVoice, OnBanned);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
    }

    public void Close()
    {
        Object.IsActive = false;
        if (!isOpen) return;
        isOpen = false;
        playerItems.Clear();
        if (!VoiceRoomManager.CheckNull())
        {
            Rooms.RemovePlayersVolumeEvent(PlayerVolumeEvent);
            Rooms.RemoveUserAudioAvailableEvent(OnUserAudioAvailable);
        }
        EventDispatcher.RemoveListenersOf(this);
    }

    public void OnClickMicBtn()
    {
        Rooms.MainMicOn(!Rooms.IsMainMicOn);
        RtcManager.Instance.VerifyMicrophone(() =>
        {
            Rooms.MainMicOn(false);
            if (IsAlive) ShowMic();
        });
        ShowMic();
    }

    private void ShowMic() => Util.LoadAndSetImageSprite(micImage, Rooms.IsMainMicOn ? MicOn : MicOff);

    private void OnJoinRoom(string channel) => ShowMic();

    private void OnExitRoom(int reason) => ShowMic();

    /// <summary>Turns off the player's microphone after the contest host has muted them.</summary>
    private void OnBanned()
    {
        Rooms.MainMicOn(false);
        ShowMic();
    }

    private void PlayerVolumeEvent(Dictionary<long, uint> volumes)
    {
        foreach (var (uid, volume) in volumes) playerItems.GetValueOrDefault(uid)?.ShowVolume(volume);
    }

    private void OnUserAudioAvailable(long uid, bool available) => playerItems.GetValueOrDefault(uid)?.ShowMicState(available);

    private void ChangeAvatar(RoleData role) => playerItems.GetValueOrDefault(role.uid)?.InitData(role.uid, role.nick_name, role.avatar);

    private void OnPlayerJoinScene(List<Player> players)
    {
        foreach (var player in players) playerItems.GetValueOrDefault(player.playerData.uid)?.SetOnline(true);
    }

    private void OnPlayerExitScene(List<Player> players)
    {
        foreach (var player in players) playerItems.GetValueOrDefault(player.playerData.uid)?.SetOnline(false);
    }
}
