using DefProto;

namespace Server;

/// <summary>Moves players to the voice channel of the players next to them.</summary>
public sealed partial class VoiceChannels
{
    private const float TalkDistance = 3;

    /// <summary>Players leave a voice channel when all other members are further away than this, in units.</summary>
    internal const float LeaveDistance = 8;

    /// <summary>How far a voice channel has to move before clients are told its new position, in units.</summary>
    private const float PositionUpdateDistance = 1;

    /// <summary>Players who stood next to members of another voice channel when this was last checked.</summary>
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

    /// <summary>Returns whether a player can talk to others nearby. Contest teams and some rides have voice rooms of their own.</summary>
    private bool CanTalkNearby(Player player) => Server.Get<Contests>().FindTeam(player) is null
        && Server.Get<Facilities>().FindRide(player.Scene!, player)?.Kind
            is not (FacilityType.TtrainStation or FacilityType.TferrisWheel or FacilityType.TpopUpBucket or FacilityType.Tboat);

    /// <summary>Moves a voice channel to its first human member who is still near another member.</summary>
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
        // Once players have walked away, forget that they left on purpose, so that they can join again.
        foreach (var channel in channels.Values)
            channel.LeftOnPurpose.RemoveWhere(
                player => !channel.Members.Exists(member => AreNearEnoughToTalk(player, member)) || !CanTalkNearby(player));
        foreach (var channel in channels.Values)
        {
            foreach (var player in channel.Members.Where(IsHuman))
            {
                if (!CanTalkNearby(player) || FindBetterChannel(channel, player) is not { } betterChannel
                    || !playersNearOtherChannel.Add(player)
                    || !before.Contains(player))
                    continue;
                playersNearOtherChannel.Remove(player);
                player.Push("room.voice.exit_push", new SCSceneVoiceExit { ChannelUid = channel.Uid });
                player.Push("room.voice.join_push", new SCSceneVoiceJoin { Channel = betterChannel.ToMessage() });
            }
        }
    }

    /// <summary>Returns a nearby voice channel with more human players, or an older one with equally many. Null if there is none.</summary>
    private VoiceChannel? FindBetterChannel(VoiceChannel currentChannel, Player player)
    {
        var currentCount = currentChannel.Members.Count(IsHuman);
        HashSet<long>? blocked = null;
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
            blocked ??= Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player);
            if (!other.Members.Exists(member => blocked.Contains(member.Uid))) return other;
        }
        return null;
    }
}
