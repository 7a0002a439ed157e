using DefProto;

namespace Server;

/// <summary>Sends each player's voice to the others in the same voice room.</summary>
public sealed class VoiceRooms : Feature
{
    private const int MaxSoundBytes = 1300;
    private static readonly TimeSpan CheckTime = TimeSpan.FromSeconds(2);

    /// <summary>Minimum time in a voice room after which the others have seen who a player is.</summary>
    private static readonly TimeSpan MinStay = TimeSpan.FromSeconds(1.5);

    private static readonly Refusal NotAllowed = new("OBE-105", "this room is not open to the player");

    /// <summary>Approximate number of bytes that the server sends with each sound.</summary>
    private const int MessageOverhead = 40;

    /// <summary>
    /// Number of unconfirmed bytes at which a player receives no more sounds. When their connection works again, old sounds would be
    /// useless, and would delay everything else.
    /// </summary>
    private const int MaxPendingBytes = 48 << 10;

    /// <summary>The same number for clients that have just answered. If they are far away, many bytes are still on their way.</summary>
    private const int MaxBytesOnTheWay = 256 << 10;

    /// <summary>Limits how much sound each player can send, in bytes. A voice needs 5,000 bytes per second.</summary>
    private readonly RateLimit<long> soundLimit;

    /// <summary>Limits how much sound the server sends to others, in bytes. Sounds above the limit are lost.</summary>
    private readonly SharedLimit relayLimit;

    /// <summary>
    /// Limits how often players can leave a voice room right after entering it. Above the limit, others don't hear their first words.
    /// Otherwise, guests could shout and leave before anyone sees them.
    /// </summary>
    private readonly RateLimit<long> shortStayLimit;
    private readonly Dictionary<string, List<Member>> rooms = [];
    private readonly Dictionary<Player, string> loginSigns = [];

