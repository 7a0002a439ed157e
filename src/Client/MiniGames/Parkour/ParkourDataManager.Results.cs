using DefProto;
using ResultEnum = Client.FormTeamDataManager.ResultEnum;
using SecondaryItemData = Client.UIMsgSecondaryBtnItem.SecondaryItemData;
using ShowBtnEnum = Client.UIMsgSecondaryConfirm.ShowBtnEnum;

namespace Client;

/// <summary>Shows the result of the parkour race, and offers the player a gift for their teammate.</summary>
public sealed partial class ParkourDataManager
{
    private readonly List<UIMsgSecondaryConfirm?> m_UIMsgSecondaryConfirmList = [];
    private UIPopWindow? m_GiftPopWindows;
    private bool m_IsShowEndGift;
    private bool m_IsHasSendEndGift;

    /// <summary>Whether the player has been told about the lucky bag points that they won in this race.</summary>
    public bool IsShowBlindBoxTip { get; private set; }

    /// <summary>Whether the player is running with their partner, and can win points for the couple's lucky bags.</summary>
    private static bool CanWinLuckyBagPoints
    {
        get
        {
            var partner = DataManager.Instance.CPId;
            return partner != 0 && Group.GetOtherPlayerId() == partner && BlindBoxDataManager.IsShowBlindBoxModel();
        }
    }

    private string ExitHint => $"想{(IsFennikLogin() && CanRunAgain ? "再比一场" : "回到乐园")}，就点右上角的“退出”";

    public void OnMatchTeamFinishPush(SCParkourFinishPush push)
    {
        ParkourFinishData = push;
        FinishTeams.Add(push.TeamId);
        FinishTeamsTime.TryAdd(push.TeamId, TimeUtil.GetServerTimeStampToMilliseconds() - RealStartGameTimestamp);
        if (push.TeamId != SelfTeamID) return;
        if (IsFennikLogin())
        {
            UpdateRestartButton();
            if (m_IsShowEndGift) return;
            m_IsShowEndGift = true;
            ShowGiftOffer();
        }
        else if (CanWinLuckyBagPoints && !IsShowBlindBoxTip)
        {
            IsShowBlindBoxTip = true;
            BlindBoxDataManager.Instance.SetParkourGetData();
            static void ShowPoints() => BlindBoxDataManager.Instance.ShowFlyEffect(true);
            UIManager.Instance.ShowSecondaryConfirm(
                "恭喜！", "您的队伍到达终点!\n您和您的CP将获得10点活跃值奖励！", [new() { BtnTxtInfo = "太好了!", OnBtnClickAction = ShowPoints }], ShowBtnEnum.Blue,
                ShowPoints);
        }
    }

    public void OnMatchEndPush(SCParkourEndPush push)
    {
        // Ignore the result if the player has already left the race.
        if (CurrentGameState == ParkourGameState.Idle) return;
        (WinTeamId, SurrenderPlayerID, CurrentGameState) = (push.WinTeamId, push.QuitId, ParkourGameState.Finished);
        var hasWon = SelfTeamID == WinTeamId;
        if (hasWon) ShowVictoryMessage();
        else ShowDefeatMessage();
        if (IsFennikLogin())
        {
            UpdateRestartButton();
            FormTeamDataManager.Instance.TrackPointGameResult(hasWon ? ResultEnum.Win : ResultEnum.Lost, -1);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.ParkourGameEnd, push);
    }

    public void ShowParkourEndGift() => UIParkourEndGift.ShowUIParkourEndGift(FennikGiftCloseCallBack, window => m_GiftPopWindows = window);

    /// <summary>Shows or hides the button for giving a gift. The button appears only once in each race.</summary>
    public void SetGiftObjState(bool isShow)
    {
        if (!isShow) Screen?.SetParkourEndGiftObjState(false);
        else if (IsFennikLogin() && !m_IsHasSendEndGift) Screen?.SetParkourEndGiftObjState(true);
        m_IsHasSendEndGift = true;
    }

    /// <summary>Withdraws the offer to give a gift, because the teammate has left.</summary>
    public void WithdrawGiftOffer()
    {
        Screen?.SetParkourEndGiftObjState(false);
        if (m_GiftPopWindows.IsAlive()) m_GiftPopWindows.Close();
    }

    private void ShowGiftOffer()
    {
        // Don't offer a gift if the teammate is a resident, or has left while the player was reading the result.
        if (ParkourFinishData is not { NormalGiftId: > 0 } || Group.FindTeammate() is null) return;
        ShowParkourEndGift();
        SetGiftObjState(true);
    }

    private void ShowVictoryMessage()
    {
        var isForBag = !IsFennikLogin() && CanWinLuckyBagPoints;
        var getsPoints = isForBag && !HasAnySurrender;
        var info = "您的队伍获得了胜利" + (getsPoints ? "!\n您和您的CP将获得10点活跃值奖励！" : isForBag ? "!\n(继续前进到达终点将获得10点活跃值奖励)" : "");
        if (getsPoints)
        {
            IsShowBlindBoxTip = true;
            BlindBoxDataManager.Instance.SetParkourGetData();
        }
        if (IsFennikLogin() && !HasAnySurrender) m_IsShowEndGift = true;
        UIParkourWin.ShowUIParkourWin("恭喜！", info, "太好了！", null, OnWindowClosed);

        void OnWindowClosed()
        {
            // Winners from the game's own lobby don't need this hint, because they have a button for another race.
            if (!IsFennikLogin()) Util.ShowFlyText(ExitHint, 5);
            if (HasAnySurrender) return;
            BlindBoxDataManager.Instance.ShowFlyEffect(getsPoints);
            if (IsFennikLogin() && !m_GiftPopWindows.IsAlive()) ShowGiftOffer();
        }
    }

    private void ShowDefeatMessage()
    {
        if (!HasAnySurrender)
        {
            var more = !IsFennikLogin() && CanWinLuckyBagPoints ? "\n(继续前进到达终点将获得10点活跃值奖励)" : "";
            var dialog = ShowDefeatWindow("对方队伍率先到达终点" + more, new() { BtnTxtInfo = "真可惜" }, null);
            UIUtils.ShowLine(dialog?.hint, $"可以接着跑到终点。\n{ExitHint}");
        }
        else if (SurrenderPlayerID != DataManager.Instance.uid)
        {
            Action leave = IsFennikLogin() ? () => App.QuitToGameEntry() : SceneParkourController.GoToPark;
            ShowDefeatWindow("您的队友离开了比赛", new() { BtnTxtInfo = "确定", OnBtnClickAction = leave }, leave);
        }
    }

    private UIMsgSecondaryConfirm? ShowDefeatWindow(string message, SecondaryItemData button, Action? onClose)
    {
        var dialog = UIManager.Instance.ShowSecondaryConfirm(
            "很遗憾...", message, [button], ShowBtnEnum.Blue, onClose, template: UIDef.UIMsgLost);
        m_UIMsgSecondaryConfirmList.Add(dialog);
        return dialog;
    }
}
