using DefProto;
using Engine;

namespace Server;

/// <summary>Lets residents invite players to rides, and accompany players who ask them to.</summary>
public sealed class ResidentRideInvitations : Feature
{
    private const int Wheel = 2001;
    private const int Station = 0;
    private const float Reach = 25;
    private const float Earshot = 6;
    private const float ArmLength = 1.5f;

    /// <summary>Maximum number of residents who accompany the same player. The others stay available to other players.</summary>
    private const int MaxCompanions = 5;

    /// <summary>How long a resident accompanies a player who has asked them to come along.</summary>
    private static readonly TimeSpan PromiseTime = TimeSpan.FromMinutes(3);

    /// <summary>How long a resident tries to reach a player before giving up.</summary>
    private static readonly TimeSpan MaxWalkTime = TimeSpan.FromMinutes(1.5);

    /// <summary>Residents don't invite a player if another human player is within this distance, in units.</summary>
    private const float CompanyRange = 20;

    /// <summary>How long new arrivals can look around the park before a resident invites them to a ride.</summary>
    private static readonly TimeSpan FirstInvitationDelay = TimeSpan.FromMinutes(3);

    private static readonly TimeSpan InvitationInterval = TimeSpan.FromMinutes(12);

    /// <summary>How long a player must have been alone before a resident invites them.</summary>
    private static readonly TimeSpan DelayAfterParting = TimeSpan.FromMinutes(1);

    private static readonly TimeSpan InvitationTime = TimeSpan.FromSeconds(25);
    private static readonly TimeSpan AnswerTime = TimeSpan.FromSeconds(4.5);

    private static readonly (FacilityType Kind, int Id, string Words)[] Trips =
    [
        (FacilityType.TferrisWheel, Wheel, "{0}，一起去坐摩天轮吗？"),
        (FacilityType.TtrainStation, Station, "{0}，一起坐小火车吗？"),
        (FacilityType.TferrisWheel, Wheel, "{0}，去摩天轮上看湖吗？"),
        (FacilityType.TtrainStation, Station, "{0}，小火车缺一个人，来吗？"),
    ];

    private readonly Dictionary<long, DateTimeOffset> nextInvitations = [];
    private int? nextTrip;

    public ResidentRideInvitations(ParkServer server) : base(server) =>
        server.Clock.RunEvery(TimeSpan.FromSeconds(15), InviteLonelyPlayers);

    public override void OnJoined(Scene scene, Player player)
    {
        if (player is not Resident) nextInvitations.TryAdd(player.Uid, Server.Clock.Now + FirstInvitationDelay);
    }

    public override void OnLogout(Player player) => nextInvitations.Remove(player.Uid);

    private void InviteLonelyPlayers()
    {
        var now = Server.Clock.Now;
        foreach (var player in Server.Players)
        {
            if (player.Scene is not { Type: "park" } scene || !nextInvitations.TryGetValue(player.Uid, out var due)) continue;
            if (HasHumanCompany(scene, player))
            {
                if (due < now + DelayAfterParting) nextInvitations[player.Uid] = now + DelayAfterParting;
                continue;
            }
            if (now < due || Server.Get<Facilities>().FindRide(scene, player) is not null) continue;
            // Send the resident to the player's side, where they don't block the player's view.
            if (StandingPlaces.FindPlaceBeside(
                scene.Map.Ground, player.StandingPose, ArmLength, player.Position, scene.GetStandingPoses(player)) is { } place)
                Server.Get<Residents>().TrySendNearestResident(scene, place, Reach, resident => InvitePlayer(scene, resident, player));
        }
    }

