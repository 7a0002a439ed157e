using DefProto;

namespace Server;

/// <summary>Carries voices between those who are in the same room.</summary>
public sealed class VoiceRooms : Feature
{
    private const int LongestSound = 1300;
    private static readonly TimeSpan CheckTime = TimeSpan.FromSeconds(2);
    private static readonly Refusal NotAllowed = new("OBE-105", "this room is not open to the player");

    /// <summary>
    /// How many bytes each may say. A voice has 3,000 a second, and after a stutter of its line some seconds of it come at once. All of it
    /// goes to everybody who hears, over the host's own line.
    /// </summary>
    private readonly RateLimit<long> said;
    private readonly Dictionary<string, List<Member>> rooms = [];
    private readonly Dictionary<Player, string> signs = [];

    public VoiceRooms(ParkServer server) : base(server)
    {
        said = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(1) / 8000, atOnce: 48_000);
        server.Clock.Every(CheckTime, () =>
        {
            foreach (var room in rooms.Values)
                foreach (var member in room) Look(room, member);
        });
    }

    [Route("voice.room.enter")]
    public Answer<VoiceDone> Enter(Player player, VoiceEnter request)
    {
        if (request.Room.Length == 0 || request.Sign != signs.GetValueOrDefault(player) || !IsOpen(player, request.Room)) return NotAllowed;
        Leave(player, request.IsSub);
        if (!rooms.TryGetValue(request.Room, out var room)) rooms[request.Room] = room = [];
        var member = new Member(player, request.IsSub, Server.Get<PlayerInteractions>().BlockedWith(player), request.Room);
        Introduce(room, member);
        room.Add(member);
        return new VoiceDone();
    }

    [Route("voice.room.leave")]
    public VoiceDone Leave(Player player, VoiceLeave request)
    {
        Leave(player, request.IsSub);
        return new VoiceDone();
    }

    [Route("voice.room.speaker")]
    public void Speak(Player player, VoiceSpeaker request)
    {
        if (Find(player, request.IsSub) is not var (room, member)
            || member.Speaks == request.Speaks
            || (request.Speaks && !MaySpeak(member)))
            return;
        member.Speaks = request.Speaks;
        if (member.Speaks) Server.Get<Contests>().Amuse(player);
        if (!member.IsOut) Tell(room, member, member.Speaks);
    }

    [Route("voice.room.sound")]
    public void Sound(Player player, VoiceSound request)
    {
        if (request.Sound.Length > LongestSound
            || Find(player, request.IsSub) is not var (room, member)
            || !member.Speaks
            || member.IsOut
            || !MaySpeak(member)
            || !said.TryTake(player.Uid))
            return;
        said.AddUse(player.Uid, request.Sound.Length);
        foreach (var other in HearersOf(room, member))
            other.Player.Push("voice.room.sound", new VoiceSound { IsSub = other.IsSub, Uid = player.Uid, Sound = request.Sound });
    }

    // What clients report of their rooms counts for nothing here: the rooms know better.
    [Route("game.channel.join")]
    public SCChannelJoin OnJoined(Player player, CSChannelJoin request) => new();

    [Route("game.channel.exit")]
    public SCChannelExit OnLeft(Player player, CSChannelExit request) => new();

    [Route("game.channel.mic")]
    public SCChannelMic OnMic(Player player, CSChannelMic request) => new();

    public override void Describe(Player player, SCLogin login) => login.RtcSign = signs[player] = Guid.NewGuid().ToString("N");

    public override void OnLogout(Player player)
    {
        signs.Remove(player);
        Leave(player, isSub: false);
        Leave(player, isSub: true);
    }

    /// <summary>Takes somebody out of a room that they may not hear any longer.</summary>
    internal void Remove(Player player, string room)
    {
        foreach (var member in rooms.GetValueOrDefault(room)?.Where(member => member.Player == player).ToArray() ?? [])
            Leave(player, member.IsSub);
    }

    /// <summary>Whether two have the same main room.</summary>
    internal bool ShareRoom(Player one, Player other) =>
        Find(one, isSub: false) is var (room, _) && room == Find(other, isSub: false)?.Room;

    /// <summary>Somebody's microphone is on where they talk.</summary>
    internal bool HasOpenMic(Player player) => Find(player, isSub: false) is (_, { Speaks: true });

    /// <summary>Two players no longer hear each other, or do again.</summary>
    internal void Learn(Player player)
    {
        var blocked = Server.Get<PlayerInteractions>().BlockedWith(player);
        foreach (var member in rooms.Values.SelectMany(room => room))
            if (member.Player == player) member.Blocked = blocked;
    }

    private static IEnumerable<Member> HearersOf(List<Member> room, Member speaker) =>
        room.Where(other => other.Player != speaker.Player && !other.IsOut && !speaker.Blocked.Contains(other.Player.Uid));

    /// <summary>Somebody hears the others from now on, and learns who speaks.</summary>
    private static void Introduce(List<Member> room, Member member)
    {
        foreach (var other in HearersOf(room, member))
        {
            if (other.Speaks)
                member.Player.Push("voice.room.speaker", new VoiceSpeaker { IsSub = member.IsSub, Uid = other.Player.Uid, Speaks = true });
            member.Player.Push("voice.room.guest", new VoiceGuest { IsSub = member.IsSub, Uid = other.Player.Uid });
            other.Player.Push("voice.room.guest", new VoiceGuest { IsSub = other.IsSub, Uid = member.Player.Uid });
        }
    }

    /// <summary>
    /// Who has no part any more in what is said in a room hears nothing there, until they have again. Mostly their client leaves it by
    /// itself.
    /// </summary>
    private void Look(List<Member> room, Member member)
    {
        if (member.IsOut != IsOpen(member.Player, member.Room)) return;
        member.IsOut = !member.IsOut;
        if (!member.IsOut) Introduce(room, member);
        if (member.Speaks) Tell(room, member, speaks: !member.IsOut);
    }

    private static void Tell(List<Member> room, Member speaker, bool speaks)
    {
        foreach (var other in HearersOf(room, speaker))
            other.Player.Push("voice.room.speaker", new VoiceSpeaker { IsSub = other.IsSub, Uid = speaker.Player.Uid, Speaks = speaks });
    }

    private bool IsOpen(Player player, string room)
    {
        var mayHear = false;
        Server.NotifyFeatures(feature => mayHear |= feature.MayHear(player, room));
        return mayHear;
    }

    private bool MaySpeak(Member member) => Server.Get<Broadcasts>().MaySpeak(member.Player, member.Room);

    private (List<Member> Room, Member Member)? Find(Player player, bool isSub)
    {
        foreach (var room in rooms.Values)
            if (room.Find(member => member.Player == player && member.IsSub == isSub) is { } found) return (room, found);
        return null;
    }

    private void Leave(Player player, bool isSub)
    {
        if (Find(player, isSub) is not var (room, member)) return;
        room.Remove(member);
        if (member.Speaks) Tell(room, member, speaks: false);
        if (room.Count == 0) rooms.Remove(rooms.First(entry => entry.Value == room).Key);
    }

    private sealed class Member(Player player, bool isSub, HashSet<long> blocked, string room)
    {
        public Player Player => player;

        public bool IsSub => isSub;

        public HashSet<long> Blocked { get; set; } = blocked;

        public bool Speaks { get; set; }

        /// <summary>They have no part any more in what is said there.</summary>
        public bool IsOut { get; set; }

        public string Room => room;
    }
}
