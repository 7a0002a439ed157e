using DefProto;
using GameType = DefProto.Game.Types.Type;
using ShowBtnEnum = Client.UIMsgSecondaryConfirm.ShowBtnEnum;

namespace Client;

/// <summary>Another round with the same players, if all of them want one.</summary>
public sealed partial class ParkourDataManager
{
    private SCParkourRenewPush? m_ParkourRenewPush;
    private UIMsgSecondaryConfirm? m_UIMsgSecondaryConfirm;
    private bool m_IsShowSecondaryPanel;
    private bool m_IsShowWaitingPanel;

    /// <summary>Nobody takes the place of who has left.</summary>
    public bool CanRunAgain => GameManager.Instance.OtherPlayers.Count + 1 >= NeededPlayers;

    private int NeededPlayers => MatchLoginState switch
    {
        GameType.ParkourFennikSolo => 2,
        GameType.ParkourFennikOppose => 4,
        _ => 0,
    };

    /// <summary>Whoever is at the finish, or has won, may ask for another round.</summary>
    public void OfferRestart() => Screen?.SetParkourRestartObjState(
        CanRunAgain && (SelfTeamFinished || (CurrentGameState == ParkourGameState.Finished && SelfTeamID == WinTeamId)));

    public void SetSCParkourRenewPush(SCParkourRenewPush? push)
    {
        // Whoever has just left the race is asked nothing in the lobby.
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
        // A friend may have gone for a cup of tea.
        WaitingBoxCommon.ShowWaittingBox("等待其他玩家选择", "等待中", () => Answer(false));
        m_IsShowWaitingPanel = true;
    }

    private void ShowRestartPanel()
    {
        if (m_ParkourRenewPush is not { } push
            || push.DisagreeUid != 0
            || push.ReadyUid.Contains(DataManager.Instance.uid))
            return;
        if (GameManager.Instance.GetPlayer(push.PromoterId) is not { } promoter) return;
        // The next who agrees is no reason to ask once more.
        m_IsShowSecondaryPanel = true;
        m_UIMsgSecondaryConfirm = UIManager.Instance.ShowSecondaryConfirm(
            "", promoter.playerData.nick_name + "提议再来一次默契对决，是否同意！",
            [
                new() { BtnTxtInfo = "再来一次", OnBtnClickAction = () => Answer(true) },
                new() { BtnTxtInfo = "算了", OnBtnClickAction = () => Answer(false) }
            ],
            ShowBtnEnum.BlueBlue, () => Answer(false));
    }

    private static void Answer(bool agrees) => GameService.Instance.OnCSParkourRenew(agrees);

    /// <summary>A question that came while the player chose a present is asked now.</summary>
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
