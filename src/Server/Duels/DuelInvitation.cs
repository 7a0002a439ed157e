/*
 * Tells both players' clients how a duel invitation fares: the invitee gets the offer and its
 * cancellation through one kind of push, the inviter gets the answer through another, and both
 * carry the same id.
 */
using DefProto;
using CancelType = DefProto.Invite.Types.CancelType;

namespace Server;

internal sealed class DuelInvitation(long id, Scene scene, Player inviter, Player invitee, long expiryTime)
    : Invitation(inviter, invitee, scene)
{
    public long Id => id;

    public override void NotifyEnd(InvitationEnd reason, Player? endedBy)
    {
        // Declined has no case of its own, so it falls to the default and reaches the inviter as
        // Ctmanual.
        var cancelType = reason switch
        {
            InvitationEnd.Expired => CancelType.CttimeOut,
            InvitationEnd.Left => CancelType.CtleaveScene,
            InvitationEnd.Busy => CancelType.CtisPlaying,
            InvitationEnd.AcceptedOther => CancelType.CtagreeAnother,
            _ => CancelType.Ctmanual,
        };
        // Skipped only when the inviter ended it; a null endedBy still notifies them.
        if (endedBy != From) NotifyInviter(isAgreed: false, cancelType);
        // After a decline, the invitee gets no cancel push; any other reason sends one, even if
        // the inviter was skipped above.
        if (reason == InvitationEnd.Declined) return;
        var push = CreatePush();
        (push.Cancel, push.CancelType) = (true, cancelType);
        To.Push("room.duel.invite_push", push);
    }

    public void NotifyInvitee() => To.Push("room.duel.invite_push", CreatePush());

    /// <summary>Tells the inviter whether the invitee has accepted the duel.</summary>
    public void NotifyInviter(bool isAgreed, CancelType cancelType = CancelType.Ctidle) =>
        From.Push("room.duel.invitereply_push", new SCDuelInviteReplyPush
        {
            Id = id,
            GameId = id,
            InviteeUid = To.Uid,
            IsAgree = isAgreed,
            CancelType = cancelType,
        });

    private SCDuelInvitePush CreatePush() => new() { Id = id, GameId = id, InviterUid = From.Uid, TimeOut = expiryTime };
}
