using DefProto;
using Engine;

namespace Server;

/// <summary>Lets residents walk with the players whom they are talking to.</summary>
public sealed class Companions : Feature
{
    /// <summary>Distance at which a resident stops following a player and leaves the voice channel, in units.</summary>
    private const float MaxFollowDistance = 30;

    /// <summary>How far from a player a resident stands, in units.</summary>
    private const float ArmLength = 1.5f;
    private const float ArrivalDistance = 0.4f;

    /// <summary>Residents don't join a voice channel that already has this many members.</summary>
    private const int MaxMembers = 4;

    private const float JoinDistance = 2.5f;

    /// <summary>Average number of updates before a nearby resident joins the voice channel.</summary>
    private const int AverageJoinSteps = 12;

    /// <summary>How far a resident may look away from a player before turning back, in degrees.</summary>
    private const float MaxLookAngle = 30;

    private const float FastestWalk = 4.5f;

    /// <summary>How many seconds ahead residents predict a walking player's position, so that they don't lag behind.</summary>
    private const float PredictionTime = 0.9f;

    /// <summary>How long residents leave a player alone after the player has turned one of them down.</summary>
    private static readonly TimeSpan AvoidanceTime = TimeSpan.FromMinutes(5);

    /// <summary>Players who turn down a resident may add "maybe next time". For this long, their words don't attract residents.</summary>
    private static readonly TimeSpan RefusalTime = TimeSpan.FromSeconds(30);

    private readonly VoiceChannels channels;

    /// <summary>The time until which residents leave a player alone, by the player's uid.</summary>
    private readonly Dictionary<long, DateTimeOffset> avoidedUntil = [];

    public Companions(ParkServer server) : base(server)
    {
        channels = server.Get<VoiceChannels>();
        server.Clock.RunEvery(VoiceChannels.StepTime, () => channels.All, UpdateResidents);
    }

    public override void OnLogout(Player player) => avoidedUntil.Remove(player.Uid);

    /// <summary>Keeps residents from following a player for a few minutes.</summary>
    internal void KeepResidentsAway(Player player) => avoidedUntil[player.Uid] = Server.Clock.Now + AvoidanceTime;

    /// <summary>Lets residents follow a player again at once.</summary>
    internal void LetResidentsFollow(Player player) => avoidedUntil.Remove(player.Uid);

    /// <summary>Lets residents follow a player again after the player has talked to one of them.</summary>
    internal void OnPlayerSpoke(Player player)
    {
        if (avoidedUntil.TryGetValue(player.Uid, out var until) && until - Server.Clock.Now < AvoidanceTime - RefusalTime)
            LetResidentsFollow(player);
    }

    /// <summary>Returns whether residents are leaving a player alone at the moment.</summary>
    internal bool IsAvoidedByResidents(Player player) => avoidedUntil.TryGetValue(player.Uid, out var until) && until > Server.Clock.Now;

    private void UpdateResidents(VoiceChannel channel)
    {
        AddNearbyResident(channel);
        foreach (var resident in channel.Members.OfType<Resident>().Where(resident => resident is { IsOccupied: false, Errand: null })
            .ToArray())
            FollowPlayer(channel, resident);
    }

    /// <summary>Sometimes lets a nearby resident join the voice channel.</summary>
    private void AddNearbyResident(VoiceChannel channel)
    {
        if (channel.Members.Count >= MaxMembers || Server.Random.Next(AverageJoinSteps) > 0 || channel.Members.Exists(IsAvoidedByResidents))
            return;
        if (channel.Members.Find(member => member is not Resident) is not { Transform.Speed: 0 } friend) return;
        var newMember = channel.Scene.Players.OfType<Resident>().FirstOrDefault(
            resident => resident.Errand is null
                && GetDistance(resident, friend) < JoinDistance
                && !channel.Members.Contains(resident)
                && Server.Get<Residents>().WouldJoinUnasked(resident, channel.Members));
        if (newMember is not null) channels.AddMember(channel, newMember);
    }

