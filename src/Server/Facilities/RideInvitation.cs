using DefProto;
using CancelType = DefProto.Facility.Types.CancelType;

namespace Server;

/// <summary>An invitation to go on a ride with another player.</summary>
internal sealed class RideInvitation(
    Ride ride, CSFacilityStart request, Scene scene, Player inviter, Player invitee) : Invitation(inviter, invitee, scene)
{
    public Ride Ride => ride;

    public CSFacilityStart Request => request;

    /// <summary>The uid of the voice room in which the two riders can talk.</summary>
    public string VoiceRoomUid { get; } = Guid.NewGuid().ToString("N");

    public override void NotifyEnd(InvitationEnd reason, Player? endedBy)
    {
        if (endedBy != From) NotifyInviter(isAgreed: false, reason switch
        {
            InvitationEnd.Declined => CancelType.Ctmanual,
            InvitationEnd.Left => CancelType.CtleaveScene,
            InvitationEnd.Busy => CancelType.CtisPlaying,
            _ => CancelType.CtagreeAnother,
        });
        // Close the invitation on the invitee's screen, unless they have just declined it.
        if (reason != InvitationEnd.Declined) NotifyInviteeOfEnd(endedBy == To ? CancelType.CtisPlaying : reason switch
        {
            InvitationEnd.Left => CancelType.CtleaveScene,
            InvitationEnd.Busy => CancelType.CtisPlaying,
            InvitationEnd.Expired => CancelType.Ctidle,
            _ => CancelType.Ctmanual,
        });
    }

    public void NotifyInvitee() => To.Push("room.facility.invite_push", CreatePush());

    /// <summary>Tells the invitee's client that the invitation has ended.</summary>
    public void NotifyInviteeOfEnd(CancelType reason)
    {
        var push = CreatePush();
        (push.Cancel, push.CancelType) = (true, reason);
        To.Push("room.facility.invite_push", push);
    }

    /// <summary>Tells the inviter whether the invitation was accepted.</summary>
    public void NotifyInviter(bool isAgreed, CancelType reason = CancelType.Ctidle) =>
        From.Push("room.facility.reply_push", new SCFacilityReplyPush
    {
        Type = ride.Kind,
        Id = request.Id,
        InviteeUid = To.Uid,
        IsAgree = isAgreed,
        ChannelUid = VoiceRoomUid,
        CancelType = reason,
    });

    /// <summary>
    /// Creates the message for the invitee. Most invitations from residents are casual, and only appear when the invitee is idle.
    /// </summary>
    private SCFacilityInvitePush CreatePush() => new()
    {
        Type = ride.Kind,
        Id = request.Id,
        InviterUid = From.Uid,
        ChannelUid = VoiceRoomUid,
        IsCasual = From is Resident resident && resident.PromisedPlayer != To,
    };
}