    /// <summary>
    /// Returns a resident's answer to a player who asks them to come along. If the resident agrees, they join the player.
    /// </summary>
    /// <param name="topic">The ride or game that the player has mentioned, or null.</param>
    internal string AnswerRequest(Player player, Resident resident, Advice.Topic? topic = null)
    {
        var residents = Server.Get<Residents>();
        if (player.Scene is not { IsPublic: true } scene) return "先把这一局玩完，再叫我一声，我就来！";
        if (residents.All.Count(other => other != resident && other.PromisedPlayer == player) >= MaxCompanions)
            return "已经有好几个人陪着你啦，我下次再来！";
        if ((resident.PromisedPlayer ?? player) == player
            && Server.Get<PlayerInteractions>().FindPlayersSharingActivity(resident).Contains(player))
        {
            SendToPlayerAfterActivity(resident, PromiseToAccompany(resident, player), topic);
            return Server.Get<Benches>().IsUsedBy(scene, resident)
                ? "好呀，走！"
                : $"好呀！我{Server.Get<Whereabouts>().GetExcuse(resident, player)}呢，玩完就去！";
        }
        if (!residents.IsAvailable(resident, player)) return $"现在不行，我{Server.Get<Whereabouts>().GetExcuse(resident, player)}，等一会儿好吗？";
        residents.LeaveRide(resident);
        var isHere = SendToPlayer(resident, player, topic);
        return topic is { IsGame: true } ? "好呀！你先进去，我来坐你旁边的位子！"
            : !isHere ? "好呀，我这就来找你！"
            : topic is null ? "好嘞，来啦！"
            : "好呀，走！";
    }

    /// <summary>
    /// Sends a resident to the player whom they have promised to accompany. Returns whether the resident is already beside the player.
    /// </summary>
    private bool SendToPlayer(Resident resident, Player player, Advice.Topic? topic)
    {
        var promise = PromiseToAccompany(resident, player);
        var isHere = resident.Scene == player.Scene && Vector3.Distance(resident.Position, player.Position) < Earshot;
        // Before a mini-game, the resident takes a seat in the lobby instead of walking to the player.
        if (topic is not { IsGame: true })
            Server.Clock.RunAfter(AnswerTime, () => AccompanyPlayer(resident, promise, topic, (isHere ? "" : "我来啦！") + topic?.JoinHint));
        return isHere;
    }

    private (Player Player, DateTimeOffset Until) PromiseToAccompany(Resident resident, Player player)
    {
        var promise = (player, Server.Clock.Now + PromiseTime);
        resident.Promise = promise;
        return promise;
    }

    /// <summary>Waits until a resident has finished their current activity, and then sends them to a player.</summary>
    private void SendToPlayerAfterActivity(Resident resident, (Player Player, DateTimeOffset Until) promise, Advice.Topic? topic) =>
        Server.Clock.RunAfter(TimeSpan.FromSeconds(1), () =>
        {
            if (resident.Promise != promise || resident.PromisedPlayer is not { } player) return;
            var residents = Server.Get<Residents>();
            residents.LeaveRide(resident);
            var mates = Server.Get<PlayerInteractions>().FindPlayersSharingActivity(resident);
            var rideForOne = resident.Occupation is Ride { SingleBoardingId: not null } ride ? ride : null;
            if (!mates.Contains(player)) rideForOne?.RequestExit(resident.Scene!, resident, rideForOne.SingleBoardingId!.Value);
            if (resident.IsOccupied && (rideForOne is not null || mates.All(mate => mate is Resident || mate == player)))
                SendToPlayerAfterActivity(resident, promise, topic);
            else if (residents.TryMakeResidentAvailable(player, resident)) SendToPlayer(resident, player, topic);
        });

    /// <summary>Lets a resident sit or ride beside a player for a few minutes, or until the player gets up.</summary>
    private void SitBesidePlayer(Scene scene, Resident resident, (Player Player, DateTimeOffset Until) promise, CSFacilityStart request)
    {
        Server.Get<Facilities>().StartRideOrInvite(resident, scene, request);
        SendToPlayerAfterActivity(resident, promise, null);
        Server.Clock.RunAfter(PromiseTime, () =>
        {
            if (resident.Promise != promise) return;
            resident.EndPromise();
            Server.Get<Facilities>().RemoveFromRide(resident);
        });
    }

    /// <summary>Ends a resident's promise to accompany a player. Returns what the resident says.</summary>
    internal static string CancelPromise(Resident resident)
    {
        resident.EndPromise();
        return "好呀，那下次再一起玩！";
    }

