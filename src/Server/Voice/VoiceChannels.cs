using DefProto;

namespace Server;

/// <summary>Manages the voice channels in which players and residents talk while they stand near each other.</summary>
public sealed partial class VoiceChannels : Feature
{
    /// <summary>Maximum distance from which a player can join a voice channel, in units. Players in a duel stand 10 units apart.</summary>
    private const float MaxJoinDistance = 15;

    /// <summary>The server removes members when all others are further away than this, in units. Clients usually leave earlier.</summary>
    private const float MaxMemberDistance = 30;

    internal static readonly TimeSpan StepTime = TimeSpan.FromSeconds(0.4);

    private static readonly TimeSpan DistanceCheckInterval = TimeSpan.FromSeconds(3);

    /// <summary>
    /// Limits how often a player can join a voice channel. Each time, the others' clients wait before they join one themselves.
    /// </summary>
    private readonly RateLimit<long> joinLimit;

    /// <summary>
    /// Limits how often players are moved to larger voice channels. Otherwise, guests could separate friends by opening one after the
    /// other.
    /// </summary>
    private readonly RateLimit<long> moveLimit;

    /// <summary>Limits how often players are told with whom they can't talk.</summary>
    private readonly RateLimit<long> explanationLimit;

    private readonly Dictionary<string, VoiceChannel> channels = [];
    private long lastChannelNumber;

    /// <summary>Members who were too far away at the last check. They are removed if they are still too far away at the next one.</summary>
    private List<Player> distantPlayers = [];

