using DefProto;
using GiftType = DefProto.Billiards.Types.GiftType;

namespace Client;

/// <summary>Handles the end of a billiards match: the result, the gifts and the way back to the lobby.</summary>
public sealed partial class SubGameBilliard
{
    private const int EndGiftDelay = 3000;

    private bool canLeave;
    private float popQuitViewDelay = 0.2f;
    private bool hasPopQuitView;

    /// <summary>An empty window that hides the others while a gift is being shown.</summary>
    private UIPopWindow? topEmptyPop;

    /// <summary>The result of the match, or null until the match has ended.</summary>
    public SCBilliardsEnd? CurrentGameEndData { get; private set; }

    public static void TrackSpecialGift(int giftType) => TrackPointManager.TrackPoint(
        TrackPointManager.EVENT_TRACK, ("track_name", "billiards_special_gift"),
        ("param1", (GiftType)giftType switch { GiftType.TripleHit => "1", GiftType.PentaHit => "2", GiftType.OneShotWin => "3", _ => "0" }),
        ("param2", FormTeamDataManager.Instance.GameUid));

    private void TrackOwnSpecialGift(SCBilliardsGiftInfoPush push)
    {
        if (push.PlayerUid == OwnUid) TrackSpecialGift(push.GiftType);
    }

    private void OnGameEnd(SCBilliardsEnd push)
    {
        CurrentGameEndData = push;
        if (IsSpectator || !IsGameRunning)
        {
            OpenLeaveWindow();
            return;
        }
        if (push.WinnerTeamId != 0 && GetTeamById((int)push.WinnerTeamId) is { } winner) ShowMatchResult(winner.IsMember(OwnUid));
        Table.stopTimer = true;
        Table.hasCueInHand = false;
        Table.movingPlatforms?.ok = false;
        Table.gameControllerScript?.DestroyAllGiftBox();
        Table.gameControllerScript?.OnMatchEnded();
        if (push.WinnerTeamId != 0)
        {
            After(EndGiftDelay, () => OfferEndGift(push));
            return;
        }
        FormTeamDataManager.Instance.TrackPointGameResult(FormTeamDataManager.ResultEnum.Draw, -1);
        RequestToLeaveMatch();
    }

    private void ShowMatchResult(bool hasWon)
    {
        Table.iWon = hasWon;
        Table.cueController?.ShowMatchResult(hasWon);
        FormTeamDataManager.Instance.TrackPointGameResult(
            hasWon ? FormTeamDataManager.ResultEnum.Win : FormTeamDataManager.ResultEnum.Lost, -1);
    }

    /// <summary>Shows whether the player has won.</summary>
    /// <param name="winnerTeamId">ID of the team that has won, or 0 if there is none.</param>
    internal void ShowWinOrLoss(RoundEnding ending, Text title, int winnerTeamId)
    {
        var isDecided = !IsSpectator && GetTeamById(winnerTeamId) is not null;
        var hasWon = isDecided && GetTeamById(winnerTeamId)!.IsMember(OwnUid);
        ending.Show(hasWon ? RoundEnding.Outcome.Won : isDecided ? RoundEnding.Outcome.Lost : RoundEnding.Outcome.Even);
        if (isDecided) title.Value = hasWon ? "胜利！" : "惜败";
    }

    private void OfferEndGift(SCBilliardsEnd push)
    {
        // Skip the offer if there are no gifts, or if the player who would receive one has left.
        if (!push.Gifts.TryGetValue(OwnUid, out var offer) || offer.List.Count == 0
            || !IsPlayerOnline(BilliardOffers.FindGiftReceiverUid()))
        {
            RequestToLeaveMatch();
            return;
        }
        if (offer.SpecialGiftType != 0) TrackSpecialGift(offer.SpecialGiftType);
        UIManager.Instance.OpenPopWindow(offer.List.Count == 1 ? UIDef.BilliardEndGiftPop_single : UIDef.BilliardEndGiftPop, args: offer);
    }

    /// <summary>Asks the server whether the player may leave the match. If the request fails, they may leave anyway.</summary>
    internal void RequestToLeaveMatch() => GameService.Instance.BilliardRequestLeave(() => canLeave = true);

    private void OnLeavingAllowed(SCBilliardsQuitPush push)
    {
        canLeave = true;
        Table.gameControllerScript?.SetWaitForGiftNoticeVisible(false);
    }

    private void OpenLeaveWindowWhenAllowed()
    {
        if (!canLeave || hasPopQuitView || Gifts is { HasPlayingGift: true }) return;
        popQuitViewDelay -= World.Current.Time.UnscaledDelta;
        if (popQuitViewDelay <= 0) OpenLeaveWindow();
    }

    private void OpenLeaveWindow()
    {
        if (hasPopQuitView) return;
        hasPopQuitView = true;
        UIManager.Instance.OpenPopWindow(UIDef.BilliardSettlement, args: (int)(CurrentGameEndData?.WinnerTeamId ?? 0));
    }

    /// <summary>Hides all windows while a gift is being shown, and brings them back after the last gift.</summary>
    protected override void OnGift(GiftManager.GiftInfo gift, bool isShown)
    {
        if (isShown) HideWindowsDuringGift();
        else if (Gifts is not { HasPlayingGift: true }) RestoreHiddenWindows();
        var isOver = CurrentGameEndData is not null && !IsSpectator;
        Table.cueController?.SetResultBannerVisible(!isShown && isOver);
        Table.gameControllerScript?.SetWaitForGiftNoticeVisible(
            !isShown && isOver && !canLeave && Table.gameControllerScript.showWaitOtherChooseGiftGo);
    }

    private void HideWindowsDuringGift()
    {
        if (topEmptyPop is not null || UIManager.Instance.GetTopPopWindow() is null) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIEmptyPop, window => topEmptyPop = window);
    }

    private void RestoreHiddenWindows()
    {
        if (topEmptyPop is not { } cover) return;
        topEmptyPop = null;
        cover.Close();
    }
}
