using DefProto;
using CancelType = DefProto.Facility.Types.CancelType;

namespace Server;

/// <summary>Getting on the rides and games of the park and off them, alone or with somebody who was invited.</summary>
public sealed class Facilities(ParkServer server) : Feature(server)
{
    internal static readonly Refusal NoRide = new("OBE-300", "there is no such ride");
    internal static readonly Refusal IsBusy = new("OBE-311", "the player is on another ride");
    private static readonly Refusal TooFar = new("OBE-313", "the player is too far away");
    private static readonly Refusal TooPoor = new("OBE-071", "金币及礼物币不足");
    private static readonly Refusal NotInvited = new("OBE-312", "the invitation does not stand any more");

    private readonly Dictionary<FacilityType, Ride> rides = [];
    private readonly List<Invitation> invitations = [];

    [Route("room.facility.start")]
    public Answer<SCFacilityStart> Start(Player player, Scene scene, CSFacilityStart request)
    {
        if (Find(scene, request.Type, request.Id) is not { } ride) return NoRide;
        if (IsTaken(scene, player, except: ride.StartsFromSeats ? ride : null)) return IsBusy;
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
        foreach (var invitation in Take(invitation => invitation.Inviter == player && invitation.Ride.Kind == request.Type))
            Withdraw(invitation, CancelType.Ctmanual);
        return new SCFacilityCancel();
    }

    /// <summary>Somebody answers an invitation.</summary>
    [Route("room.facility.reply")]
    public Answer<SCFacilityReply> Reply(Player player, Scene scene, CSFacilityReply request)
    {
        var asked = Take(invitation => invitation.Invitee == player && invitation.Inviter.Uid == request.InviterUid && invitation.Ride.Kind == request.Type);
        // A refusal may come after the invitation was withdrawn: that changes nothing.
        if (asked.Count == 0) return request.IsAgree ? NotInvited : new SCFacilityReply();
        return Answer(scene, asked[0], request.IsAgree) is { } refusal ? refusal : new SCFacilityReply();
    }

