using DefProto;

namespace Server;

/// <summary>Who talks with whom in a scene: whoever walks up to somebody shares a channel with them.</summary>
public sealed partial class VoiceChannels : Feature
{
    /// <summary>So far apart two can still ask each other into a talk: across a duel.</summary>
    private const float Widest = 15;

    /// <summary>From here on nobody sees any more who hears them. Clients leave long before.</summary>
    private const float Lost = 30;

    internal static readonly TimeSpan StepTime = TimeSpan.FromSeconds(0.4);

    private static readonly TimeSpan LookTime = TimeSpan.FromSeconds(3);

    private readonly Dictionary<string, VoiceChannel> channels = [];
    private long lastNumber;

    /// <summary>Those who were lost at the last look. Friends who go somewhere together arrive one after the other.</summary>
    private List<Player> strays = [];

    public VoiceChannels(ParkServer server) : base(server)
    {
        server.Clock.Every(StepTime, () =>
        {
            BringTogether();
            foreach (var channel in channels.Values) GoAlong(channel);
        });
        server.Clock.Every(LookTime, () =>
        {
            var before = strays;
            strays = [.. channels.Values.SelectMany(channel => channel.Members.Where(member => IsLost(channel, member)))];
            foreach (var player in strays.Intersect(before))
                if (Of(player) is { } channel) SendOff(channel, player);
        });
    }