    public VoiceChannels(ParkServer server) : base(server)
    {
        joinLimit = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(5), atOnce: 6);
        moveLimit = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(20), atOnce: 2);
        explanationLimit = new RateLimit<long>(server.Clock, TimeSpan.FromMinutes(1), atOnce: 1);
        server.Clock.RunEvery(StepTime, () =>
        {
            MergeNearbyChannels();
            foreach (var channel in channels.Values) MoveChannelToMembers(channel);
        });
        server.Clock.RunEvery(DistanceCheckInterval, () =>
        {
            var before = distantPlayers;
            distantPlayers = [.. channels.Values.SelectMany(channel => channel.Members.Where(member => IsTooFarAway(channel, member)))];
            foreach (var player in distantPlayers.Intersect(before))
                if (FindChannel(player) is { } channel) RemoveMember(channel, player);
        });
    }

    [Route("room.voice.join")]
    public SCSceneVoiceJoin JoinChannel(Player player, Scene scene, CSSceneVoiceJoin request)
    {
        var other = request.PlayerUid != 0 ? scene.Find(request.PlayerUid) : null;
        var resident = other as Resident;
        if (resident is not null && FindNearestHuman(player) is { } guest) other = guest;
        var channel = other is not null ? FindChannel(other) : channels.GetValueOrDefault(request.ChannelUid);
        if (channel is not null ? channel.Scene != scene : other is null
            || other == player
            || (other is Resident ? Server.Get<Contests>().IsInGame(other) : !CanTalkNearby(other)))
            return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.Invalid };
        if (!IsNearEnoughToJoin(player, other, channel)) return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.Invalid };
        var blocked = Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player);
        var members = channel?.Members ?? [other!];
        if (members.Find(member => blocked.Contains(member.Uid)) is { } separated)
        {
            other = channel is not null ? MakeRoom(channel, player, blocked) : null;
            if (other is null)
            {
                ExplainSeparation(player, separated, members);
                // Let the player talk to someone else nearby, because their client would ask for the same person again.
                other = FindNearestHuman(player);
                if (other is null) return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.Invalid };
            }
            channel = FindChannel(other);
        }
        if (channel?.Members.Contains(player) == true)
            return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.HasBeenIn, Channel = channel.ToMessage(player) };
        if (!joinLimit.TryUse(player.Uid)) return new SCSceneVoiceJoin { Code = SCSceneVoiceJoin.Types.Code.Invalid };
        LeaveChannel(player);
        if (channel is null)
        {
            channel = new VoiceChannel(Guid.NewGuid().ToString("N"), ++lastChannelNumber, scene, (player.Position + other!.Position) / 2);
            channels.Add(channel.Uid, channel);
            InviteToChannel(channel, other);
        }
        if (resident is not null && resident != other) InviteToChannel(channel, resident);
        AddMember(channel, player);
        return new SCSceneVoiceJoin { Channel = channel.ToMessage(player) };
    }

    [Route("room.voice.exit")]
    public SCSceneVoiceExit ExitChannel(Player player, CSSceneVoiceExit request)
    {
        var channel = FindChannel(player);
        // Clients also leave before they move to a better voice channel. This doesn't count as leaving on purpose.
        if (channel is not null && FindBetterChannel(channel, player) is null) channel.LeftOnPurpose.Add(player);
        LeaveChannel(player);
        return new SCSceneVoiceExit { ChannelUid = channel?.Uid ?? "" };
    }

    public override void OnLeaving(Scene scene, Player player) => LeaveChannel(player);

    public override void AddDetails(Scene scene, SCRoomSceneJoin join) =>
        join.Channels.Add(channels.Values.Where(channel => channel.Scene == scene).Select(channel => channel.ToMessage()));

    internal override bool CanJoinVoiceRoom(Player player, string room) =>
        channels.GetValueOrDefault(room)?.Members.Contains(player) == true;

    internal IEnumerable<VoiceChannel> All => channels.Values;

    /// <summary>Returns everyone in a player's voice channel, including the player.</summary>
    internal IReadOnlyList<Player> GetChannelMembers(Player player) => FindChannel(player)?.Members ?? [];

    /// <summary>Returns the other human players in a player's voice channel.</summary>
    internal IReadOnlyList<Player> GetOtherHumanMembers(Player player) =>
        FindChannel(player)?.Members.FindAll(member => member != player && IsHuman(member)) ?? [];

    /// <summary>Returns whether someone is talking to human players, none of whom are in the group.</summary>
    internal bool IsTalkingToOthers(Player player, IEnumerable<Player> group) =>
        GetOtherHumanMembers(player) is { Count: > 0 } friends && !friends.Intersect(group).Any();

    internal bool AreInSameChannel(Player one, Player other) => FindChannel(one) is { } channel && channel == FindChannel(other);

    private static bool IsNearEnoughToJoin(Player player, Player? other, VoiceChannel? channel) =>
        (other is not null && GetDistance(player, other) < MaxJoinDistance)
        || (channel is not null
            && (Vector3.Distance(player.Position, channel.Position) < MaxJoinDistance
                || channel.Members.Exists(member => GetDistance(player, member) < MaxJoinDistance)));

    private static bool IsTooFarAway(VoiceChannel channel, Player member) =>
        IsHuman(member)
            && channel.Members.Count > 1
            && channel.Members.TrueForAll(other => other == member || GetDistance(member, other) > MaxMemberDistance);

    private VoiceChannel? FindChannel(Player player) => channels.Values.FirstOrDefault(channel => channel.Members.Contains(player));

    /// <summary>Invites someone to a voice channel. Players' clients accept automatically, and residents join after a second.</summary>
    private void InviteToChannel(VoiceChannel channel, Player invitee)
    {
        invitee.Push("room.voice.join_push", new SCSceneVoiceJoin { Channel = channel.ToMessage() });
        if (invitee is not Resident resident) return;
        Server.Clock.RunAfter(TimeSpan.FromSeconds(1), () =>
        {
            if (channel.Members.Count == 0 || resident.Scene != channel.Scene || FindChannel(resident) is not null) return;
            AddMember(channel, resident);
        });
    }

    /// <summary>Adds a resident to a player's voice channel, unless one of its members has blocked the resident.</summary>
    internal void AddResident(Resident resident, Player player)
    {
        if (FindChannel(player) is not { } channel) return;
        if (channel.Members.Contains(resident)) PushMembers(channel, resident);
        else if (!channel.Members.Exists(
            member => Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(member).Contains(resident.Uid)))
        {
            LeaveChannel(resident);
            AddMember(channel, resident);
        }
    }

    internal void AddMember(VoiceChannel channel, Player player)
    {
        channel.Members.Add(player);
        channel.LeftOnPurpose.Remove(player);
        PushMembers(channel, player);
    }

    /// <summary>Removes a resident from their voice channel if it has human members outside the group.</summary>
    internal void LeaveChannelSharedWithOthers(Resident resident, IReadOnlyList<Player> group)
    {
        if (FindChannel(resident)?.Members.Exists(member => member is not Resident && !group.Contains(member)) == true)
            LeaveChannel(resident);
    }

    /// <summary>Separates two players in a voice channel after one of them has blocked the other.</summary>
    internal void SeparateAfterBlock(Player blocker, Player blocked)
    {
        if (FindChannel(blocked) is not { } channel || !channel.Members.Contains(blocker)) return;
        // In a group, players who block someone whom the others know better have to leave themselves, and so do newcomers. Otherwise,
        // guests could drive the others out.
        var others = channel.Members.FindAll(member => member is not Resident && member != blocker && member != blocked);
        var preference = others.Count == 0 ? 0 : ComparePreference(blocker, blocked, others);
        // The first two members have begun the talk.
        var isNewcomer = channel.Members.IndexOf(blocker) > Math.Max(channel.Members.IndexOf(blocked), 1);
        if (preference < 0 || (preference == 0 && isNewcomer)) SendOff(channel, blocker, blocked, others);
        else SendOff(channel, blocked, blocker, others);
    }

    /// <summary>
    /// Sends off the members whom a newcomer can't talk to, if the others know the newcomer better. Otherwise, a guest could separate two
    /// friends by blocking one and talking to the other. Returns one of those who stay, or null if the newcomer can't join.
    /// </summary>
    private Player? MakeRoom(VoiceChannel channel, Player newcomer, HashSet<long> blocked)
    {
        var others = channel.Members.FindAll(IsHuman);
        var rivals = others.FindAll(member => blocked.Contains(member.Uid));
        if (others.Count == rivals.Count || !rivals.TrueForAll(IsLessWelcome)) return null;
        foreach (var rival in rivals) SendOff(channel, rival, newcomer, others);
        return others.Except(rivals).First();

        // The others include further rivals. Otherwise, a guest who has blocked two friends could drive out both.
        bool IsLessWelcome(Player rival) => ComparePreference(newcomer, rival, others.FindAll(other => other != rival)) > 0;
    }

    /// <summary>
    /// Compares how well the others know two players who can't talk to each other. If friends of the owner are among the others, only they
    /// count, because strangers could have made friends with each other.
    /// </summary>
    private int ComparePreference(Player one, Player other, List<Player> others)
    {
        var judges = others.FindAll(judge => !judge.IsStranger);
        if (judges.Count == 0) judges = others;
        return GetRank(one).CompareTo(GetRank(other));

        // Their own friends come first, then the owner's, and then those with whom they have played.
        (Relationship, bool, Relationship) GetRank(Player player) => (
            judges.Max(Server.Get<Relationships>().GetLastingRelationshipLookup(player)),
            !player.IsStranger,
            judges.Max(Server.Get<Relationships>().GetRelationshipLookup(player)));
    }

    private void SendOff(VoiceChannel channel, Player leaver, Player remaining, List<Player> others)
    {
        ExplainSeparation(leaver, remaining, others);
        RemoveMember(channel, leaver);
    }

    /// <summary>
    /// Tells a player with whom they can't talk because of a block, if that keeps them from talking to others, too. Otherwise, guests could
    /// separate friends, and nobody would know who does it.
    /// </summary>
    private void ExplainSeparation(Player player, Player other, List<Player> members)
    {
        if (!explanationLimit.IsUseAllowed(player.Uid)) return;
        var blocked = Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player);
        if (members.Exists(member => IsHuman(member) && !blocked.Contains(member.Uid)) && explanationLimit.TryUse(player.Uid))
            Notices.ShowToast(player, $"{other.Name}也在这里聊天，你们俩不能一起说话");
    }

    private void RemoveMember(VoiceChannel channel, Player member)
    {
        member.Push("room.voice.exit_push", new SCSceneVoiceExit { ChannelUid = channel.Uid });
        LeaveChannel(member);
    }

    internal void LeaveChannel(Player player)
    {
        if (FindChannel(player) is not { } channel) return;
        channel.Members.Remove(player);
        Server.Get<VoiceRooms>().RemoveMember(player, channel.Uid);
        // Close the voice channel when only one member is left.
        if (channel.Members is [var last])
        {
            channel.Members.Clear();
            last.Push("room.voice.exit_push", new SCSceneVoiceExit { ChannelUid = channel.Uid });
        }
        if (channel.Members.Count == 0) channels.Remove(channel.Uid);
        PushMembers(channel, player);
    }

    /// <summary>Tells the other members, and everyone in the scene, who is in a voice channel now.</summary>
    private static void PushMembers(VoiceChannel channel, Player except)
    {
        foreach (var member in channel.Members)
            if (member != except) member.Push("room.voice.update", new SCSceneVoiceUpdate { Channel = channel.ToMessage(member) });
        PushChannelToScene(channel);
    }

    private static void PushChannelToScene(VoiceChannel channel) =>
        channel.Scene.PushFrame(new SceneFrame { Channels = { channel.ToMessage() } });

    private static float GetDistance(Player one, Player other) => Vector3.Distance(one.Position, other.Position);
}
