using DefProto;
using CancelType = DefProto.Facility.Types.CancelType;

namespace Server;

/// <summary>Getting on the rides and games of the park and off them, alone or with somebody who was invited.</summary>
public sealed class Facilities(ParkServer server) : Feature(server)
{
    private const float Nearby = 15;

    internal static readonly Refusal NoRide = new("OBE-300", "there is no such ride");
    internal static readonly Refusal PlayerBusy = new("OBE-311", "the player is on another ride");
    private static readonly Refusal TooFar = new("OBE-313", "the player is too far away");
    private static readonly Refusal TooPoor = new("OBE-071", "金币及礼物币不足");
    private static readonly Refusal NotInvited = new("OBE-312", "the invitation does not stand any more");

    private readonly Dictionary<FacilityType, Ride> rides = [];

    /// <summary>Whoever reads a letter first may still come along.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(1);

    public IReadOnlyCollection<Ride> All => rides.Values;

    private Invitations Invitations => Server.Get<Invitations>();

    [Route("room.facility.start")]
    public Answer<SCFacilityStart> Start(Player player, Scene scene, CSFacilityStart request)
    {
        if (Find(scene, request.Type, request.Id) is not { } ride) return NoRide;
        if (IsOccupied(scene, player, except: ride.StartsFromSeats ? ride : null)) return PlayerBusy;
        if (request.InviteUid != 0) return Invite(player, scene, request, ride);
        if (!ride.IsInReach(scene, player, request)) return TooFar;
        if (ride.Refuse(scene, 1, request) is { } refusal) return refusal;
        if (!CanPay(player, ride.Price(isPair: false))) return TooPoor;
        return Board(scene, ride, [player], request, "");
    }

    [Route("room.facility.ready")]
    public Answer<SCFacilityReady> Ready(Player player, Scene scene, CSFacilityReady request)
    {
        if (Find(scene, request.Type, request.Id) is not { } ride) return NoRide;
        if (ride.Ready(scene, player, request.Id) is { } refusal) return refusal;
        Server.Get<GuideBook>().Note(player, ride.Kind);
        return new SCFacilityReady();
    }

    [Route("room.facility.action")]
    public Answer<SCFacilityAction> Act(Player player, Scene scene, CSFacilityAction request)
    {
        if (Find(scene, request.Type, request.Id) is not { } ride) return NoRide;
        return ride.Act(scene, player, request) is { } refusal ? refusal : new SCFacilityAction();
    }

    [Route("room.facility.exit")]
    public Answer<SCFacilityExit> Exit(Player player, Scene scene, CSFacilityExit request)
    {
        if (Find(scene, request.Type, request.Id) is not { } ride) return NoRide;
        return ride.Exit(scene, player, request.Id) is { } refusal ? refusal : new SCFacilityExit();
    }

    /// <summary>Somebody takes back their invitation.</summary>
    [Route("room.facility.cancel")]
    public SCFacilityCancel Cancel(Player player, Scene scene, CSFacilityCancel request)
    {
        Invitations.End(
            other => other is RideInvitation invitation && invitation.From == player && invitation.Ride.Kind == request.Type,
            InvitationEnd.Withdrawn, player);
        return new SCFacilityCancel();
    }

    /// <summary>Somebody answers an invitation.</summary>
    [Route("room.facility.reply")]
    public Answer<SCFacilityReply> Reply(Player player, Scene scene, CSFacilityReply request)
    {
        var asked = Invitations.Take<RideInvitation>(
            invitation => invitation.To == player && invitation.From.Uid == request.InviterUid && invitation.Ride.Kind == request.Type);
        // A refusal may come after the invitation was withdrawn: that changes nothing.
        // So may a yes: of two who have asked each other, one has agreed first.
        if (asked is null) return request.IsAgree && !ShareRide(scene, player, request) ? NotInvited : new SCFacilityReply();
        if (request.IsAgree) return Agree(scene, asked) is { } refusal ? refusal : new SCFacilityReply();
        Invitations.Decline(asked);
        return new SCFacilityReply();
    }

