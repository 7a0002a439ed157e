/*
 * Lists the team members in rows and keeps the rows current while the banner is open. Init builds
 * the rows, stores them by uid and subscribes to voice room and scene events; the handlers then
 * find the row for a uid and pass the change on to it. Close drops the rows and the subscriptions,
 * and Init calls it first, so Init can run again for another team.
 */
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

    /// <summary>
    /// Rows by uid. Events can name players who have no row here, so the handlers look rows up with
    /// GetValueOrDefault and skip a missing one.
    /// </summary>
    private readonly Dictionary<long, PunishVoiceBannerItemController> playerItems = [];
    /// <summary>
    /// True from Init until Close, so that a repeated Close doesn't unsubscribe again.
    /// </summary>
    private bool isOpen;

    private static VoiceRoomManager Rooms => VoiceRoomManager.Instance;

    /// <param name="players">The team's members by uid. The value is null for members who are in another scene.</param>
    public void Init(Dictionary<long, PlayerData?> players, int teamId)
    {
        // Without this, a second Init would subscribe the handlers twice and keep rows of the
        // previous team.
        Close();
        isOpen = Object.IsActive = true;
        var data = DataManager.Instance;
        teamName.Value = data.GetTeamData(teamId)?.Name ?? "";
        micOn.Object.IsActive = players.ContainsKey(data.uid);
        // True sorts before false and the sort is stable, so the player comes first and the others
        // keep their order: with own uid 3, the uids 7, 3, 5 become 3, 7, 5. OfType drops uids
        // without team data.
        var mates = players.Keys.OrderByDescending(uid => uid == data.uid)
            .Select(uid => data.GetTeamMateInfo(uid, teamId))
            .OfType<TeamMate>()
            .ToList();
        list.Show(mates, (row, mate) =>
        {
            var item = playerItems[mate.PlayerId] = row.Get<PunishVoiceBannerItemController>()!;
            // Null means that the member is in another scene, so the name and portrait come from
            // the team data instead.
            var player = players[mate.PlayerId];
            item.ShowPlayer(mate.PlayerId, player?.nick_name ?? mate.NickName, player?.avatar ?? mate.Avatar);
            item.SetPresent(player is not null);
        });
        ShowMicrophoneState();
        Rooms.AddPlayersVolumeEvent(OnVolumesChanged);
        Rooms.AddUserAudioAvailableEvent(OnMicrophoneChanged);
        var events = EventDispatcher.Instance;
        events.AddListener<string>(EventType.JoinRtcRoom, OnMainRoomJoined);
        events.AddListener<int>(EventType.ExitRtcRoom, OnMainRoomLeft);
        events.AddListener<RoleData>(EventType.AvatarChanged, OnAvatarChanged);
        events.AddListener(EventType.ActivityBanSelfVoice, OnMutedByHost);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayersEnteredScene);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayersLeftScene);
    }

    public void Close()
    {
        // This comes before the check, so that a banner that was never opened is hidden too.
        Object.IsActive = false;
        if (!isOpen) return;
        isOpen = false;
        playerItems.Clear();
        if (!VoiceRoomManager.CheckNull())
        {
            Rooms.RemovePlayersVolumeEvent(OnVolumesChanged);
            Rooms.RemoveUserAudioAvailableEvent(OnMicrophoneChanged);
        }
        EventDispatcher.RemoveListenersOf(this);
    }

    public void OnClickMicBtn()
    {
        Rooms.MainMicOn(!Rooms.IsMainMicOn);
        // The callback can run after the banner is gone, so it turns the microphone off in any
        // case but redraws the icon only if the component is alive.
        RtcManager.Instance.VerifyMicrophone(() =>
        {
            Rooms.MainMicOn(false);
            if (IsAlive) ShowMicrophoneState();
        });
        ShowMicrophoneState();
    }

    private void ShowMicrophoneState() => Util.LoadAndSetImageSprite(micImage, Rooms.IsMainMicOn ? MicOn : MicOff);

    private void OnMainRoomJoined(string channel) => ShowMicrophoneState();

    private void OnMainRoomLeft(int reason) => ShowMicrophoneState();

    /// <summary>Turns off the player's microphone after the contest host has muted them.</summary>
    private void OnMutedByHost()
    {
        Rooms.MainMicOn(false);
        ShowMicrophoneState();
    }

    private void OnVolumesChanged(Dictionary<long, uint> volumes)
    {
        foreach (var (uid, volume) in volumes) playerItems.GetValueOrDefault(uid)?.ShowWaveIfSpeaking(volume);
    }

    private void OnMicrophoneChanged(long uid, bool isOn) => playerItems.GetValueOrDefault(uid)?.ShowMicState(isOn);

    private void OnAvatarChanged(RoleData role) =>
        playerItems.GetValueOrDefault(role.uid)?.ShowPlayer(role.uid, role.nick_name, role.avatar);

    private void OnPlayersEnteredScene(List<Player> players)
    {
        foreach (var player in players) playerItems.GetValueOrDefault(player.playerData.uid)?.SetPresent(true);
    }

    private void OnPlayersLeftScene(List<Player> players)
    {
        foreach (var player in players) playerItems.GetValueOrDefault(player.playerData.uid)?.SetPresent(false);
    }
}
