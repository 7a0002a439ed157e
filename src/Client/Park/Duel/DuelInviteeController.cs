/*
 * Shows who sent a duel invitation and counts down the seconds until it expires. The player's
 * answer goes to the server through GameService, and a successful acceptance leads to
 * DuelDataManager.PrepareDuel. The window closes as soon as an answer is sent, without waiting for
 * the reply. If the invitation is cancelled first, the DuelInvite event reaches OnInvitee, which
 * says why and closes the window.
 */
using DefProto;

namespace Client;

/// <summary>The window in which the player accepts or declines a duel before the time runs out.</summary>
public sealed class DuelInviteeController : UIPopWindow<SCDuelInvitePush>
{
    private const string WithdrawnText = "对方取消了邀请";
    private const string ExpiredText = "邀请超时取消";

    public Text CountdownText;
    public Text ContentText;

    private SCDuelInvitePush invitePush;
    private long lastDiff;

    protected override void OnOpened(SCDuelInvitePush? arg)
    {
        invitePush = arg!;
        ShowRemainingSeconds((invitePush.TimeOut - TimeUtil.GetServerTimeStampToMilliseconds()) / 1000);
        ContentText.Value = GameManager.Instance.GetPlayer(invitePush.InviterUid)?.playerData.nick_name + " 对你发出决斗邀请";
        EventDispatcher.Instance.AddListener<SCDuelInvitePush>(EventType.DuelInvite, OnInvitee);
    }

    /// <summary>
    /// Closing the window with its button counts as declining.
    /// </summary>
    public override void OnBtnClose() => Reject();

    public void Agree()
    {
        // After the window has closed, further clicks must not send a second answer.
        if (m_IsClose) return;
        Track("1");
        // The callbacks run later, so they use the values from the moment of the click. A changed
        // DuelGameID then shows that another duel has begun in the meantime.
        var (invitation, previousGameId) = (invitePush, DuelDataManager.Instance.DuelGameID);
        GameService.Instance.DuelInviteReply(
            invitation.Id, true, _ => DuelDataManager.Instance.PrepareDuel(invitation.GameId, invitation.InviterUid),
            (_, _) =>
            {
                // Show no error if a duel has already begun because both players accepted each other's invitations.
                if (DuelDataManager.Instance.DuelGameID != previousGameId) return;
                // The reason is worked out from the clock: past TimeOut the invitation has
                // expired, otherwise it was withdrawn.
                Util.ShowFlyText(TimeUtil.GetServerTimeStampToMilliseconds() >= invitation.TimeOut ? ExpiredText : WithdrawnText);
            });
        Close();
    }

    public void Reject()
    {
        if (m_IsClose) return;
        Track("0");
        GameService.Instance.DuelInviteReply(invitePush.Id, false);
        Close();
    }

    public void OnInvitee(SCDuelInvitePush push)
    {
        // The event can also carry other invitations, or one that isn't a cancellation.
        if (push.Id != invitePush.Id || !push.Cancel) return;
        Util.ShowFlyText(push.CancelType == Invite.Types.CancelType.CttimeOut ? ExpiredText : WithdrawnText);
        Close();
    }

    protected override void OnFrame()
    {
        var left = invitePush.TimeOut - TimeUtil.GetServerTimeStampToMilliseconds();
        // Whole seconds are rounded down, so 15,900 ms shows 15. Past the deadline the text stays
        // as it is, and closing is left to OnInvitee.
        if (left >= 0 && left / 1000 != lastDiff) ShowRemainingSeconds(left / 1000);
    }

    private void ShowRemainingSeconds(long seconds)
    {
        lastDiff = seconds;
        CountdownText.Value = seconds.ToString();
    }

    private void Track(string answer) => TrackPointManager.TrackPoint(
        TrackPointManager.EVENT_UI_CLICK, ("ui_name", "duel_response"), ("param1", answer), ("param2", invitePush.InviterUid));
}
