using DefProto;
using CancelType = DefProto.Invite.Types.CancelType;

namespace Server;

/// <summary>Somebody challenges somebody else.</summary>
internal sealed class DuelInvitation(long id, Scene scene, Player inviter, Player invitee, long timeOut)
    : Invitation(inviter, invitee, scene)
{
    public long Id => id;

    public override void NotifyEnd(InvitationEnd how, Player? by)
    {
        var why = how switch
        {
            InvitationEnd.Expired => CancelType.CttimeOut,
            InvitationEnd.Left => CancelType.CtleaveScene,
            InvitationEnd.Busy => CancelType.CtisPlaying,
            InvitationEnd.AcceptedOther => CancelType.CtagreeAnother,
            _ => CancelType.Ctmanual,
        };
        if (by != From) Answer(isAgreed: false, why);
        if (how == InvitationEnd.Declined) return;
        var push = Describe();
        (push.Cancel, push.CancelType) = (true, why);
        To.Push("room.duel.invite_push", push);
    }

    public void Ask() => To.Push("room.duel.invite_push", Describe());

    /// <summary>Tells who has challenged somebody that it comes to nothing, or to a duel.</summary>
    public void Answer(bool isAgreed, CancelType why = CancelType.Ctidle) =>
        From.Push("room.duel.invitereply_push", new SCDuelInviteReplyPush
        {
            Id = id,
            GameId = id,
            InviteeUid = To.Uid,
            IsAgree = isAgreed,
            CancelType = why,
        });

    private SCDuelInvitePush Describe() => new() { Id = id, GameId = id, InviterUid = From.Uid, TimeOut = timeOut };
}