    private void FollowPlayer(VoiceChannel channel, Resident resident)
    {
        // Prefer players who stay with others, because a player who walks away alone should leave the voice channel.
        var friends = channel.Members.FindAll(member => member is not Resident);
        var friend = friends.MinBy(friend => (
            !friends.Exists(other => other != friend && GetDistance(friend, other) < VoiceChannels.LeaveDistance),
            GetDistance(friend, resident)));
        if (friend is null || GetDistance(friend, resident) > MaxFollowDistance || Server.Get<Contests>().IsInGame(resident))
        {
            channels.LeaveChannel(resident);
            return;
        }
        // Don't follow players who want to be left alone, unless a player has asked this resident to come along.
        if (resident.PromisedPlayer is null && friends.Exists(IsAvoidedByResidents))
        {
            if (GetDistance(friend, resident) > VoiceChannels.LeaveDistance) channels.LeaveChannel(resident);
            return;
        }
        // Keep the resident from strolling away in the middle of the conversation.
        Server.Get<Residents>().DelayNextDecision(resident);
        if (IsApproaching(friend, resident))
        {
            StopBesidePlayer(channel, resident, friend);
            return;
        }
        // Keep away from players who are fighting a duel.
        if (friends.Exists(Server.Get<Duels>().IsInDuel)) return;
        var others = channel.Scene.GetStandingPoses(resident);
        var isBeside = GetDistance(friend, resident) < ArmLength * 2 && !friend.StandingPose.IsCameraBlockedBy(resident.Position);
        var company = channel.Members.Where(member => member != resident).Select(member => member.StandingPose).ToList();
        if (resident.Goal is null && isBeside
            && StandingPlaces.IsFreeAndVisible(resident.Position, others) && StandingPlaces.IsVisibleToAll(resident.Position, company))
        {
            FacePlayer(channel, resident, friend);
            return;
        }
        // Find a place next to where the player will be when the resident arrives.
        var standingFriend = friend.StandingPose;
        standingFriend =
            standingFriend with { Place = standingFriend.Place + standingFriend.Facing * (friend.Transform.Speed * PredictionTime) };
        var place = StandingPlaces.FindPlaceBeside(channel.Scene.Map.Ground, standingFriend, ArmLength, resident.Position, others);
        if (place is not { } goal || !StandingPlaces.IsFreeAndVisible(goal, others))
        {
            // There is no room beside the player, so walk away to avoid blocking their view.
            if (friend.Transform.Speed == 0) Server.Get<Residents>().WalkAway(resident);
            else StopBesidePlayer(channel, resident, friend);
            return;
        }
        if (Vector3.Distance(goal, resident.Position) < ArrivalDistance)
        {
            StopBesidePlayer(channel, resident, friend);
            return;
        }
        (resident.Goal, resident.Speed) = (goal, Math.Clamp(Vector3.Distance(goal, resident.Position) * 2, ArmLength, FastestWalk));
    }

    /// <summary>Returns whether a player is walking towards a resident. If so, the resident only has to wait.</summary>
    private static bool IsApproaching(Player player, Resident resident) =>
        player.Transform.Speed > 0 && GetDistance(player, resident) > ArmLength * 2
            && Vector3.Dot(player.StandingPose.Facing, Maths.Normalize(resident.Position - player.Position)) > 0.9f;

    private static void StopBesidePlayer(VoiceChannel channel, Resident resident, Player player)
    {
        resident.Goal = null;
        FacePlayer(channel, resident, player);
    }

    /// <summary>Makes a resident stand still and look at a player.</summary>
    private static void FacePlayer(VoiceChannel channel, Resident resident, Player player)
    {
        var yaw = Angle.GetYaw(player.Position - resident.Position);
        if (resident.Transform.Speed == 0 && Math.Abs(MathF.IEEERemainder(resident.Transform.Rotation - yaw, 360)) < MaxLookAngle) return;
        resident.Transform = new PlayerTransform { Position = resident.Transform.Position, Rotation = yaw };
        channel.Scene.MarkMoved(resident);
    }

    private static float GetDistance(Player one, Player other) => Vector3.Distance(one.Position, other.Position);
}
