using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>Automatically joins and leaves voice channels, in which players talk while they stand near each other.</summary>
public sealed partial class GuestVoiceManager : SingletonPersistent<GuestVoiceManager>
{
    private const float joinChannelRadius = 3;
    private const float combinePlayerChannelRadius = 3;
    private const float NearbyRadius = 6;
    private const float DefaultExitRadius = 8;

    /// <summary>How long players must be near each other to join a voice channel, or apart to leave it, in seconds.</summary>
    private const double ChangeDelay = 1;

    private readonly Dictionary<string, VoiceChannelInfo> allVoiceChannelInfos = [];
    private readonly Queue<NewAciton> _actions = [];
    private GuestStatusChange lastStatusChange;
    private GuestVoiceStatus currentMainChannelStatus;
    private float exitChannelRadius = DefaultExitRadius;
    private float exitPlayerChannelRadius = DefaultExitRadius;
    private float originExitChannelRadius = DefaultExitRadius;
    private float originExitPlayerChannelRadius = DefaultExitRadius;
    private bool hasInit;
    private readonly SharedFlag forbidden = new();
    private VoiceBannerController? guestVoiceBanner;

    /// <summary>The voice channel that the player is in, or null.</summary>
    [NotASetting]
    public VoiceChannelInfo? currentMainChannel { get; private set; }

    private static SelfPlayer? Self => GameManager.Instance.selfPlayer;

    public void Init()
    {
        forbidden.Clear();
        currentMainChannel = null;
        currentMainChannelStatus = GuestVoiceStatus.EXITED;
        allVoiceChannelInfos.Clear();
        if (hasInit) return;
        var events = EventDispatcher.Instance;
        events.AddListener<SceneType>(EventType.ExitScene, OnExitScene);
        events.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
        events.AddListener<Dictionary<long, PlayerData?>, VoiceChannelInfo>(EventType.JoinGuestVoiceRoom, OnJoinVoiceRoom);
        events.AddListener<VoiceChannelInfo>(EventType.ExitGuestVoiceRoom, OnExitVoiceRoom);
        hasInit = true;
    }

    public override void OnClear()
    {
        hasInit = false;
        EventDispatcher.RemoveListenersOf(this);
    }

    public bool IsInGuestRoom() => currentMainChannelStatus is GuestVoiceStatus.JOINING or GuestVoiceStatus.JOINED;

    /// <summary>Queues a request to join a voice channel, given its id or the uid of a member.</summary>
    /// <param name="dropsWaitingRequests">Whether to drop earlier requests that are still waiting.</param>
    public void RequestJoinGuestRoom(
        string? channelId, long channelPlayerId, bool dropsWaitingRequests, bool enableVoice,
        Action? action = null, VoiceChannelInfo? info = null) =>
        AddRequest(new NewAciton(true, VoiceRoomType.GuestRoom, channelId, channelPlayerId, false, action), dropsWaitingRequests);

    /// <param name="forced">Whether the player leaves even if the server refuses the request.</param>
    public void RequestExitGuestRoom(bool dropsWaitingRequests, bool forced, Action? action = null) =>
        AddRequest(new NewAciton(false, VoiceRoomType.GuestRoom, null, 0, forced, action), dropsWaitingRequests);

    /// <summary>Queues a request to join a voice room that isn't a voice channel, such as the one for a ride or a team.</summary>
    public void RequestJoinRoom(
        string channelId, VoiceRoomType roomType, bool dropsWaitingRequests, bool enableVoice, Action? action = null) =>
        AddRequest(new NewAciton(true, roomType, channelId, 0, false, action), dropsWaitingRequests);

    public void RequestExitRoom(VoiceRoomType roomType, bool dropsWaitingRequests, bool forced, Action? onLeft = null) =>
        AddRequest(new NewAciton(false, roomType, null, 0, forced, onLeft), dropsWaitingRequests);

    /// <summary>Leaves the player's main voice room, whatever its type.</summary>
    public void RequestExitRoom(Action? onLeft)
    {
        if (IsInGuestRoom()) RequestExitGuestRoom(true, false, onLeft);
        else RequestExitRoom(VoiceRoomType.None, true, false, onLeft);
    }

    /// <summary>Hides the list of players in the voice channel, because the player is going to another voice room.</summary>
    public void HideChannelMembers() => CloseMemberList();

