/*
 * Lists the people in the local player's voice room and offers buttons for the microphone and for
 * changing channel. The dictionary people says who should be shown, and playerItems holds the row
 * of each one who is. Event handlers change people first and then call UpdatePlayers, which brings
 * the rows, the width and the listeners of SelfVoiceRoomPlayerChange into line. OnOpened fills the
 * list and subscribes; OnClosed ends the session, whichever of Close, OnDestroy or another caller
 * gets there first.
 */
using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>Shows everyone in the player's voice room, and who is speaking.</summary>
public sealed class VoiceBannerController : UITopWindow
{
    private const string MicOn = "UI/Common/Textures/img_mic_on";
    private const string MicOff = "UI/Common/Textures/img_mic_off";

    /// <summary>Widths in units. The banner grows with each player up to the maximum, and then the portraits scroll.</summary>
    private const float Buttons = 140, ChangeButton = 92, HeadWidth = 108, MaxWidth = 780;

    public UIRect heads;
    public RowList list;
    public Image micImage;
    public Button chgBtn;

    private readonly Dictionary<long, PlayerData> people = [];
    private readonly Dictionary<long, VoiceBannerItemController> playerItems = [];
    /// <summary>
    /// True before OnOpened and after OnClosed. It makes OnClosed run its work once per opening,
    /// and makes both buttons ignore clicks while closed.
    /// </summary>
    private bool hasClose = true;

    private static VoiceRoomManager Rooms => VoiceRoomManager.Instance;