    public VoiceRooms(ParkServer server) : base(server)
    {
        soundLimit = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(1) / 8000, atOnce: 48_000);
        // If many players behind a tunnel talk at once, each one can still be heard by six others.
        relayLimit = new SharedLimit(
            server.Clock,
            playerPause: TimeSpan.FromSeconds(1) / 30_000,
            playerAtOnce: 60_000,
            sharedPause: TimeSpan.FromSeconds(1) / 1_000_000,
            sharedAtOnce: 4_000_000);
        shortStayLimit = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(1), atOnce: 2);
        server.Clock.RunEvery(CheckTime, () =>
        {
            foreach (var room in rooms.Values)
                foreach (var member in room) UpdateAccess(room, member);
        });
    }

    [Route("voice.room.enter")]
    public Answer<VoiceDone> EnterRoom(Player player, VoiceEnter request)
    {
        if (request.Room.Length == 0 || request.Sign != loginSigns.GetValueOrDefault(player) || !CanUseRoom(player, request.Room))
            return NotAllowed;
        LeaveRoom(player, request.IsSub);
        if (!rooms.TryGetValue(request.Room, out var room)) rooms[request.Room] = room = [];
        var member = new Member(player, request.IsSub, request.Room, Server.Clock.Now)
        {
            Blocked = Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player),
        };
        AnnounceMember(room, member);
        room.Add(member);
        return new VoiceDone();
    }

    [Route("voice.room.leave")]
    public VoiceDone LeaveRoom(Player player, VoiceLeave request)
    {
        LeaveRoom(player, request.IsSub);
        return new VoiceDone();
    }

    [Route("voice.room.speaker")]
    public void SetSpeaking(Player player, VoiceSpeaker request)
    {
        if (FindMember(player, request.IsSub) is not var (room, member)
            || member.IsSpeaking == request.Speaks
            || (request.Speaks && !CanSpeak(member)))
            return;
        member.IsSpeaking = request.Speaks;
        if (member.IsSpeaking) Server.Get<Contests>().OnSpeechOrEmoji(player);
        if (!member.IsExcluded) PushSpeaking(room, member, member.IsSpeaking);
    }

    [Route("voice.room.sound", LimitsTraffic = true)]
    public void RelaySound(Player player, VoiceSound request)
    {
        if (request.Sound.Length > MaxSoundBytes
            || FindMember(player, request.IsSub) is not var (room, member)
            || !member.IsSpeaking
            || member.IsExcluded
            || !CanUseRoom(player, member.Room)
            || !CanSpeak(member)
            || (HasJustEntered(member) && !shortStayLimit.IsUseAllowed(player.Uid))
            || !soundLimit.TryUse(player.Uid))
            return;
        soundLimit.AddUse(player.Uid, request.Sound.Length + MessageOverhead);
        var listeners = GetListeners(room, member).ToList();
        if (!relayLimit.TryUse(player, listeners.Count * (request.Sound.Length + MessageOverhead))) return;
        foreach (var other in listeners.Where(other => CanReceive(other.Player.Connection)))
            other.Player.Push("voice.room.sound", new VoiceSound { IsSub = other.IsBroadcast, Uid = player.Uid, Sound = request.Sound });
    }

    private static bool CanReceive(Connection? client) =>
        client is not null && client.PendingBytes < (client.HasJustAnswered ? MaxBytesOnTheWay : MaxPendingBytes);

    // The next three methods ignore what clients report about voice rooms, because the server already knows it.
    [Route("game.channel.join")]
    public SCChannelJoin OnJoinReported(Player player, CSChannelJoin request) => new();

    [Route("game.channel.exit")]
    public SCChannelExit OnLeaveReported(Player player, CSChannelExit request) => new();

    [Route("game.channel.mic")]
    public SCChannelMic OnMicrophoneReported(Player player, CSChannelMic request) => new();

    public override void AddDetails(Player player, SCLogin login) => login.RtcSign = loginSigns[player] = Guid.NewGuid().ToString("N");

    public override void OnLogout(Player player)
    {
        loginSigns.Remove(player);
        LeaveRoom(player, isBroadcast: false);
        LeaveRoom(player, isBroadcast: true);
    }

    internal void RemoveMember(Player player, string room)
    {
        foreach (var member in rooms.GetValueOrDefault(room)?.Where(member => member.Player == player).ToArray() ?? [])
            LeaveRoom(player, member.IsBroadcast);
    }

    /// <summary>Returns whether two players are in the same voice room. The room for broadcasts doesn't count.</summary>
    internal bool AreInSameRoom(Player one, Player other) =>
        FindMember(one, isBroadcast: false) is var (room, _) && room == FindMember(other, isBroadcast: false)?.Room;

    /// <summary>Returns whether a player's microphone is on in a voice room, or in the room for broadcasts.</summary>
    internal bool HasOpenMic(Player player, bool isBroadcast = false) => FindMember(player, isBroadcast) is (_, { IsSpeaking: true });

    /// <summary>Updates the list of players who can't hear this player.</summary>
    internal void UpdateBlockedPlayers(Player player)
    {
        var blocked = Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player);
        foreach (var room in rooms.Values)
        {
            foreach (var member in room.Where(member => member.Player == player))
            {
                // Tell those who won't hear the player any more that their microphone is off.
                var isHeard = member is { IsSpeaking: true, IsExcluded: false };
                if (isHeard) PushSpeaking(room, member, isSpeaking: false);
                member.Blocked = blocked;
                if (isHeard) PushSpeaking(room, member, isSpeaking: true);
            }
        }
    }

    private static IEnumerable<Member> GetListeners(List<Member> room, Member speaker) =>
        room.Where(other => other.Player != speaker.Player && !other.IsExcluded && !speaker.Blocked.Contains(other.Player.Uid));

    /// <summary>Tells a new member of a voice room about the other members, and the others about the new member.</summary>
    private static void AnnounceMember(List<Member> room, Member member)
    {
        foreach (var other in GetListeners(room, member))
        {
            if (other.IsSpeaking)
                member.Player.Push(
                    "voice.room.speaker", new VoiceSpeaker { IsSub = member.IsBroadcast, Uid = other.Player.Uid, Speaks = true });
            member.Player.Push("voice.room.guest", new VoiceGuest { IsSub = member.IsBroadcast, Uid = other.Player.Uid });
            other.Player.Push("voice.room.guest", new VoiceGuest { IsSub = other.IsBroadcast, Uid = member.Player.Uid });
        }
    }

    /// <summary>Excludes a member who can no longer use the voice room, or readmits them when they can use it again.</summary>
    private void UpdateAccess(List<Member> room, Member member)
    {
        if (member.IsExcluded != CanUseRoom(member.Player, member.Room)) return;
        member.IsExcluded = !member.IsExcluded;
        if (!member.IsExcluded) AnnounceMember(room, member);
        if (member.IsSpeaking) PushSpeaking(room, member, isSpeaking: !member.IsExcluded);
    }

    private static void PushSpeaking(List<Member> room, Member speaker, bool isSpeaking)
    {
        foreach (var other in GetListeners(room, speaker))
            other.Player.Push(
                "voice.room.speaker", new VoiceSpeaker { IsSub = other.IsBroadcast, Uid = speaker.Player.Uid, Speaks = isSpeaking });
    }

    private bool CanUseRoom(Player player, string room)
    {
        var canJoin = false;
        Server.NotifyFeatures(feature => canJoin |= feature.CanJoinVoiceRoom(player, room));
        return canJoin;
    }

    private bool CanSpeak(Member member) =>
        Server.Get<Broadcasts>().CanSpeak(member.Player, member.Room) && Server.Get<Contests>().CanSpeak(member.Player, member.Room);

    private (List<Member> Room, Member Member)? FindMember(Player player, bool isBroadcast)
    {
        foreach (var room in rooms.Values)
            if (room.Find(member => member.Player == player && member.IsBroadcast == isBroadcast) is { } found) return (room, found);
        return null;
    }

    private void LeaveRoom(Player player, bool isBroadcast)
    {
        if (FindMember(player, isBroadcast) is not var (room, member)) return;
        room.Remove(member);
        if (HasJustEntered(member)) shortStayLimit.TryUse(player.Uid);
        if (member.IsSpeaking) PushSpeaking(room, member, isSpeaking: false);
        if (room.Count == 0) rooms.Remove(rooms.First(entry => entry.Value == room).Key);
    }

    private bool HasJustEntered(Member member) => Server.Clock.Now - member.EntryTime < MinStay;

    private sealed class Member(Player player, bool isBroadcast, string room, DateTimeOffset entryTime)
    {
        public Player Player => player;

        public bool IsBroadcast => isBroadcast;

        public required HashSet<long> Blocked { get; set; }

        public bool IsSpeaking { get; set; }

        /// <summary>Whether the member currently can't hear the others or be heard by them.</summary>
        public bool IsExcluded { get; set; }

        public string Room => room;

        public DateTimeOffset EntryTime => entryTime;
    }
}
