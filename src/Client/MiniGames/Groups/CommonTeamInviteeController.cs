using DefProto;

namespace Client;

/// <summary>All who want the player in their team, until one is answered.</summary>
public sealed class CommonTeamInviteeController : InvitationList<SCGameTeamInvitePush>
{
    private const float HintTime = 3;

    /// <summary>A bench holds nobody.</summary>
    private protected override bool HasBegunElsewhere => GameManager.Instance.IsBusy;

    protected override void OnOpened(SCGameTeamInvitePush? arg)
    {
        if (arg is { } push) OnInvitee(push);
        EventDispatcher.Instance.AddListener<SCGameTeamInvitePush>(EventType.CommonTeamInvite, OnInvitee);
    }

    public void OnJoin(SCGameTeamInvitePush joined)
    {
        if (!IsOpen(joined)) return;
        UIManager.StopWaitingForAnswers();
        End(other => other.InviterId != joined.InviterId && other.TeamId != joined.TeamId);
    }

    /// <summary>One of the invitations does not stand any more.</summary>
    public void OnOver(SCGameTeamInvitePush push)
    {
        if (TakeOut(asked => asked.TeamId == push.TeamId && asked.InviterId == push.InviterId))
            Util.ShowFlyText(push.IsLate ? "邀请超时取消" : "对方取消了邀请", HintTime);
    }

    private void OnInvitee(SCGameTeamInvitePush push)
    {
        // Whoever asks again, into a team that they have formed anew, doesn't mean the one before any more.
        var known = invitations.FindIndex(other => other.InviterId == push.InviterId);
        if (known >= 0) invitations[known] = push;
        else invitations.Add(push);
        ShowAll();
    }

    private protected override void ShowAll() => list.Show(
        invitations, (row, push) => row.Get<CommonTeamInviteeItemController>()!.InitData(push), push => push.InviterId);

    private protected override void Reject(SCGameTeamInvitePush push) =>
        GameService.Instance.CommonTeamInviteReply(push.TeamId, push.InviterId, false);
}