    /// <summary>Takes the player back to their voice channel after they have been in another voice room.</summary>
    public void RejoinChannel()
    {
        if (currentMainChannelStatus != GuestVoiceStatus.JOINED || currentMainChannel is not { } talk) return;
        VoiceRoomManager.Instance.JoinMainVoiceRoom(talk.channel_uid, VoiceRoomType.GuestRoom, null);
        OnJoinVoiceRoom(GetMembers(talk), talk);
    }

    /// <summary>Forbids voice channels, for example during a ride, or allows them again.</summary>
    /// <param name="reason">The object that forbids voice channels. If there are several, all of them must allow voice channels
    /// again.</param>
    public void ForbiddenGuestVoice(bool isForbidden, object reason)
    {
        forbidden.Set(reason, isForbidden);
        if (!isForbidden) return;
        if (VoiceRoomManager.Instance.CurrentVoiceMainRoomId != DataManager.Instance.familyChannelId
            && DataManager.Instance.selfTeamID == 0)
            RequestExitGuestRoom(true, true);
        CloseMemberList();
        lastStatusChange = default;
        allVoiceChannelInfos.Clear();
    }

    public void UpdateAllVoiceChannelInfos(List<VoiceChannelInfo> channels)
    {
        foreach (var channel in channels) allVoiceChannelInfos[channel.channel_uid] = channel;
    }

    public void RemoveVoiceChannelInfos(List<string> channelIds)
    {
        foreach (var channel in channelIds) allVoiceChannelInfos.Remove(channel);
    }

    /// <summary>Forgets the previous scene's voice channels, because late updates about them may have arrived.</summary>
    public void ClearVoiceChannelInfos() => allVoiceChannelInfos.Clear();

    public void OnVoiceJoined(VoiceChannelInfo channel)
    {
        if (!forbidden.IsSet) RequestJoinGuestRoom(channel.channel_uid, 0, false, true, null, channel);
    }

    public void OnVoiceExited(string channelId)
    {
        // Don't request to leave twice. The second request would delete waiting requests, such as one to join another voice room.
        var isLeaving = currentMainChannelStatus == GuestVoiceStatus.EXITING
            || _actions.Any(waiting => waiting is { IsJoin: false, RoomType: VoiceRoomType.GuestRoom });
        if (!forbidden.IsSet && !isLeaving && currentMainChannel?.channel_uid == channelId) RequestExitGuestRoom(true, true);
    }

    public void OnVoiceUpdate(VoiceChannelInfo channel)
    {
        if (forbidden.IsSet) return;
        currentMainChannel = channel;
        var present = GetMembers(channel);
        foreach (var uid in channel.player_uids)
            if (present[uid] is null) present.Remove(uid);
        EventDispatcher.Instance.DispatchEvent(EventType.GuestPlayerVoiceChange, present, channel);
    }

    /// <summary>Returns the ids of all voice channels nearby, including the player's own.</summary>
    public List<string> GetNearbyVoiceRoom() =>
        Self is { } self
            ? [.. allVoiceChannelInfos.Values.Where(channel => IsNear(self, channel.position, NearbyRadius))
                .Select(channel => channel.channel_uid)]
            : [];

    public void ChangeExitChannelRadius(float radius) => (originExitChannelRadius, exitChannelRadius) = (exitChannelRadius, radius);

    public void RecoverExitChannelRadius() => exitChannelRadius = originExitChannelRadius;

    public void ChangeExitPlayerChannelRadius(float radius) =>
        (originExitPlayerChannelRadius, exitPlayerChannelRadius) = (exitPlayerChannelRadius, radius);

    public void RecoverExitPlayerExitChannelRadius() => exitPlayerChannelRadius = originExitPlayerChannelRadius;

    protected override void OnAfterFrame()
    {
        if (hasInit) HandleVoice();
    }

    private static bool IsNear(Player self, Vector3 place, float radius) => Vector3.Distance(self.Transform.Position, place) < radius;

    /// <summary>Returns whether another player is close enough to talk to. Players on the carousel can always talk to each other.</summary>
    private static bool IsCloseEnoughToTalk(SelfPlayer self, OtherPlayer player) =>
        IsNear(self, player.Transform.Position, combinePlayerChannelRadius)
            || (self.IsCarried && self.Transform.Parent == player.Transform.Parent);

    private static Dictionary<long, PlayerData?> GetMembers(VoiceChannelInfo channel)
    {
        var members = new Dictionary<long, PlayerData?>();
        foreach (var uid in channel.player_uids) members[uid] = GameManager.Instance.GetPlayer(uid)?.playerData;
        return members;
    }

