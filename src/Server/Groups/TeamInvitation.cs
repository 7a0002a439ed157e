using DefProto;
using CancelType = DefProto.GameTeam.Types.CancelType;

namespace Server;

/// <summary>Somebody calls somebody else into a team; they may call several. Whoever walks off elsewhere doesn't race.</summary>
internal sealed class TeamInvitation(GroupTeam team, Player inviter, Player invitee) : Invitation(inviter, invitee, invitee.Scene)
{
    public GroupTeam Team => team;

    public override bool Replaces(Invitation before) => before is TeamInvitation other && (other.From, other.To) == (From, To);

    public override void NotifyEnd(InvitationEnd how, Player? by)
    {
        // Whoever is in the team knows when its owner ends it.
        if (by != From && by != team.Group.Owner)
            Answer(isAgreed: false, how == InvitationEnd.Declined ? CancelType.Ctmanual : CancelType.Ctidle);
        if (by == To) return;
        var push = Describe();
        (push.IsOver, push.IsLate) = (true, how == InvitationEnd.Expired);
        To.Push("game.team.invite_push", push);
    }

    public void Ask() => To.Push("game.team.invite_push", Describe());

    public void Answer(bool isAgreed, CancelType why = CancelType.Ctidle) =>
        From.Push("game.team.reply_push", new SCGameTeamReplyPush { InviteeId = To.Uid, IsAgree = isAgreed, Cancel = why });

    private SCGameTeamInvitePush Describe() => new() { TeamId = team.Id, InviterId = From.Uid, OwnerId = team.Group.Owner.Uid };
}