    /// <param name="arg">The players in the voice room, by uid. The local player is always shown.</param>
    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        hasClose = false;
        TryAddPlayer(GameManager.Instance.selfPlayer?.playerData);
        // An argument that is null or of another type counts as no players. Null entries and uids
        // already in people are skipped.
        foreach (var player in (arg as Dictionary<long, PlayerData?>)?.Values.ToArray() ?? []) TryAddPlayer(player);
        UpdatePlayers();
        Rooms.AddPlayersVolumeEvent(PlayerVolumeEvent);
        Rooms.AddUserAudioAvailableEvent(OnUserAudioAvailable);
        var events = EventDispatcher.Instance;
        events.AddListener<Dictionary<long, PlayerData?>, VoiceChannelInfo>(EventType.GuestPlayerVoiceChange, OnChannelMembersChanged);
        events.AddListener<int>(EventType.ActivityTeamInfoChanged, TeamPlayerChangeEvent);
        events.AddListener<string>(EventType.JoinRtcRoom, OnMainRoomJoined);
        events.AddListener<int>(EventType.ExitRtcRoom, OnMainRoomLeft);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
        events.AddListener<RoleData>(EventType.AvatarChanged, ChangeAvatar);
        UpdateButtons();
        // Sent last, when the list and the buttons are already up to date.
        events.DispatchEvent(EventType.SelfJoinVoiceRoom);
    }

    public override void Close() => OnClosed();

    public override void OnClosed()
    {
        if (hasClose) return;
        hasClose = true;
        base.OnClosed();
        // The managers may be gone before this window, for example when OnDestroy leads here, so
        // each is checked before its Instance is used.
        if (!VoiceRoomManager.CheckNull())
        {
            Rooms.RemovePlayersVolumeEvent(PlayerVolumeEvent);
            Rooms.RemoveUserAudioAvailableEvent(OnUserAudioAvailable);
        }
        if (EventDispatcher.CheckNull()) return;
        var events = EventDispatcher.Instance;
        events.DispatchEvent(EventType.SelfExitVoiceRoom);
    }

    public void AddPlayers(List<Player> players)
    {
        // Count visits every player, and each visit adds one. Any would stop at the first player
        // added and leave out the rest.
        if (players.Count(player => TryAddPlayer(player.playerData)) > 0) UpdatePlayers();
    }

    public void OnPlayerExitScene(List<Player> players)
    {
        // Only people changes inside the loop. The rows are dropped by UpdatePlayers afterwards,
        // so the test on playerItems still finds those who are leaving.
        foreach (var player in players)
        {
            // On a ride, say who has left, because the ride may end for both riders.
            if (Rooms.MainRoomType == VoiceRoomType.ParkFacilityRoom && playerItems.ContainsKey(player.playerData.uid))
                player.ShowLeftMessage();
            people.Remove(player.playerData.uid);
        }
        UpdatePlayers();
    }

    public void OnClickMicBtn()
    {
        if (hasClose) return;
        var data = DataManager.Instance;
        // Contest hosts can't talk in a voice channel while they speak to everyone in the woods.
        if (!Rooms.IsMainMicOn && data.enableGlobalVoice && data.activityRole == ActivityRole.Host) return;
        Rooms.MainMicOn(!Rooms.IsMainMicOn);
        // The callback may outlive the window. It turns the microphone off in any case, but
        // touches the buttons only if the window is alive.
        RtcManager.Instance.VerifyMicrophone(() =>
        {
            Rooms.MainMicOn(false);
            if (IsAlive) UpdateButtons();
        });
        UpdateButtons();
    }

    /// <summary>Switches to the next voice channel nearby.</summary>
    public void OnClickChgBtn()
    {
        if (hasClose || Rooms.MainRoomType != VoiceRoomType.GuestRoom) return;
        var guests = GuestVoiceManager.Instance;
        var nearby = guests.GetNearbyVoiceRoom();
        if (nearby.Count < 2)
        {
            Util.ShowFlyText("附近没有其他语音频道哦");
            return;
        }
        var here = nearby.IndexOf(Rooms.CurrentVoiceMainRoomId ?? "");
        // IndexOf gives -1 when the current room isn't among those nearby. Without this stop, -1 +
        // 1 would choose the first room as if it were the next.
        if (here < 0) return;
        // Blocks further clicks until the callback of the join enables the button again.
        chgBtn.IsInteractable = false;
        guests.RequestExitGuestRoom(false, false);
        // The remainder wraps round: with three rooms, index 1 leads to 2, and index 2 leads to 3
        // % 3 = 0.
        guests.RequestJoinGuestRoom(nearby[(here + 1) % nearby.Count], 0, false, true, () =>
        {
            if (IsAlive) chgBtn.IsInteractable = true;
            Util.ShowFlyText("语音频道切换成功");
        });
    }

    protected override void OnDestroy() => OnClosed();

    protected override void OnFrame() => UpdateWidth();

    /// <summary>
    /// Updates the list of players. The local player comes first and residents come last, because there may not be enough space for
    /// everyone.
    /// </summary>
    private void UpdatePlayers()
    {
        // Rows of people who left must go first. Otherwise, someone who returns would still count
        // as shown below, and their new row would stay unfilled.
        foreach (var uid in playerItems.Keys.Except(people.Keys).ToList()) playerItems.Remove(uid);
        // True sorts above false in descending order, so a local player with uid 5 comes before 2
        // and 9, which follow by uid.
        list.Show(people.Values.OrderByDescending(player => player.uid == DataManager.Instance.uid).ThenBy(player => player.uid),
            (row, player) =>
        {
            // A player who is already shown keeps their item. Changes of name or portrait arrive
            // through ChangeAvatar.
            if (playerItems.ContainsKey(player.uid)) return;
            var item = playerItems[player.uid] = row.Get<VoiceBannerItemController>()!;
            item.ShowPlayer(player.uid, player.nick_name, player.avatar);
        }, player => player.uid);
        UpdateWidth();
        // Listeners get the live dictionary, not a copy.
        EventDispatcher.Instance.DispatchEvent(EventType.SelfVoiceRoomPlayerChange, playerItems);
    }

    private void UpdateWidth()
    {
        var rect = Get<UIRect>()!;
        var buttons = chgBtn.Object.IsActive ? Buttons + ChangeButton : Buttons;
        // With the change button shown, buttons is 140 + 92 = 232. Three places give 232 + 324 =
        // 556. Six would give 880, which is cut to 780 and leaves 548 for the portraits.
        var width = Math.Min(buttons + HeadWidth * list.Places, MaxWidth);
        rect.Size = rect.Size with { X = width };
        heads.Size = heads.Size with { X = width - buttons };
    }

    /// <summary>
    /// True only if the player is new. A known uid keeps its earlier data.
    /// </summary>
    private bool TryAddPlayer(PlayerData? player) => player is not null && people.TryAdd(player.uid, player);

    private void OnChannelMembersChanged(Dictionary<long, PlayerData?> players, VoiceChannelInfo channel) => PlayerChangeEvent(players);

    private void PlayerChangeEvent(Dictionary<long, PlayerData?> players)
    {
        foreach (var player in players.Values) TryAddPlayer(player);
        // Removes whoever is missing from the new list, except the local player. A uid whose data
        // is null still counts as present, so someone already shown stays.
        foreach (var uid in people.Keys.ToArray())
            if (uid != DataManager.Instance.uid && !players.ContainsKey(uid)) people.Remove(uid);
        UpdatePlayers();
    }

    private void TeamPlayerChangeEvent(int teamId)
    {
        var data = DataManager.Instance;
        // Only contestants follow their team, and only changes to their own team count. The team
        // list replaces the people shown, apart from the local player.
        if (data.activityRole == ActivityRole.Player && teamId == data.selfTeamID && data.GetTeamPlayerData(teamId) is { } mates)
            PlayerChangeEvent(mates);
    }

    private void OnPlayerJoinScene(List<Player> players)
    {
        var data = DataManager.Instance;
        // Arrivals matter only to a contestant who has a team, and not during the Show state. Of
        // those who arrive, only teammates are added.
        if (data.activityRole != ActivityRole.Player || data.activityState == ActivityState.Show || data.selfTeamID <= 0) return;
        var team = data.GetTeamPlayerId(data.selfTeamID) ?? [];
        AddPlayers(players.FindAll(player => team.Contains(player.playerData.uid)));
    }

    private void ChangeAvatar(RoleData role) => playerItems.GetValueOrDefault(role.uid)?.ShowPlayer(role.uid, role.nick_name, role.avatar);

    private void PlayerVolumeEvent(Dictionary<long, uint> volumes)
    {
        foreach (var (uid, volume) in volumes) playerItems.GetValueOrDefault(uid)?.ShowWaveIfSpeaking(volume);
    }

    private void OnUserAudioAvailable(long uid, bool isMicrophoneOn)
    {
        // The local player's state goes to the button's image, not to their row.
        if (uid == DataManager.Instance.uid) Util.LoadAndSetImageSprite(micImage, isMicrophoneOn ? MicOn : MicOff);
        else playerItems.GetValueOrDefault(uid)?.ShowMicState(isMicrophoneOn);
    }

    private void OnMainRoomJoined(string channel) => UpdateButtons();

    private void OnMainRoomLeft(int reason) => UpdateButtons();

    private void UpdateButtons()
    {
        Util.LoadAndSetImageSprite(micImage, Rooms.IsMainMicOn ? MicOn : MicOff);
        // Must be set before UpdateWidth, which reads whether the button is active to reserve its
        // space.
        chgBtn.Object.IsActive = Rooms.MainRoomType == VoiceRoomType.GuestRoom;
        UpdateWidth();
    }
}