    private void AddRequest(NewAciton action, bool dropsWaitingRequests)
    {
        if (dropsWaitingRequests)
        {
            // Keep requests to leave other voice rooms, such as a ride's. Otherwise, the player would be stuck there.
            NewAciton[] exits = [.. _actions.Where(waiting => waiting is { IsJoin: false, RoomType: not VoiceRoomType.GuestRoom })];
            _actions.Clear();
            foreach (var exit in exits) _actions.Enqueue(exit);
        }
        _actions.Enqueue(action);
    }

    private void HandleVoice()
    {
        var data = DataManager.Instance;
        var isFree = data.activityRole == ActivityRole.None
            || (data.activityRole == ActivityRole.Host && data.activityState != ActivityState.Show);
        if (isFree && !forbidden.IsSet && Self is { } self) HandleGuestVoice(self);
        // Wait until the player has finished joining or leaving a voice channel.
        if (currentMainChannelStatus is not (GuestVoiceStatus.JOINED or GuestVoiceStatus.EXITED) || !_actions.TryDequeue(out var next))
            return;
        RunRequest(next);
    }

    private void RunRequest(NewAciton next)
    {
        if (next.RoomType == VoiceRoomType.GuestRoom) JoinOrLeaveChannel(next);
        else if (next.IsJoin) VoiceRoomManager.Instance.JoinMainVoiceRoom(next.ChannelId ?? "", next.RoomType, next.Done);
        else VoiceRoomManager.Instance.ExitMainVoiceRoom(_ => next.Done?.Invoke());
    }

    private void JoinOrLeaveChannel(NewAciton next)
    {
        if (!next.IsJoin)
        {
            ExitGuestVoiceRoom(left =>
            {
                EventDispatcher.Instance.DispatchEvent(EventType.ExitGuestVoiceRoom, left);
                next.Done?.Invoke();
            }, next.Forced);
            return;
        }
        if (currentMainChannelStatus != GuestVoiceStatus.EXITED) return;
        if (next.PlayerId != 0)
            JoinGuestVoiceRoom((joined, failed) => GameService.Instance.VoiceJoin(next.PlayerId, joined, failed), next.Done);
        else if (next.ChannelId is { } channel)
            JoinGuestVoiceRoom((joined, failed) => GameService.Instance.VoiceJoin(channel, joined, failed), next.Done);
    }

    private void JoinGuestVoiceRoom(Action<Action<VoiceChannelInfo?>, Action<string, string>> sendRequest, Action? onJoined)
    {
        currentMainChannelStatus = GuestVoiceStatus.JOINING;
        sendRequest(channel =>
        {
            if (!hasInit) return;
            currentMainChannel = channel;
            if (channel is null)
            {
                currentMainChannelStatus = GuestVoiceStatus.EXITED;
                return;
            }
            currentMainChannelStatus = GuestVoiceStatus.JOINED;
            VoiceRoomManager.Instance.JoinMainVoiceRoom(channel.channel_uid, VoiceRoomType.GuestRoom, null);
            EventDispatcher.Instance.DispatchEvent(EventType.JoinGuestVoiceRoom, GetMembers(channel), channel);
            onJoined?.Invoke();
        }, (_, _) =>
        {
            currentMainChannel = null;
            if (hasInit) currentMainChannelStatus = GuestVoiceStatus.EXITED;
        });
    }

    private void ExitGuestVoiceRoom(Action<VoiceChannelInfo> onLeft, bool forced)
    {
        if (currentMainChannelStatus != GuestVoiceStatus.JOINED) return;
        currentMainChannelStatus = GuestVoiceStatus.EXITING;
        GameService.Instance.VoiceExit(_ => Finish(), (_, _) =>
        {
            if (forced) Finish();
            else if (hasInit) currentMainChannelStatus = GuestVoiceStatus.JOINED;
        });

        void Finish()
        {
            if (!hasInit) return;
            var left = currentMainChannel ?? new VoiceChannelInfo();
            left.player_uids.Remove(DataManager.Instance.uid);
            if (left.player_uids.Count <= 1) allVoiceChannelInfos.Remove(left.channel_uid);
            VoiceRoomManager.Instance.ExitMainVoiceRoom(null);
            currentMainChannel = null;
            currentMainChannelStatus = GuestVoiceStatus.EXITED;
            onLeft(left);
        }
    }

    private void HandleGuestVoice(SelfPlayer self)
    {
        var wanted = _actions.Count > 0 ? GuestVoiceStatus.NONE : IsInGuestRoom() ? DecideWhetherToLeave(self) : DecideWhetherToJoin(self);
        if (wanted != lastStatusChange.newStatus) lastStatusChange = new GuestStatusChange(World.Time.RealNow, wanted);
    }

