using DefProto;
using CancelType = DefProto.Facility.Types.CancelType;

namespace Server;

/// <summary>Lets players use the rides and games in the park, alone or with another player.</summary>
public sealed class Facilities(ParkServer server) : Feature(server)
{
    private const float Nearby = 15;

    internal static readonly Refusal NoRide = new("OBE-300", "there is no such ride");
    internal static readonly Refusal PlayerBusy = new("OBE-311", "the player is on another ride");
    private static readonly Refusal OthersTurn = new("OBE-310", "another player is waiting for the ride");
    private static readonly Refusal NotForPlayer = new("OBE-313", "the player is too far away, or isn't welcome there");
    private static readonly Refusal TooPoor = new("OBE-071", "金币及礼物币不足");
    private static readonly Refusal NotInvited = new("OBE-312", "the invitation does not stand any more");

    private static readonly Refusal TooOften = new("OBE-319", "the player has just started several rides");

    private readonly Dictionary<FacilityType, Ride> rides = [];

    /// <summary>Limits how often a player can start a ride, because everyone in the park sees and hears it.</summary>
    private readonly RateLimit<long> startLimit = new(server.Clock, TimeSpan.FromSeconds(3), atOnce: 20);

    /// <summary>How long players have to answer an invitation to a ride.</summary>
    private static readonly TimeSpan InvitationTime = TimeSpan.FromMinutes(1);

    public IReadOnlyCollection<Ride> All => rides.Values;

    private Invitations Invitations => Server.Get<Invitations>();

    [Route("room.facility.start")]
    public Answer<SCFacilityStart> StartRideOrInvite(Player player, Scene scene, CSFacilityStart request)
    {
        if (GetRide(scene, request.Type, request.Id) is not { } ride) return NoRide;
        if (!startLimit.IsUseAllowed(player.Uid)) return TooOften;
        if (IsBusy(scene, player, ignoredRide: ride.StartsFromSeats ? ride : null)) return PlayerBusy;
        if (!ride.CanUse(scene, player, request)) return NotForPlayer;
        if (request.InviteUid != 0) return InviteToRide(player, scene, request, ride);
        if (ride.CheckStart(scene, 1, request) is { } refusal)
        {
            Server.Get<RideTurns>().AddWaitingPlayer(player, scene, ride, request);
            return refusal;
        }
        if (request.IsWaiting || (ride.IsUsedInTurns && Server.Get<RideTurns>().MustGiveWay(player, scene, ride, request)))
            return OthersTurn;
        if (!CanPay(player, ride.GetPrice(isPair: false))) return TooPoor;
        Server.Get<RideTurns>().CountUse(player, ride);
        return StartRide(scene, ride, [player], request, "");
    }

    [Route("room.facility.ready")]
    public Answer<SCFacilityReady> TakeSeat(Player player, Scene scene, CSFacilityReady request)
    {
        if (GetRide(scene, request.Type, request.Id) is not { } ride) return NoRide;
        if (ride.TakeSeat(scene, player, request.Id) is { } refusal) return refusal;
        Server.Get<GuideBook>().RecordRide(player, ride.Kind);
        return new SCFacilityReady();
    }

    [Route("room.facility.action")]
    public Answer<SCFacilityAction> PerformAction(Player player, Scene scene, CSFacilityAction request)
    {
        if (GetRide(scene, request.Type, request.Id) is not { } ride) return NoRide;
        return ride.PerformAction(scene, player, request) is { } refusal ? refusal : new SCFacilityAction();
    }

    [Route("room.facility.exit")]
    public Answer<SCFacilityExit> LeaveRide(Player player, Scene scene, CSFacilityExit request)
    {
        if (GetRide(scene, request.Type, request.Id) is not { } ride) return NoRide;
        return ride.RequestExit(scene, player, request.Id) is { } refusal ? refusal : new SCFacilityExit();
    }

