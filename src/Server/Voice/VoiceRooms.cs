using DefProto;

namespace Server;

/// <summary>Carries voices between those who are in the same room.</summary>
public sealed class VoiceRooms(ParkServer server) : Feature(server)
{
    private const int LongestSound = 1300;
    private static readonly TimeSpan CheckTime = TimeSpan.FromSeconds(2);
    private static readonly Refusal NotAllowed = new("OBE-105", "this room is not open to the player");

    private readonly Dictionary<string, List<Member>> rooms = [];
    private readonly Dictionary<Player, string> signs = [];

    [Route("voice.room.enter")]
    public Answer<VoiceDone> Enter(Player player, VoiceEnter request)
    {
        if (request.Room.Length == 0 || request.Sign != signs.GetValueOrDefault(player) || !IsOpen(player, request.Room)) return NotAllowed;
        Leave(player, request.IsSub);
        if (!rooms.TryGetValue(request.Room, out var room)) rooms[request.Room] = room = [];
        var blocked = Server.Get<Company>().BlockedWith(player);
        foreach (var other in room)
            if (other.Speaks && !blocked.Contains(other.Player.Uid))
                player.Push("voice.room.speaker", new VoiceSpeaker { IsSub = request.IsSub, Uid = other.Player.Uid, Speaks = true });
        var member = new Member(player, request.IsSub, blocked, request.Room);
        foreach (var other in HearersOf(room, member))
        {
            player.Push("voice.room.guest", new VoiceGuest { IsSub = request.IsSub, Uid = other.Player.Uid });
            other.Player.Push("voice.room.guest", new VoiceGuest { IsSub = other.IsSub, Uid = player.Uid });
        }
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
        foreach (var other in HearersOf(room, member))
            other.Player.Push("voice.room.speaker", new VoiceSpeaker { IsSub = other.IsSub, Uid = player.Uid, Speaks = member.Speaks });
    }

    [Route("voice.room.sound")]
    public void Sound(Player player, VoiceSound request)
    {
        if (request.Sound.Length > LongestSound
            || Find(player, request.IsSub) is not var (room, member)
            || !member.Speaks
            || !MaySpeak(member))
            return;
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

    public override void OnLeaving(Scene scene, Player player) => CheckSoon(player);

    /// <summary>A client leaves the room by itself of what its player has no part in any more. Whose doesn't hears nothing there.</summary>
    internal void CheckSoon(Player player) => Server.Clock.After(CheckTime, () =>
    {
        foreach (var room in rooms.Where(room => room.Value.Exists(member => member.Player == player)).Select(room => room.Key).ToArray())
            if (!IsOpen(player, room)) Remove(player, room);
    });

    /// <summary>Takes somebody out of a room that they may not hear any longer.</summary>
    internal void Remove(Player player, string room)
    {
        foreach (var member in rooms.GetValueOrDefault(room)?.Where(member => member.Player == player).ToArray() ?? [])
            Leave(player, member.IsSub);
    }

    /// <summary>Whether two have the same main room.</summary>
    internal bool AreTogether(Player one, Player other) =>
        Find(one, isSub: false) is var (room, _) && room == Find(other, isSub: false)?.Room;

    /// <summary>Two players no longer hear each other, or do again.</summary>
    internal void Learn(Player player)
    {
        var blocked = Server.Get<Company>().BlockedWith(player);
        foreach (var member in rooms.Values.SelectMany(room => room))
            if (member.Player == player) member.Blocked = blocked;
    }

    private static IEnumerable<Member> HearersOf(List<Member> room, Member speaker) =>
        room.Where(other => other.Player != speaker.Player && !speaker.Blocked.Contains(other.Player.Uid));

    private bool IsOpen(Player player, string room)
    {
        var mayHear = false;
        Server.Tell(feature => mayHear |= feature.MayHear(player, room));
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
        if (member.Speaks)
            foreach (var other in HearersOf(room, member))
                other.Player.Push("voice.room.speaker", new VoiceSpeaker { IsSub = other.IsSub, Uid = player.Uid });
        if (room.Count == 0) rooms.Remove(rooms.First(entry => entry.Value == room).Key);
    }

    private sealed class Member(Player player, bool isSub, HashSet<long> blocked, string room)
    {
        public Player Player => player;

        public bool IsSub => isSub;

        public HashSet<long> Blocked { get; set; } = blocked;

        public bool Speaks { get; set; }

        public string Room => room;
    }
}
