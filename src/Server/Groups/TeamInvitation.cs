using DefProto;
using CancelType = DefProto.GameTeam.Types.CancelType;

namespace Server;

/// <summary>Somebody calls somebody else into a team; they may call several. Whoever walks off elsewhere doesn't race.</summary>
internal sealed class TeamInvitation(GroupTeam team, Player inviter, Player invitee) : Question(inviter, invitee, invitee.Scene)
{
    public GroupTeam Team => team;

    public override bool Replaces(Question before) => before is TeamInvitation other && (other.From, other.To) == (From, To);

    public override void Tell(Denial how, Player? by)
    {
        if (by != From) Answer(isAgreed: false, how == Denial.Refused ? CancelType.Ctmanual : CancelType.Ctidle);
        // Without its owner there is no team to go to.
        if (how == Denial.Left && by == team.Group.Owner)
            To.Push("game.team.info_push", new SCGameTeamInfoPush { TeamId = team.Id, Dismissed = true });
    }

    public void Answer(bool isAgreed, CancelType why = CancelType.Ctidle) =>
        From.Push("game.team.reply_push", new SCGameTeamReplyPush { InviteeId = To.Uid, IsAgree = isAgreed, Cancel = why });
}