    [Route("room.voice.join")]
    public SCSceneVoiceJoin Join(Player player, Scene scene, CSSceneVoiceJoin request)
    {
        var other = request.PlayerUid != 0 ? scene.Find(request.PlayerUid) : null;
        var resident = other as Resident;
        if (resident is not null && FindGuestNear(player) is { } guest) other = guest;
        var channel = other is not null ? Of(other) : channels.GetValueOrDefault(request.ChannelUid);
        if (channel is not null ? channel.Scene != scene : other is null
            || other == player
            || (other is Resident && Server.Get<Contests>().IsBound(other)))
            return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.Invalid };
        if (!IsInReach(player, other, channel)) return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.Invalid };
        if (channel?.Members.Contains(player) == true)
            return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.HasBeenIn, Channel = channel.Describe(player) };
        var blocked = Server.Get<PlayerInteractions>().BlockedWith(player);
        if (channel?.Members.Exists(member => blocked.Contains(member.Uid)) ?? blocked.Contains(other!.Uid))
            return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.Invalid };

        Leave(player);
        if (channel is null)
        {
            channel = new VoiceChannel(Guid.NewGuid().ToString("N"), ++lastNumber, scene, (player.Position + other!.Position) / 2);
            channels.Add(channel.Uid, channel);
            Call(channel, other);
        }
        if (resident is not null && resident != other) Call(channel, resident);
        Add(channel, player);
        return new SCSceneVoiceJoin { Channel = channel.Describe(player) };
    }

    [Route("room.voice.exit")]
    public SCSceneVoiceExit Exit(Player player, CSSceneVoiceExit request)
    {
        var channel = Of(player);
        // Nobody has chosen to go who is called to another talk.
        if (channel is not null && FindTalkBeside(channel, player) is null) channel.Left.Add(player);
        Leave(player);
        return new SCSceneVoiceExit { ChannelUid = channel?.Uid ?? "" };
    }

    public override void OnLeaving(Scene scene, Player player) => Leave(player);

    public override void Describe(Scene scene, SCRoomSceneJoin join) =>
        join.Channels.Add(channels.Values.Where(channel => channel.Scene == scene).Select(channel => channel.Describe()));

    internal override bool MayHear(Player player, string room) => channels.GetValueOrDefault(room)?.Members.Contains(player) == true;

    /// <summary>All talks that are going on.</summary>
    internal IEnumerable<VoiceChannel> All => channels.Values;

    /// <summary>All who are in somebody's talk, and that one.</summary>
    internal IReadOnlyList<Player> MembersWith(Player player) => Of(player)?.Members ?? [];

    /// <summary>The players with whom somebody talks.</summary>
    internal IReadOnlyList<Player> FriendsOf(Player player) =>
        Of(player)?.Members.FindAll(member => member != player && IsHuman(member)) ?? [];

    /// <summary>Somebody talks with players, and with none of these.</summary>
    internal bool IsWithOthers(Player player, IEnumerable<Player> company) =>
        FriendsOf(player) is { Count: > 0 } friends && !friends.Intersect(company).Any();

    /// <summary>Whether two talk with each other.</summary>
    internal bool ShareChannel(Player one, Player other) => Of(one) is { } channel && channel == Of(other);

    private static bool IsInReach(Player player, Player? other, VoiceChannel? channel) =>
        (other is not null && Distance(player, other) < Widest)
        || (channel is not null
            && (Vector3.Distance(player.Position, channel.Place) < Widest
                || channel.Members.Exists(member => Distance(player, member) < Widest)));

    private static bool IsLost(VoiceChannel channel, Player member) =>
        IsHuman(member)
            && channel.Members.Count > 1
            && channel.Members.TrueForAll(other => other == member || Distance(member, other) > Lost);

    private VoiceChannel? Of(Player player) => channels.Values.FirstOrDefault(channel => channel.Members.Contains(player));

    /// <summary>Asks somebody into the talk. A player's client comes by itself, a resident after a moment.</summary>
    private void Call(VoiceChannel channel, Player other)
    {
        other.Push("room.voice.join_push", new SCSceneVoiceJoin { Channel = channel.Describe() });
        if (other is not Resident resident) return;
        Server.Clock.After(TimeSpan.FromSeconds(1), () =>
        {
            if (channel.Members.Count == 0 || resident.Scene != channel.Scene || Of(resident) is not null) return;
            Add(channel, resident);
        });
    }

    /// <summary>A resident comes along with a player, who may already talk with others: then they join in.</summary>
    internal void Join(Resident resident, Player player)
    {
        if (Of(player) is not { } channel) return;
        if (channel.Members.Contains(resident)) Tell(channel, resident);
        else if (!channel.Members.Exists(member => Server.Get<PlayerInteractions>().BlockedWith(member).Contains(resident.Uid)))
        {
            Leave(resident);
            Add(channel, resident);
        }
    }

    internal void Add(VoiceChannel channel, Player player)
    {
        channel.Members.Add(player);
        channel.Left.Remove(player);
        Tell(channel, player);
    }

    /// <summary>A resident who goes off with some leaves the talk with others.</summary>
    internal void GoOff(Resident resident, IReadOnlyList<Player> company)
    {
        if (Of(resident)?.Members.Exists(member => member is not Resident && !company.Contains(member)) == true) Leave(resident);
    }

    /// <summary>Parts a player and whom they want to hear nothing of.</summary>
    internal void Part(Player player, Player blocked)
    {
        if (Of(blocked) is not { } channel || !channel.Members.Contains(player)) return;
        // Who has only just joined the others doesn't part them.
        SendOff(channel, channel.Members is [_, _, .., var last] && last == player ? player : blocked);
    }

    private void SendOff(VoiceChannel channel, Player member)
    {
        member.Push("room.voice.exit_push", new SCSceneVoiceExit { ChannelUid = channel.Uid });
        Leave(member);
    }

    internal void Leave(Player player)
    {
        if (Of(player) is not { } channel) return;
        channel.Members.Remove(player);
        Server.Get<VoiceRooms>().Remove(player, channel.Uid);
        // Alone, nobody talks.
        if (channel.Members is [var last])
        {
            channel.Members.Clear();
            last.Push("room.voice.exit_push", new SCSceneVoiceExit { ChannelUid = channel.Uid });
        }
        if (channel.Members.Count == 0) channels.Remove(channel.Uid);
        Tell(channel, player);
    }

    /// <summary>Tells the members who they are now, and the scene where people talk.</summary>
    private static void Tell(VoiceChannel channel, Player except)
    {
        foreach (var member in channel.Members)
            if (member != except) member.Push("room.voice.update", new SCSceneVoiceUpdate { Channel = channel.Describe(member) });
        PushToScene(channel);
    }

    private static void PushToScene(VoiceChannel channel) =>
        channel.Scene.Push(new SceneFrame { Channels = { channel.Describe() } });

    private static float Distance(Player one, Player other) => Vector3.Distance(one.Position, other.Position);
}
