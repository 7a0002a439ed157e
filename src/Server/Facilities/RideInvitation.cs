using DefProto;
using CancelType = DefProto.Facility.Types.CancelType;

namespace Server;

/// <summary>Somebody asks somebody else along on a ride.</summary>
internal sealed class RideInvitation(
    Ride ride, CSFacilityStart request, Scene scene, Player inviter, Player invitee) : Invitation(inviter, invitee, scene)
{
    public Ride Ride => ride;

    public CSFacilityStart Request => request;

    /// <summary>Where the two will talk.</summary>
    public string Channel { get; } = Guid.NewGuid().ToString("N");

    public override void NotifyEnd(InvitationEnd how, Player? by)
    {
        if (by != From) Answer(isAgreed: false, how switch
        {
            InvitationEnd.Declined => CancelType.Ctmanual,
            InvitationEnd.Left => CancelType.CtleaveScene,
            InvitationEnd.Busy => CancelType.CtisPlaying,
            _ => CancelType.CtagreeAnother,
        });
        // Whoever is busy now has no use for the window that asks them.
        if (how != InvitationEnd.Declined) Withdraw(by == To ? CancelType.CtisPlaying : how switch
        {
            InvitationEnd.Left => CancelType.CtleaveScene,
            InvitationEnd.Busy => CancelType.CtisPlaying,
            InvitationEnd.Expired => CancelType.Ctidle,
            _ => CancelType.Ctmanual,
        });
    }

    public void Ask() => To.Push("room.facility.invite_push", Describe());

    /// <summary>Tells who was asked that it no longer stands.</summary>
    public void Withdraw(CancelType why)
    {
        var push = Describe();
        (push.Cancel, push.CancelType) = (true, why);
        To.Push("room.facility.invite_push", push);
    }

    /// <summary>Tells who has asked.</summary>
    public void Answer(bool isAgreed, CancelType why = CancelType.Ctidle) => From.Push("room.facility.reply_push", new SCFacilityReplyPush
    {
        Type = ride.Kind,
        Id = request.Id,
        InviteeUid = To.Uid,
        IsAgree = isAgreed,
        ChannelUid = Channel,
        CancelType = why,
    });

    /// <summary>Whom a player has called asks like any friend; other residents don't get in their way.</summary>
    private SCFacilityInvitePush Describe() => new()
    {
        Type = ride.Kind,
        Id = request.Id,
        InviterUid = From.Uid,
        ChannelUid = Channel,
        IsCasual = From is Resident resident && resident.PromisedPlayer != To,
    };
}