    /// <summary>Withdraws the player's invitation to a ride.</summary>
    [Route("room.facility.cancel")]
    public SCFacilityCancel WithdrawInvitation(Player player, Scene scene, CSFacilityCancel request)
    {
        Invitations.End(
            other => other is RideInvitation invitation && invitation.From == player && invitation.Ride.Kind == request.Type,
            InvitationEnd.Withdrawn, player);
        return new SCFacilityCancel();
    }

    /// <summary>Accepts or declines an invitation to a ride.</summary>
    [Route("room.facility.reply")]
    public Answer<SCFacilityReply> AnswerInvitation(Player player, Scene scene, CSFacilityReply request)
    {
        var asked = Invitations.FindAndRemove<RideInvitation>(
            invitation => invitation.To == player && invitation.From.Uid == request.InviterUid && invitation.Ride.Kind == request.Type);
        // The two players may have invited each other. If they are already on the ride, accepting the invitation isn't an error.
        if (asked is null) return request.IsAgree && !IsOnRideWithInviter(scene, player, request) ? NotInvited : new SCFacilityReply();
        if (request.IsAgree) return AcceptInvitation(scene, asked) is { } refusal ? refusal : new SCFacilityReply();
        Invitations.Decline(asked);
        return new SCFacilityReply();
    }

