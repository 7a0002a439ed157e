using DefProto;

namespace Client;

/// <summary>All who want the player in their team, until one is answered.</summary>
public sealed class CommonTeamInviteeController : UIPopWindow<SCGameTeamInvitePush>
{
    public ScrollView tabScrollView;
    public SceneObject itemTemplate;

    private readonly List<CommonTeamInviteeItemController> items = [];

    protected override void OnOpened(SCGameTeamInvitePush? arg)
    {
        itemTemplate.IsActive = false;
        if (arg is { } push) OnInvitee(push);
        EventDispatcher.Instance.AddListener<SCGameTeamInvitePush>(EventType.CommonTeamInvite, OnInvitee);
    }

    /// <summary>Refuses everybody.</summary>
    public override void OnBtnClose()
    {
        foreach (var item in items) item.Reject();
        Clear();
        Close();
    }

    public void OnJoin(CommonTeamInviteeItemController joined)
    {
        UIManager.StopWaitingForAnswers();
        foreach (var item in items)
            if (item.info.InviterId != joined.info.InviterId && item.info.TeamId != joined.info.TeamId) item.Reject();
        Clear();
        Close();
    }

    /// <summary>Nobody is asked into a team that is no more.</summary>
    public void OnDismissed(long team)
    {
        var withdrawn = items.FindAll(item => item.info.TeamId == team);
        if (withdrawn.Count == 0) return;
        foreach (var item in withdrawn)
        {
            items.Remove(item);
            // An answer that comes in the same moment finds it gone.
            item.Object.DestroyNow();
        }
        Util.ShowFlyText("对方取消了邀请", 3);
        if (items.Count == 0) Close();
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
        if (items.Find(item => item.info.InviterId == push.InviterId) is { } known)
        {
            known.InitData(push);
            return;
        }
        var row = itemTemplate.CopyTo(tabScrollView.Content.Object);
        row.IsActive = true;
        var made = row.Get<CommonTeamInviteeItemController>()!;
        made.InitData(push);
        items.Add(made);
    }

    private void Clear()
    {
        foreach (var item in items) item.Object.Destroy();
        items.Clear();
    }
}
