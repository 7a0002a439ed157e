using DefProto;

namespace Client;

/// <summary>A list of invitations to join a team. It closes when the player accepts one of them.</summary>
public sealed class CommonTeamInviteeController : InvitationList<SCGameTeamInvitePush>
{
    private const float HintTime = 3;

    private protected override bool IsPlayerBusy => GameManager.Instance.IsBusy;

    protected override void OnOpened(SCGameTeamInvitePush? arg)
    {
        if (arg is { } push) AddInvitation(push);
        EventDispatcher.Instance.AddListener<SCGameTeamInvitePush>(EventType.CommonTeamInvite, AddInvitation);
    }

    public void OnJoin(SCGameTeamInvitePush acceptedInvitation)
    {
        if (!IsInvitationOpen(acceptedInvitation)) return;
        UIManager.StopWaitingForReplies();
        End(other => other.InviterId != acceptedInvitation.InviterId && other.TeamId != acceptedInvitation.TeamId);
    }

    /// <summary>Removes an invitation that was withdrawn or has expired.</summary>
    public void OnOver(SCGameTeamInvitePush endedInvitation)
    {
        if (RemoveInvitations(asked => asked.TeamId == endedInvitation.TeamId && asked.InviterId == endedInvitation.InviterId))
            Util.ShowFlyText(endedInvitation.IsLate ? "邀请超时取消" : "对方取消了邀请", HintTime);
    }

    private void AddInvitation(SCGameTeamInvitePush invitation)
    {
        // A new invitation replaces an earlier one from the same player, who may have formed another team in the meantime.
        var known = invitations.FindIndex(other => other.InviterId == invitation.InviterId);
        if (known >= 0) invitations[known] = invitation;
        else invitations.Add(invitation);
        ShowInvitations();
    }

    private protected override void ShowInvitations() => list.Show(
        invitations, (row, push) => row.Get<CommonTeamInviteeItemController>()!.ShowInvitation(push), push => push.InviterId);

    private protected override void Reject(SCGameTeamInvitePush push) =>
        GameService.Instance.CommonTeamInviteReply(push.TeamId, push.InviterId, false);
}
