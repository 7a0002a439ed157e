using DefProto;

namespace Server;

/// <summary>Moves players to the voice channel of the players next to them.</summary>
public sealed partial class VoiceChannels
{
    private const float TalkDistance = 3;

    /// <summary>Distance from all other members at which a player leaves a voice channel, in units.</summary>
    internal const float LeaveDistance = 8;

    /// <summary>How far a voice channel has to move before clients are told its new position, in units.</summary>
    private const float PositionUpdateDistance = 1;

    /// <summary>Players who were next to members of another voice channel at the last check.</summary>
    private HashSet<Player> playersNearOtherChannel = [];

    private static bool IsHuman(Player player) => player is not Resident;

    /// <summary>Returns whether two players are close enough to talk. On the carousel, the distance doesn't matter.</summary>
    private bool AreNearEnoughToTalk(Player one, Player other) => one.Scene is { } scene && scene == other.Scene
        && (GetDistance(one, other) < TalkDistance
            || (Server.Get<Carousel>().IsUsedBy(scene, one) && Server.Get<Carousel>().IsUsedBy(scene, other)));

    /// <summary>Returns the nearest human player with whom a player can talk, or null.</summary>
    private Player? FindNearestHuman(Player player)
    {
        var blocked = Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player);
        return player.Scene?.Players.Where(
            other => other != player && IsHuman(other) && AreNearEnoughToTalk(player, other) && CanTalkNearby(other) && !IsBlocked(other))
            .MinBy(other => GetDistance(player, other));

        bool IsBlocked(Player other) =>
            FindChannel(other)?.Members.Exists(member => blocked.Contains(member.Uid)) ?? blocked.Contains(other.Uid);
    }

    /// <summary>
    /// Returns whether a player can talk to others nearby. Contests and some rides have voice rooms of their own. Players who leave a
    /// contest early stay in their team until it's over.
    /// </summary>
    private bool CanTalkNearby(Player player) => (!Contests.IsContestScene(player.Scene) || !Server.Get<Contests>().HasVoiceRoom(player))
        && Server.Get<Facilities>().FindRide(player.Scene!, player)?.Kind
            is not (FacilityType.TtrainStation or FacilityType.TferrisWheel or FacilityType.TpopUpBucket or FacilityType.Tboat);

    /// <summary>Moves the centre of a voice channel to a human member who is near another member.</summary>
    private static void MoveChannelToMembers(VoiceChannel channel)
    {
        var first = channel.Members.Find(player => IsHuman(player) && !IsAlone(player)) ?? channel.Members.Find(IsHuman);
        if (first is null || Vector3.Distance(first.Position, channel.Position) < PositionUpdateDistance) return;
        channel.Position = first.Position;
        PushChannelToScene(channel);

        bool IsAlone(Player player) => !channel.Members.Exists(other => other != player && GetDistance(player, other) < LeaveDistance);
    }

    /// <summary>Moves players to another voice channel when they have stood next to its members for a moment.</summary>
    private void MergeNearbyChannels()
    {
        var before = playersNearOtherChannel;
        playersNearOtherChannel = [];
        // Players who left on purpose can join again once they have walked away.
        foreach (var channel in channels.Values)
            channel.LeftOnPurpose.RemoveWhere(
                player => !channel.Members.Exists(member => AreNearEnoughToTalk(player, member)) || !CanTalkNearby(player));
        foreach (var channel in channels.Values)
        {
            foreach (var player in channel.Members.Where(IsHuman))
            {
                if (!CanTalkNearby(player) || FindBetterChannel(channel, player) is not { } betterChannel
                    || !playersNearOtherChannel.Add(player)
                    || !before.Contains(player)
                    || !moveLimit.TryUse(player.Uid))
                    continue;
                playersNearOtherChannel.Remove(player);
                player.Push("room.voice.exit_push", new SCSceneVoiceExit { ChannelUid = channel.Uid });
                player.Push("room.voice.join_push", new SCSceneVoiceJoin { Channel = betterChannel.ToMessage() });
            }
        }
    }

    /// <summary>
    /// Returns a nearby voice channel with more human players, or null. If two channels have equally many, the older one is better. Tells
    /// the player if a block keeps them from changing to it.
    /// </summary>
    private VoiceChannel? FindBetterChannel(VoiceChannel currentChannel, Player player)
    {
        var currentCount = currentChannel.Members.Count(IsHuman);
        // Read these lists only once, because there may be many other voice channels nearby.
        List<(Player Member, HashSet<long> Blocked, ICollection<long> BlockedByThem)>? blocks = null;
        Func<Player, Relationship>? getRelationship = null;
        foreach (var other in channels.Values)
        {
            if (other == currentChannel
                || other.Scene != currentChannel.Scene
                || other.LeftOnPurpose.Contains(player)
                || !other.Members.Exists(
                    member => IsHuman(member) && AreNearEnoughToTalk(player, member) && CanTalkNearby(member)
                        && !currentChannel.LeftOnPurpose.Contains(member)))
                continue;
            var otherCount = other.Members.Count(IsHuman);
            if (otherCount < currentCount || (otherCount == currentCount && other.Number > currentChannel.Number)) continue;
            var interactions = Server.Get<PlayerInteractions>();
            blocks ??= [.. currentChannel.Members.Where(IsHuman).Select(
                member => (member, interactions.FindPlayersBlockedEitherWay(member), interactions.FindPlayersBlockedBy(member.Uid)))];
            var separated = blocks.FindAll(one => other.Members.Exists(member => one.Blocked.Contains(member.Uid)));
            if (separated.Find(one => one.Member == player) is { Member: not null } own)
            {
                if (MakeRoom(other, player, own.Blocked) is null)
                    ExplainSeparation(player, other.Members.Find(member => own.Blocked.Contains(member.Uid))!, other.Members);
                continue;
            }
            var distant = currentChannel.Members.FindAll(member => IsHuman(member) && !AreNearEnoughToTalk(player, member)
                && !other.Members.Exists(neighbour => AreNearEnoughToTalk(member, neighbour)));
            if (separated.Count == 0 && distant.Count == 0) return other;
            // Don't leave someone behind who can't follow because of a block or the distance, unless the player knows one of the others
            // better. For companions who have blocked someone there, it's enough to know one of the others equally well.
            getRelationship ??= Server.Get<Relationships>().GetRelationshipLookup(player);
            var best = other.Members.Where(IsHuman).Max(getRelationship);
            if (distant.Exists(member => getRelationship(member) >= best)) continue;
            if (separated.Count == 0) return other;
            if (best > Relationship.None && separated.TrueForAll(one => getRelationship(one.Member) < best
                || (getRelationship(one.Member) == best && other.Members.Exists(member => one.BlockedByThem.Contains(member.Uid)))))
                return other;
        }
        return null;
    }
}