    /// <summary>Everybody who comes into the park hears of all its rides; nobody may walk there before.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Type != "park") return;
        var states = new SCFacilityStatePush();
        foreach (var ride in rides.Values) ride.Describe(scene, states);
        player.Push("room.facility.state_push", states);
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        FindRide(scene, player)?.Leave(scene, player);
        DropInvitations(player, CancelType.CtleaveScene);
    }

    /// <summary>The ride that a player is on, or none.</summary>
    public Ride? FindRide(Scene scene, Player player)
    {
        foreach (var ride in rides.Values)
            if (ride.Holds(scene, player)) return ride;
        return null;
    }

    /// <summary>What residents may do now on each kind of ride.</summary>
    internal IEnumerable<Pastime> FindPastimes(Scene scene) => rides.Values.Select(ride => ride.FindPastime(scene)).OfType<Pastime>();

    internal void Add(Ride ride) => rides.Add(ride.Kind, ride);

    private static bool CanPay(Player player, int price) => player is Resident || player.Account.Gold + player.Account.GiftCoins >= price;

    private static void Withdraw(Invitation invitation, CancelType why) => invitation.Invitee.Push("room.facility.invite_push", new SCFacilityInvitePush
    {
        Type = invitation.Ride.Kind,
        Id = invitation.Request.Id,
        InviterUid = invitation.Inviter.Uid,
        Cancel = true,
        CancelType = why,
    });

    private static void Tell(Invitation invitation, bool isAgreed, CancelType why = CancelType.Ctidle) =>
        invitation.Inviter.Push("room.facility.reply_push", new SCFacilityReplyPush
        {
            Type = invitation.Ride.Kind,
            Id = invitation.Request.Id,
            InviteeUid = invitation.Invitee.Uid,
            IsAgree = isAgreed,
            ChannelUid = invitation.Channel,
            CancelType = why,
        });

    /// <summary>On a ride, or in a duel.</summary>
    private bool IsTaken(Scene scene, Player player, Ride? except = null) =>
        (FindRide(scene, player) is { } ride && ride != except) || Server.Get<Duels>().Holds(player);

    private Ride? Find(Scene scene, FacilityType kind, int id) =>
        scene.Type == "park" && rides.GetValueOrDefault(kind) is { } ride && ride.Has(id) ? ride : null;

    private Answer<SCFacilityStart> Invite(Player player, Scene scene, CSFacilityStart request, Ride ride)
    {
        if (scene.Find(request.InviteUid) is not { } guest || guest == player || IsTaken(scene, guest)) return IsBusy;
        if (!CanPay(player, ride.Price(isPair: true))) return TooPoor;
        if (!ride.AsksGuest) return ride.RefusePair(player, guest) is { } refusal ? refusal : Board(scene, ride, [player, guest], request, "");
        foreach (var before in Take(invitation => invitation.Inviter == player)) Withdraw(before, CancelType.Ctmanual);
        var made = new Invitation(ride, request, player, guest, Guid.NewGuid().ToString("N"));
        invitations.Add(made);
        guest.Push("room.facility.invite_push", new SCFacilityInvitePush { Type = ride.Kind, Id = request.Id, InviterUid = player.Uid, ChannelUid = made.Channel });
        if (guest is Resident) Server.Clock.After(TimeSpan.FromSeconds(2 + Server.Random.Next(3)), () => Agree(scene, made));
        return new SCFacilityStart { ChannelUid = made.Channel };
    }

    private void Agree(Scene scene, Invitation invitation)
    {
        if (invitations.Remove(invitation)) Answer(scene, invitation, isAgreed: true);
    }

    private Refusal? Answer(Scene scene, Invitation invitation, bool isAgreed)
    {
        if (!isAgreed)
        {
            Tell(invitation, false, CancelType.Ctmanual);
            return null;
        }
        var (ride, inviter, invitee) = (invitation.Ride, invitation.Inviter, invitation.Invitee);
        var why = IsTaken(scene, invitee) || IsTaken(scene, inviter) ? CancelType.CtisPlaying
            : !CanPay(inviter, ride.Price(isPair: true)) ? CancelType.CtnoMoney
            : ride.Refuse(scene, 2, invitation.Request) is not null ? CancelType.CtfacilityIsBusy
            : CancelType.Ctidle;
        // Who invited has to know that it was accepted before the ride begins.
        Tell(invitation, why == CancelType.Ctidle, why);
        if (why == CancelType.Ctidle)
        {
            Board(scene, ride, [inviter, invitee], invitation.Request, invitation.Channel);
            return null;
        }
        Withdraw(invitation, why);
        return NotInvited;
    }

    private SCFacilityStart Board(Scene scene, Ride ride, Player[] riders, CSFacilityStart request, string channel)
    {
        var price = ride.Price(riders.Length > 1);
        if (price > 0 && riders[0] is not Resident)
        {
            Server.Get<Purse>().Take(riders[0], price);
            Server.Get<Purse>().Show(riders[0]);
        }
        foreach (var rider in riders)
        {
            DropInvitations(rider, CancelType.CtisPlaying, rider == riders[0] ? CancelType.CtisPlaying : CancelType.CtagreeAnother);
            Server.Get<GuideBook>().Note(rider, ride.Kind);
            if (rider is not Resident resident) continue;
            resident.IsBusy = true;
            Server.Get<VoiceChannels>().GoOff(resident, riders);
        }
        if (riders is [var first, var second]) Server.Get<LuckyBags>().Ride(first, second, ride.Kind);
        return ride.Board(scene, riders, request, channel);
    }

    /// <summary>Ends whatever somebody has asked, or was asked.</summary>
    /// <param name="refusal">What those hear who had invited the player; the same when absent.</param>
    private void DropInvitations(Player player, CancelType why, CancelType? refusal = null)
    {
        foreach (var invitation in Take(invitation => invitation.Inviter == player)) Withdraw(invitation, why);
        foreach (var invitation in Take(invitation => invitation.Invitee == player))
        {
            Tell(invitation, false, refusal ?? why);
            // Whoever is busy now has no use for the window that asks them.
            Withdraw(invitation, CancelType.CtisPlaying);
        }
    }

    private List<Invitation> Take(Predicate<Invitation> condition)
    {
        var taken = invitations.FindAll(condition);
        invitations.RemoveAll(condition);
        return taken;
    }
}