    /// <summary>Sends the state of all rides to a player who enters the park.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Type != "park") return;
        var states = new SCFacilityStatePush();
        foreach (var ride in rides.Values) ride.AddStates(scene, states);
        player.Push("room.facility.state_push", states);
    }

    public override void OnLeaving(Scene scene, Player player) => RemoveFromRide(player);

    /// <summary>Removes a player from the ride, game or bench that they are using.</summary>
    internal void RemoveFromRide(Player player)
    {
        if (player.Scene is { } scene) FindRide(scene, player)?.RemovePlayer(scene, player);
    }

    /// <summary>Returns the ride that a player is on, or null.</summary>
    public Ride? FindRide(Scene scene, Player player)
    {
        foreach (var ride in rides.Values)
            if (ride.IsUsedBy(scene, player)) return ride;
        return null;
    }

    /// <summary>Returns whether a human player is near a place without being on a ride.</summary>
    internal bool HasIdlePlayerNear(Scene scene, Vector3 place, float distance = Nearby) => scene.Players.Any(
        player => player is not Resident && Vector3.Distance(player.Position, place) < distance && FindRide(scene, player) is null);

    /// <summary>Returns what residents can do alone in the park now. There is at most one activity for each kind of ride.</summary>
    internal IEnumerable<ResidentActivity> FindResidentActivities(Scene scene) =>
        rides.Values.Select(ride => ride.FindResidentActivity(scene)).OfType<ResidentActivity>();

    internal void AddRide(Ride ride) => rides.Add(ride.Kind, ride);

    private static bool CanPay(Player player, int price) => player is Resident || player.Account.Gold + player.Account.GiftCoins >= price;

    /// <summary>Returns whether a player or resident is busy with a ride, a duel or something else.</summary>
    /// <param name="ignoredRide">Being on this ride doesn't count as busy.</param>
    internal bool IsBusy(Scene scene, Player player, Ride? ignoredRide = null) =>
        (FindRide(scene, player) is { } ride && ride != ignoredRide)
            || Server.Get<Duels>().IsInDuel(player)
            || (player is Resident { Occupation: { } occupation } && occupation != ignoredRide);

    private bool IsOnRideWithInviter(Scene scene, Player player, CSFacilityReply request) =>
        scene.Find(request.InviterUid) is { } inviter
            && FindRide(scene, player)?.Kind == request.Type
            && FindRide(scene, inviter)?.Kind == request.Type;

    private Ride? GetRide(Scene scene, FacilityType kind, int id) =>
        scene.Type == "park" && rides.GetValueOrDefault(kind) is { } ride && ride.Exists(scene, id) ? ride : null;

    private Answer<SCFacilityStart> InviteToRide(Player player, Scene scene, CSFacilityStart request, Ride ride)
    {
        if (scene.Find(request.InviteUid) is not { } invitee || invitee == player) return PlayerBusy;
        if (invitee is Resident called ? !Server.Get<Residents>().TryMakeResidentAvailable(player, called) : IsBusy(scene, invitee))
            return PlayerBusy;
        if (!CanPay(player, ride.GetPrice(isPair: true))) return TooPoor;
        if (ride.CheckPair(player, invitee) is { } refusal) return refusal;
        if (!ride.AsksInvitee)
        {
            // The invitee isn't asked, but players who are blocked or invite too often are still refused.
            if (Invitations.CheckCanInvite(player.Uid, invitee.Uid, ride.GetType()) is { } tooMuch) return tooMuch;
            return StartRide(scene, ride, [player, invitee], request, "");
        }
        if (ride.CheckStart(scene, 2, request) is { } full) return full;
        var newInvitation = new RideInvitation(ride, request, scene, player, invitee);
        if (Invitations.RequestInvitation(newInvitation, InvitationTime) is { } denial) return denial;
        newInvitation.NotifyInvitee();
        if (invitee is Resident resident)
        {
            Server.Get<Residents>().AnswerAfterMoment(resident, player, () =>
            {
                if (Invitations.FindAndRemove<RideInvitation>(invitation => invitation == newInvitation) is not null)
                    AcceptInvitation(scene, newInvitation);
            });
        }
        return new SCFacilityStart { ChannelUid = newInvitation.VoiceRoomUid };
    }

    private Refusal? AcceptInvitation(Scene scene, RideInvitation invitation)
    {
        var (ride, inviter, invitee) = (invitation.Ride, invitation.From, invitation.To);
        // The inviter may have left the ride since the invitation.
        var full = ride.CanUse(scene, inviter, invitation.Request) ? ride.CheckStart(scene, 2, invitation.Request) : NotForPlayer;
        var reason = IsBusy(scene, invitee) || IsBusy(scene, inviter) ? CancelType.CtisPlaying
            : !CanPay(inviter, ride.GetPrice(isPair: true)) ? CancelType.CtnoMoney
            : full is not null ? CancelType.CtfacilityIsBusy
            : CancelType.Ctidle;
        // Notify the inviter first, because their client must know the answer before the ride starts.
        invitation.NotifyInviter(reason == CancelType.Ctidle, reason);
        if (reason == CancelType.Ctidle)
        {
            Invitations.EndCounterInvitation(invitation);
            StartRide(scene, ride, [inviter, invitee], invitation.Request, invitation.VoiceRoomUid);
            return null;
        }
        invitation.NotifyInviteeOfEnd(reason);
        return reason == CancelType.CtfacilityIsBusy ? full : NotInvited;
    }

    private SCFacilityStart StartRide(Scene scene, Ride ride, Player[] riders, CSFacilityStart request, string voiceRoomUid)
    {
        if (riders[0] is not Resident) startLimit.AddUse(riders[0].Uid);
        var price = ride.GetPrice(riders.Length > 1);
        if (price > 0 && riders[0] is not Resident)
        {
            Server.Get<Wallet>().TakePayment(riders[0], price);
            Server.Get<Wallet>().PushBelongings(riders[0]);
        }
        foreach (var rider in riders)
        {
            Invitations.EndSceneInvitations(rider, rider == riders[0] ? InvitationEnd.Busy : InvitationEnd.AcceptedOther);
            Server.Get<GuideBook>().RecordRide(rider, ride.Kind);
            if (rider is not Resident resident) continue;
            resident.Occupation = ride;
            Server.Get<VoiceChannels>().LeaveChannelSharedWithOthers(resident, riders);
        }
        if (ride.RewardsCoupleOnBoarding && riders is [var first, var second])
            Server.Get<LuckyBags>().AddRidePoints(first, second, ride.Kind);
        var reply = ride.StartRide(scene, riders, request, voiceRoomUid);
        Server.Get<Whereabouts>().RecordActivity(riders, Advice.FindRideTopic(ride.Kind)?.Activity);
        return reply;
    }
}