    /// <summary>Everybody who comes into the park hears of all its rides; nobody may walk there before.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Type != "park") return;
        var states = new SCFacilityStatePush();
        foreach (var ride in rides.Values) ride.Describe(scene, states);
        player.Push("room.facility.state_push", states);
    }

    public override void OnLeaving(Scene scene, Player player) => GetOff(player);

    /// <summary>Frees somebody from whatever they ride, play or sit on in the park, whoever has put them there.</summary>
    internal void GetOff(Player player)
    {
        if (player.Scene is { } scene) FindRide(scene, player)?.Leave(scene, player);
    }

    /// <summary>The ride that a player is on, or none.</summary>
    public Ride? FindRide(Scene scene, Player player)
    {
        foreach (var ride in rides.Values)
            if (ride.Holds(scene, player)) return ride;
        return null;
    }

    /// <summary>Whether another player is near, on no ride: they may be about to join their friend there.</summary>
    internal bool HasFriend(Scene scene, Vector3 place, float within = Nearby) => scene.Players.Any(
        player => player is not Resident && Vector3.Distance(player.Position, place) < within && FindRide(scene, player) is null);

    /// <summary>What residents may do now on each kind of ride.</summary>
    internal IEnumerable<ResidentActivity> FindPastimes(Scene scene) =>
        rides.Values.Select(ride => ride.FindPastime(scene)).OfType<ResidentActivity>();

    internal void Add(Ride ride) => rides.Add(ride.Kind, ride);

    private static bool CanPay(Player player, int price) => player is Resident || player.Account.Gold + player.Account.GiftCoins >= price;

    /// <summary>On a ride, in a duel, or whatever else keeps a resident.</summary>
    internal bool IsOccupied(Scene scene, Player player, Ride? except = null) =>
        (FindRide(scene, player) is { } ride && ride != except)
            || Server.Get<Duels>().Holds(player)
            || (player is Resident { Occupation: { } occupation } && occupation != except);

    private bool ShareRide(Scene scene, Player player, CSFacilityReply request) =>
        scene.Find(request.InviterUid) is { } inviter
            && FindRide(scene, player)?.Kind == request.Type
            && FindRide(scene, inviter)?.Kind == request.Type;

    private Ride? Find(Scene scene, FacilityType kind, int id) =>
        scene.Type == "park" && rides.GetValueOrDefault(kind) is { } ride && ride.Has(scene, id) ? ride : null;

    private Answer<SCFacilityStart> Invite(Player player, Scene scene, CSFacilityStart request, Ride ride)
    {
        if (scene.Find(request.InviteUid) is not { } guest || guest == player) return PlayerBusy;
        if (guest is Resident called ? !Server.Get<Residents>().TryMakeAvailable(player, called) : IsOccupied(scene, guest))
            return PlayerBusy;
        if (!CanPay(player, ride.Price(isPair: true))) return TooPoor;
        if (ride.RefusePair(player, guest) is { } refusal) return refusal;
        if (!ride.AsksGuest)
        {
            // Nobody is asked first, but neither held there.
            if (Invitations.Ask(player.Uid, guest.Uid, ride.GetType()) is { } tooMuch) return tooMuch;
            return Board(scene, ride, [player, guest], request, "");
        }
        if (ride.Refuse(scene, 2, request) is { } full) return full;
        var made = new RideInvitation(ride, request, scene, player, guest);
        if (Invitations.Ask(made, Patience) is { } denial) return denial;
        made.Ask();
        if (guest is Resident resident)
        {
            Server.Get<Residents>().Answer(resident, player, () =>
            {
                if (Invitations.Take<RideInvitation>(invitation => invitation == made) is not null) Agree(scene, made);
            });
        }
        return new SCFacilityStart { ChannelUid = made.Channel };
    }

    private Refusal? Agree(Scene scene, RideInvitation invitation)
    {
        var (ride, inviter, invitee) = (invitation.Ride, invitation.From, invitation.To);
        var full = ride.Refuse(scene, 2, invitation.Request);
        var why = IsOccupied(scene, invitee) || IsOccupied(scene, inviter) ? CancelType.CtisPlaying
            : !CanPay(inviter, ride.Price(isPair: true)) ? CancelType.CtnoMoney
            : full is not null ? CancelType.CtfacilityIsBusy
            : CancelType.Ctidle;
        // Who invited has to know that it was accepted before the ride begins.
        invitation.Answer(why == CancelType.Ctidle, why);
        if (why == CancelType.Ctidle)
        {
            Invitations.EndCounterInvitation(invitation);
            Board(scene, ride, [inviter, invitee], invitation.Request, invitation.Channel);
            return null;
        }
        invitation.Withdraw(why);
        return why == CancelType.CtfacilityIsBusy ? full : NotInvited;
    }

    private SCFacilityStart Board(Scene scene, Ride ride, Player[] riders, CSFacilityStart request, string channel)
    {
        var price = ride.Price(riders.Length > 1);
        if (price > 0 && riders[0] is not Resident)
        {
            Server.Get<Wallet>().Take(riders[0], price);
            Server.Get<Wallet>().Show(riders[0]);
        }
        foreach (var rider in riders)
        {
            Invitations.EndSceneInvitations(rider, rider == riders[0] ? InvitationEnd.Busy : InvitationEnd.AcceptedOther);
            Server.Get<GuideBook>().Note(rider, ride.Kind);
            if (rider is not Resident resident) continue;
            resident.Occupation = ride;
            Server.Get<VoiceChannels>().GoOff(resident, riders);
        }
        if (ride.RewardsCoupleOnBoarding && riders is [var first, var second]) Server.Get<LuckyBags>().Ride(first, second, ride.Kind);
        var begun = ride.Board(scene, riders, request, channel);
        Server.Get<Whereabouts>().Note(riders, Advice.About(ride.Kind)?.Deed);
        return begun;
    }
}
