/*
 * Offers gifts after a match and makes sure that the player then asks to leave it. OnOpened shows
 * the result, finds the receiver and hands the offered gifts to the slots. Sending buys the
 * selected gift and closes the window, while closing without a purchase requests the leave
 * directly.
 */
using DefProto;

namespace Client;

/// <summary>The window after a billiards match in which a player can buy a gift for their opponent or their teammate.</summary>
public sealed class UIBilliardEndGiftPop : UIPopWindow<SCBilliardsEndGift>
{
    public Text title;
    public Text TipText;
    public Text TargetName;
    public Image TargetHead;
    public UIBilliardEndGiftItem[] GiftItems = [];

    /// <summary>
    /// Set once BuyGift has accepted a purchase. The request to leave is then up to the callback
    /// given to BuyGift, and OnClosed must not send it as well.
    /// </summary>
    private bool requestSent;
    private long targetUid;

    /// <summary>
    /// CheckNull comes first, so that Instance isn't touched when there is no manager.
    /// </summary>
    private static SubGameBilliard? Game =>
        SubGameManager.CheckNull() ? null : SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    protected override void OnOpened(SCBilliardsEndGift? arg)
    {
        if (arg is not { } offer) return;
        GameService.Instance.RefreshAllMoney(0, 0, 0, "BilliardEndGift_Open", 0);
        Game?.ShowWinOrLoss(Get<RoundEnding>()!, title, (int)(Game.CurrentGameEndData?.WinnerTeamId ?? 0));
        targetUid = BilliardOffers.FindGiftReceiverUid();
        BilliardOffers.ShowReceiver(targetUid, TargetName, TargetHead);
        // Slots beyond the offer are hidden and receive null. With one gift and two slots, the
        // second slot is hidden and its GiftInfo is null.
        for (var i = 0; i < GiftItems.Length; i++)
        {
            GiftItems[i].Object.IsActive = i < offer.List.Count;
            GiftItems[i].Setup(offer.List.ElementAtOrDefault(i));
        }
        var winner = Game?.GetTeamById((int)(Game.CurrentGameEndData?.WinnerTeamId ?? 0));
        // The last argument is "1" if the local player is in the winning team, "0" if not, and
        // empty if no winner is known.
        BilliardOffers.TrackWindowOpened(
            "billiards_end_gift", BilliardOffers.ShowAchievement(TipText, offer.SpecialGiftType),
            winner is null ? "" : winner.IsMember(DataManager.Instance.uid) ? "1" : "0");
    }

    public override void OnClosed()
    {
        if (Game is { } game)
        {
            if (!requestSent) game.RequestToLeaveMatch();
            if (BilliardGameManager.Instance.gameControllerScript is { } screen)
            {
                screen.showWaitOtherChooseGiftGo = true;
                screen.SetWaitForGiftNoticeVisible(true);
            }
        }
        base.OnClosed();
    }

    protected override void OnFrame() => SubGameGifts.CloseIfReceiverLeft(targetUid, this);

    public void OnSendGiftClick()
    {
        var gift = GiftItems.FirstOrDefault(item => item.IsSelected)?.GiftInfo;
        // If BuyGift returns false, the window stays open and the player can choose again.
        if (!BilliardOffers.BuyGift(gift, targetUid, "BilliardEndGift", "礼物购买失败", () => Game?.RequestToLeaveMatch())) return;
        // Must be set before Close, because OnClosed reads it.
        requestSent = true;
        Close();
    }
}
