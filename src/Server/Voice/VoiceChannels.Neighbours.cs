using DefProto;

namespace Server;

/// <summary>Players who stand side by side talk with each other, whoever came along with them.</summary>
public sealed partial class VoiceChannels
{
    private const float EarShot = 3;

    /// <summary>Whoever is farther from all others of a talk leaves it.</summary>
    internal const float Farewell = 8;

    /// <summary>A talk is told where it is when it has gone on so far.</summary>
    private const float Stride = 1;

    /// <summary>Those who stood beside somebody of another talk the last time.</summary>
    private HashSet<Player> apart = [];

    private static bool IsHuman(Player player) => player is not Resident;

    /// <summary>Those on the carousel are together, from whichever side they got on.</summary>
    private bool AreNear(Player one, Player other) => one.Scene is { } scene && scene == other.Scene
        && (Distance(one, other) < EarShot || (Server.Get<Carousel>().Holds(scene, one) && Server.Get<Carousel>().Holds(scene, other)));

    /// <summary>The player next to somebody who would talk with a resident: people come first.</summary>
    private Player? FindGuestNear(Player player)
    {
        var blocked = Server.Get<PlayerInteractions>().BlockedWith(player);
        return player.Scene?.Players.Where(
            other => other != player && IsHuman(other) && AreNear(player, other) && IsOutsideContest(other) && !IsBlocked(other))
            .MinBy(other => Distance(player, other));

        bool IsBlocked(Player other) => Of(other)?.Members.Exists(member => blocked.Contains(member.Uid)) ?? blocked.Contains(other.Uid);
    }

    /// <summary>The teams of a contest keep to themselves, and so do those in a cabin or a boat.</summary>
    private bool IsOutsideContest(Player player) => Server.Get<Contests>().FindTeam(player) is null
        && Server.Get<Facilities>().FindRide(player.Scene!, player)?.Kind
            is not (FacilityType.TtrainStation or FacilityType.TferrisWheel or FacilityType.TpopUpBucket or FacilityType.Tboat);

    /// <summary>A talk is where the first of its players is who has not walked off alone.</summary>
    private static void GoAlong(VoiceChannel channel)
    {
        var first = channel.Members.Find(player => IsHuman(player) && !IsAlone(player)) ?? channel.Members.Find(IsHuman);
        if (first is null || Vector3.Distance(first.Position, channel.Place) < Stride) return;
        channel.Place = first.Position;
        PushToScene(channel);

        bool IsAlone(Player player) => !channel.Members.Exists(other => other != player && Distance(player, other) < Farewell);
    }

    /// <summary>Calls players over to the talk of whoever they have stood next to for a moment.</summary>
    private void BringTogether()
    {
        var before = apart;
        apart = [];
        // Whoever left it for a ride comes back to it.
        foreach (var channel in channels.Values)
            channel.Left.RemoveWhere(player => !channel.Members.Exists(member => AreNear(player, member)) || !IsOutsideContest(player));
        foreach (var channel in channels.Values)
        {
            foreach (var player in channel.Members.Where(IsHuman))
            {
                if (!IsOutsideContest(player) || FindTalkBeside(channel, player) is not { } talk || !apart.Add(player)
                    || !before.Contains(player))
                    continue;
                apart.Remove(player);
                player.Push("room.voice.exit_push", new SCSceneVoiceExit { ChannelUid = channel.Uid });
                player.Push("room.voice.join_push", new SCSceneVoiceJoin { Channel = talk.Describe() });
            }
        }
    }

    /// <summary>The other talk that a player should be in: of two, the one with more players, or else the older one.</summary>
    private VoiceChannel? FindTalkBeside(VoiceChannel own, Player player)
    {
        var guests = own.Members.Count(IsHuman);
        HashSet<long>? blocked = null;
        foreach (var other in channels.Values)
        {
            if (other == own
                || other.Scene != own.Scene
                || other.Left.Contains(player)
                || !other.Members.Exists(
                    member => IsHuman(member) && AreNear(player, member) && IsOutsideContest(member) && !own.Left.Contains(member)))
                continue;
            var others = other.Members.Count(IsHuman);
            if (others < guests || (others == guests && other.Number > own.Number)) continue;
            blocked ??= Server.Get<PlayerInteractions>().BlockedWith(player);
            if (!other.Members.Exists(member => blocked.Contains(member.Uid))) return other;
        }
        return null;
    }
}
