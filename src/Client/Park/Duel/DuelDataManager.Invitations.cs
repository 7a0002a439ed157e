/*
 * Carries a duel invitation from request to answer. InvitePlayerDuel asks the server and shows a
 * countdown until OnSCDuelInviteeReplyPush brings the answer, while OnSCDuelInvitePush queues or
 * withdraws invitations from others. An accepted invitation leads to PrepareDuel, which stores the
 * duel's IDs and then clears leftover questions and windows through ClearInviteState.
 */
using DefProto;
using CancelType = DefProto.Invite.Types.CancelType;

namespace Client;

/// <summary>Sends invitations to duels, and shows those that the player receives, one at a time.</summary>
public sealed partial class DuelDataManager
{
    private DuelInviteeController? DuelInviteWindow;

    public void InvitePlayerDuel(long opponentUid)
    {
        if (GameManager.Instance.selfPlayer?.IsInFacility() == true)
        {
            Util.ShowFlyText("先从设施上下来，再发起决斗吧", 2);
            return;
        }
        if (GameManager.Instance.selfPlayer is { } self && !self.HasRoomForDuel(opponentUid))
        {
            Util.ShowFlyText(UnsuitableGroundText);
            return;
        }
        GameService.Instance.DuelInvite(
            opponentUid,
            reply => WaittingBoxWithCountdown.ShowBox(() => GameService.Instance.DuelInviteCancel(reply.Id), reply.TimeOut),
            (code, message) =>
            {
                // OBE-071 shows the text that came with the error. Codes for which
                // GetInviteeRefusal returns null show no hint.
                var reason = code switch
                {
                    "OBE-109" => "目标玩家正在组队中",
                    "OBE-071" => message,
                    _ => RefusalTexts.GetInviteeRefusal(code),
                };
                if (reason is not null) Util.ShowFlyText(reason, 2);
            });
    }

    public void OnSCDuelInvitePush(SCDuelInvitePush push)
    {
        EventDispatcher.Instance.DispatchEvent(EventType.DuelInvite, push);
        // A cancelled invitation is matched by its Id and isn't queued as a new question.
        if (push.Cancel) GameManager.Instance.RemoveEndedInvitation<SCDuelInvitePush>(asked => asked.Id == push.Id, push.InviterUid);
        else
        {
            GameManager.Instance.AskWhenFree(
                push,
                () =>
                    UIManager.Instance.OpenPopWindow(
                        UIDef.UIDuelInvite, window => DuelInviteWindow = window as DuelInviteeController, push),
                asker: push.InviterUid);
        }
    }

    public void OnSCDuelInviteeReplyPush(SCDuelInviteReplyPush push)
    {
        if (push.IsAgree)
        {
            // PrepareDuel clears the waiting state itself, so the hint and CloseBox below are for
            // refusals only.
            PrepareDuel(push.GameId, push.InviteeUid);
            return;
        }
        Util.ShowFlyText(push.CancelType switch
        {
            CancelType.Ctmanual => "对方拒绝了你的邀请",
            CancelType.CtisPlaying => "对方正在玩其他项目",
            CancelType.CtleaveScene => "对方已离线",
            CancelType.CtagreeAnother => "对方没有接受你的邀请",
            CancelType.CttimeOut => "邀请超时取消",
            _ => "邀请失败",
        });
        WaittingBoxWithCountdown.CloseBox();
    }

    /// <summary>Looks for a place for a duel that both players have agreed to, and reports the result to the server.</summary>
    public void PrepareDuel(long gameId, long opponentUid)
    {
        (DuelGameID, OtherUid) = (gameId, opponentUid);
        // The IDs are stored before this call. Later duel messages count as the player's own only
        // if their GameId equals DuelGameID.
        GameManager.Instance.selfPlayer?.DuelReady(opponentUid);
        ClearInviteState();
    }

    /// <summary>
    /// Drops all queued duel invitations, so that none of them opens once a duel has been agreed.
    /// The window may be null or already closed, hence the check.
    /// </summary>
    public void ClearInviteState()
    {
        GameManager.Instance.RemoveQuestions<SCDuelInvitePush>(_ => true);
        UIManager.StopWaitingForReplies();
        if (DuelInviteWindow.IsAlive()) DuelInviteWindow.Close();
    }
}
