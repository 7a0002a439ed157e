using DefProto;
using CancelType = DefProto.GameTeam.Types.CancelType;

namespace Server;

/// <summary>An invitation to join a team. It ends when the invitee leaves the scene.</summary>
internal sealed class TeamInvitation(GroupTeam team, Player inviter, Player invitee) : Invitation(inviter, invitee, invitee.Scene)
{
    public GroupTeam Team => team;

    public override bool Replaces(Invitation earlier) => earlier is TeamInvitation other && (other.From, other.To) == (From, To);

    public override void NotifyEnd(InvitationEnd reason, Player? endedBy)
    {
        // The inviter doesn't need this message if they or the group's owner ended the invitation.
        if (endedBy != From && endedBy != team.Group.Owner)
            NotifyInviter(isAgreed: false, reason == InvitationEnd.Declined ? CancelType.Ctmanual : CancelType.Ctidle);
        if (endedBy == To) return;
        var push = CreateInviteMessage();
        (push.IsOver, push.IsLate) = (true, reason == InvitationEnd.Expired);
        To.Push("game.team.invite_push", push);
    }

    public void NotifyInvitee() => To.Push("game.team.invite_push", CreateInviteMessage());

    public void NotifyInviter(bool isAgreed, CancelType cancelType = CancelType.Ctidle) =>
        From.Push("game.team.reply_push", new SCGameTeamReplyPush { InviteeId = To.Uid, IsAgree = isAgreed, Cancel = cancelType });

    private SCGameTeamInvitePush CreateInviteMessage() => new() { TeamId = team.Id, InviterId = From.Uid, OwnerId = team.Group.Owner.Uid };
}
