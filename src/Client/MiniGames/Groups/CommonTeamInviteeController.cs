using DefProto;

namespace Client;

/// <summary>All who want the player in their team, until one is answered.</summary>
public sealed class CommonTeamInviteeController : UIPopWindow<SCGameTeamInvitePush>
{
    private const float HintTime = 3;

    public RowList list;

    private readonly List<SCGameTeamInvitePush> invitations = [];

    protected override void OnOpened(SCGameTeamInvitePush? arg)
    {
        if (arg is { } push) OnInvitee(push);
        EventDispatcher.Instance.AddListener<SCGameTeamInvitePush>(EventType.CommonTeamInvite, OnInvitee);
    }

    /// <summary>Refuses everybody.</summary>
    public override void OnBtnClose()
    {
        foreach (var other in invitations) Reject(other);
        invitations.Clear();
        Close();
    }

    public void OnJoin(SCGameTeamInvitePush joined)
    {
        // An answer may come in the same moment in which the team is dismissed.
        if (!invitations.Contains(joined)) return;
        UIManager.StopWaitingForAnswers();
        foreach (var other in invitations)
            if (other.InviterId != joined.InviterId && other.TeamId != joined.TeamId) Reject(other);
        invitations.Clear();
        Close();
    }

    /// <summary>One of the invitations does not stand any more.</summary>
    public void OnOver(SCGameTeamInvitePush push)
    {
        if (invitations.RemoveAll(asked => asked.TeamId == push.TeamId && asked.InviterId == push.InviterId) == 0) return;
        Util.ShowFlyText(push.IsLate ? "邀请超时取消" : "对方取消了邀请", HintTime);
        if (invitations.Count == 0) Close();
        else ShowAll();
    }

    /// <summary>
    /// Whom somebody else has taken up on an invitation wants to see that; nobody waits for an answer here any more. A bench holds nobody.
    /// </summary>
    protected override void OnFrame()
    {
        if (!m_IsClose && GameManager.Instance.IsBusy) OnBtnClose();
    }

    private void OnInvitee(SCGameTeamInvitePush push)
    {
        // Whoever asks again, into a team that they have formed anew, doesn't mean the one before any more.
        var known = invitations.FindIndex(other => other.InviterId == push.InviterId);
        if (known >= 0) invitations[known] = push;
        else invitations.Add(push);
        ShowAll();
    }

    private void ShowAll() => list.Show(
        invitations, (row, push) => row.Get<CommonTeamInviteeItemController>()!.InitData(push), push => push.InviterId);

    private static void Reject(SCGameTeamInvitePush push) =>
        GameService.Instance.CommonTeamInviteReply(push.TeamId, push.InviterId, false);
}