    /// <summary>Sends a resident to a player, and keeps them at the player's side until their promise ends.</summary>
    /// <param name="greeting">What the resident says on arrival, unless they invite the player to a ride.</param>
    /// <param name="hasMet">Whether the resident has already reached the player.</param>
    private void AccompanyPlayer(
        Resident resident, (Player Player, DateTimeOffset Until) promise, Advice.Topic? topic, string greeting, bool hasMet = false)
    {
        var player = promise.Player;
        if (resident.Promise != promise
            || resident.PromisedPlayer != player
            || Server.Clock.Now > (hasMet ? promise.Until : promise.Until - PromiseTime + MaxWalkTime)
            || player.Scene is not { IsPublic: true } scene
            || !Server.Get<Residents>().IsAvailable(resident, player)) return;
        var residents = Server.Get<Residents>();
        if (resident.Scene != scene) residents.MoveToScene(resident, scene);
        var reach = hasMet && player.Transform.Speed == 0 ? ArmLength * 2 : Earshot;
        // If the player is on a ride, the resident gets on as well.
        if (hasMet && Server.Get<Facilities>().FindRide(scene, player)?.CreateRequestToFollowPlayer(scene) is { } request)
        {
            SitBesidePlayer(scene, resident, promise, request);
            return;
        }
        if (Vector3.Distance(resident.Position, player.Position) < reach)
        {
            if (!hasMet) OnPlayerReached(scene, resident, player, topic, greeting);
            if (Server.Get<Benches>().CreateRequestToSitBeside(scene, player) is { } seat)
            {
                SitBesidePlayer(scene, resident, promise, seat);
                return;
            }
            residents.DelayNextDecision(resident, InvitationTime);
            hasMet = true;
        }
        // Skip residents in the player's voice channel, because they already follow the player.
        else if (!Server.Get<VoiceChannels>().AreInSameChannel(resident, player)
            && StandingPlaces.FindPlaceBeside(
                scene.Map.Ground, player.StandingPose, ArmLength, resident.Position, scene.GetStandingPoses(resident)) is { } place)
            residents.WalkTo(resident, place, Residents.Run);
        Server.Clock.RunAfter(TimeSpan.FromSeconds(1), () => AccompanyPlayer(resident, promise, topic, greeting, hasMet));
    }

    private void OnPlayerReached(Scene scene, Resident resident, Player player, Advice.Topic? topic, string greeting)
    {
        Residents.FacePoint(resident, player.Position);
        Server.Get<VoiceChannels>().AddResident(resident, player);
        var trip = Array.Find(Trips, trip => trip.Kind == topic?.Ride);
        if (trip.Words is not null && TryInviteToRide(scene, resident, player, trip)) return;
        if (greeting.Length > 0)
            Server.Get<Chat>().Say(resident, $"{player.Name}，{greeting}", CSSceneChat.Types.Type.Scene, addressee: player);
    }

    private static bool HasHumanCompany(Scene scene, Player player) => scene.Players.Any(
        other => other != player && other is not Resident && Vector3.Distance(other.Position, player.Position) < CompanyRange);

    private void InvitePlayer(Scene scene, Resident resident, Player player)
    {
        if (player.Scene != scene
            || Vector3.Distance(player.Position, resident.Position) > Earshot
            || HasHumanCompany(scene, player)
            || Server.Get<Invitations>().Has<Invitation>(invitation => invitation.To == player && invitation.Scene is not null))
            return;
        var chosen = nextTrip ??= Server.Random.Next(Trips.Length);
        if (TryInviteToRide(scene, resident, player, Trips[chosen])) nextTrip = (chosen + 1) % Trips.Length;
    }

    private bool TryInviteToRide(Scene scene, Resident resident, Player player, (FacilityType Kind, int Id, string Words) trip)
    {
        var (kind, id, words) = trip;
        IAnswer answer = Server.Get<Facilities>().StartRideOrInvite(
            resident, scene, new CSFacilityStart { Type = kind, Id = id, InviteUid = player.Uid });
        if (answer.Refusal is not null) return false;
        nextInvitations[player.Uid] = Server.Clock.Now + InvitationInterval;
        Residents.FacePoint(resident, player.Position);
        Server.Get<Residents>().DelayNextDecision(resident, InvitationTime);
        Server.Get<Chat>().Say(resident, string.Format(words, player.Name), CSSceneChat.Types.Type.Scene, addressee: player);
        // Withdraw the invitation after a while, unless the player has asked for it.
        if (resident.PromisedPlayer != player)
            Server.Clock.RunAfter(
                InvitationTime, () => Server.Get<Facilities>().WithdrawInvitation(resident, scene, new CSFacilityCancel { Type = kind }));
        return true;
    }
}
