using DefProto;
using GameType = DefProto.Game.Types.Type;
using ShowBtnEnum = Client.UIMsgSecondaryConfirm.ShowBtnEnum;

namespace Client;

/// <summary>Starts another parkour race with the same players, if all of them agree.</summary>
public sealed partial class ParkourDataManager
{
    private SCParkourRenewPush? m_ParkourRenewPush;
    private UIMsgSecondaryConfirm? m_UIMsgSecondaryConfirm;
    private bool m_IsShowSecondaryPanel;
    private bool m_IsShowWaitingPanel;

    /// <summary>Whether there are enough players for another race. Players who leave aren't replaced.</summary>
    public bool CanRunAgain => GameManager.Instance.OtherPlayers.Count + 1 >= NeededPlayers;

    private int NeededPlayers => MatchLoginState switch
    {
        GameType.ParkourFennikSolo => 2,
        GameType.ParkourFennikOppose => 4,
        _ => 0,
    };

    /// <summary>Shows the button for another race if the player's team has won or finished, and enough players are left.</summary>
    public void UpdateRestartButton() => Screen?.SetParkourRestartObjState(
        CanRunAgain && (SelfTeamFinished || (CurrentGameState == ParkourGameState.Finished && SelfTeamID == WinTeamId)));

    public void SetSCParkourRenewPush(SCParkourRenewPush? push)
    {
        // Don't ask players who have already left the race.
        if (push is null || CurrentGameState == ParkourGameState.Idle) return;
        m_ParkourRenewPush = push;
        EventDispatcher.Instance.DispatchEvent(EventType.ParkourRenewPush, push);
        var own = DataManager.Instance.uid;
        if (push.CanNot)
        {
            Util.ShowFlyText("所需玩家数量不足");
            CloseTipPanel();
        }
        else if (push.DisagreeUid != 0)
        {
            if (push.DisagreeUid != own && GameManager.Instance.GetPlayer(push.DisagreeUid) is { } other)
                Util.ShowFlyText(other.playerData.nick_name + (push.DisagreeUid == push.PromoterId ? "取消了提议" : "拒绝了提议"));
            CloseTipPanel();
        }
        else if (push.ReadyUid.Contains(own))
        {
            Wait(push);
        }
        else if (!m_GiftPopWindows.IsAlive() && !m_IsShowSecondaryPanel)
        {
            ShowRestartPanel();
        }
    }

    private void Wait(SCParkourRenewPush push)
    {
        if (m_IsShowWaitingPanel) return;
        if (m_UIMsgSecondaryConfirm.IsAlive()) m_UIMsgSecondaryConfirm.CloseAction();
        m_UIMsgSecondaryConfirm = null;
        if (push.ReadyUid.Count == NeededPlayers) return;
        // Let the player cancel, because the others may take a long time to answer.
        WaitingBoxCommon.ShowWaittingBox("等待其他玩家选择", "等待中", () => AnswerRestartQuestion(false));
        m_IsShowWaitingPanel = true;
    }

    private void ShowRestartPanel()
    {
        if (m_ParkourRenewPush is not { } push
            || push.DisagreeUid != 0
            || push.ReadyUid.Contains(DataManager.Instance.uid))
            return;
        if (GameManager.Instance.GetPlayer(push.PromoterId) is not { } promoter) return;
        // Ask the player only once, although the server sends an update each time another player agrees.
        m_IsShowSecondaryPanel = true;
        m_UIMsgSecondaryConfirm = UIManager.Instance.ShowSecondaryConfirm(
            "", promoter.playerData.nick_name + "提议再来一次默契对决，是否同意！",
            [
                new() { BtnTxtInfo = "再来一次", OnBtnClickAction = () => AnswerRestartQuestion(true) },
                new() { BtnTxtInfo = "算了", OnBtnClickAction = () => AnswerRestartQuestion(false) }
            ],
            ShowBtnEnum.BlueBlue, () => AnswerRestartQuestion(false));
    }

    private static void AnswerRestartQuestion(bool wantsRestart) => GameService.Instance.OnCSParkourRenew(wantsRestart);

    /// <summary>If the question about another race arrived while the player was choosing a gift, shows it now.</summary>
    private void FennikGiftCloseCallBack()
    {
        m_GiftPopWindows = null;
        if (m_IsShowEndGift && m_ParkourRenewPush is { CanNot: false }) ShowRestartPanel();
    }

    private void CloseTipPanel()
    {
        if (m_IsShowWaitingPanel) EventDispatcher.Instance.DispatchEvent(EventType.UIWaitingBoxCommonClose);
        if (m_UIMsgSecondaryConfirm.IsAlive()) m_UIMsgSecondaryConfirm.CloseAction();
        m_UIMsgSecondaryConfirm = null;
        m_IsShowSecondaryPanel = m_IsShowWaitingPanel = false;
    }

    private void ResetFennikState()
    {
        CloseTipPanel();
        m_IsShowEndGift = false;
        foreach (var dialog in m_UIMsgSecondaryConfirmList)
            if (dialog.IsAlive()) dialog.OnClickClose();
        m_UIMsgSecondaryConfirmList.Clear();
        EventDispatcher.Instance.DispatchEvent(EventType.UIParkourWinClose);
        m_IsHasSendEndGift = false;
    }
}