    private GuestVoiceStatus DecideWhetherToJoin(SelfPlayer self)
    {
        foreach (var (uid, player) in GameManager.Instance.OtherPlayers)
        {
            if (!IsCloseEnoughToTalk(self, player) || !CanTalkTo(uid)) continue;
            if (IsChangeDue(GuestVoiceStatus.JOINED)) RequestJoinGuestRoom(null, uid, false, true);
            return GuestVoiceStatus.JOINED;
        }
        // Players who are walking can only join people near them, not a voice channel that they are passing.
        if (self.playerData.speed != 0) return GuestVoiceStatus.NONE;
        foreach (var (uid, channel) in allVoiceChannelInfos)
        {
            if (!IsNear(self, channel.position, joinChannelRadius)) continue;
            if (IsChangeDue(GuestVoiceStatus.JOINED)) RequestJoinGuestRoom(uid, 0, false, true);
            return GuestVoiceStatus.JOINED;
        }
        return GuestVoiceStatus.NONE;
    }

    private GuestVoiceStatus DecideWhetherToLeave(SelfPlayer self)
    {
        if (currentMainChannel is not { } current || !allVoiceChannelInfos.TryGetValue(current.channel_uid, out var known))
            return GuestVoiceStatus.NONE;
        // Allow running players a larger distance, because the network delay makes their friends appear farther behind.
        var lead = self.playerData.speed * HeartBeatManager.Instance.PingValue / 1000;
        if (IsNear(self, known.position, exitChannelRadius + lead)) return GuestVoiceStatus.NONE;
        foreach (var uid in current.player_uids)
            if (GameManager.Instance.OtherPlayers.TryGetValue(uid, out var player)
                && IsNear(self, player.Transform.Position, exitPlayerChannelRadius + lead))
                return GuestVoiceStatus.NONE;
        if (IsChangeDue(GuestVoiceStatus.EXITED)) RequestExitGuestRoom(true, false);
        return GuestVoiceStatus.EXITED;
    }

    private static bool CanTalkTo(long uid)
    {
        var data = DataManager.Instance;
        if (data.banList.Contains(uid) || data.byBanList.Contains(uid)) return false;
        foreach (var team in data.teamData.Values)
            foreach (var mate in team.Players)
                if (mate.PlayerId == uid) return false;
        return SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene
            || ParkDataManager.Instance.GetPlayerFacility(uid)
                is not (FacilityType.TtrainStation or FacilityType.TferrisWheel or FacilityType.TpopUpBucket);
    }

    /// <summary>Returns whether the player has stayed near others, or away from them, for long enough.</summary>
    private bool IsChangeDue(GuestVoiceStatus wantedStatus) =>
        lastStatusChange.newStatus == wantedStatus && World.Time.RealNow - lastStatusChange.time > ChangeDelay;

    private void OnJoinVoiceRoom(Dictionary<long, PlayerData?> players, VoiceChannelInfo channel)
    {
        var data = DataManager.Instance;
        if (channel.channel_uid == data.familyChannelId
            || (data.activityRole != ActivityRole.None && data.activityState == ActivityState.Show))
            return;
        CloseMemberList();
        UIManager.Instance.OpenLevelWindow(UIDef.UIVoiceBanner, window => guestVoiceBanner = window as VoiceBannerController, players);
    }

    private void OnExitVoiceRoom(VoiceChannelInfo channel)
    {
        if (channel.channel_uid != DataManager.Instance.familyChannelId) CloseMemberList();
    }

    private void CloseMemberList()
    {
        if (guestVoiceBanner.IsAlive())
        {
            guestVoiceBanner.Close();
            guestVoiceBanner.Release();
        }
        guestVoiceBanner = null;
    }

    private void OnExitScene(SceneType nextScene)
    {
        if (SceneMan.Instance.GetCurrentSceneType() is SceneType.ParkScene or SceneType.MainScene) ForbiddenGuestVoice(true, this);
    }

    private void OnEnterScene(SceneType previousScene)
    {
        forbidden.Clear();
        forbidden.Set(this, SceneMan.Instance.GetCurrentSceneType() is not (SceneType.ParkScene or SceneType.MainScene));
    }

    private readonly record struct NewAciton(
        bool IsJoin, VoiceRoomType RoomType, string? ChannelId, long PlayerId, bool Forced, Action? Done);
}
