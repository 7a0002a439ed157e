/*
 * Offers a single gift for one player during a match. The argument names the receiver and the
 * gift, and OnOpened stores it for the later steps. The window closes after an accepted purchase,
 * on the event that the gift was given, at the end of the match, or through the check whether the
 * receiver has left.
 */
using DefProto;

namespace Client;

/// <summary>The window in which a billiards player buys the gift from a gift box for another player.</summary>
public sealed class UIBilliardGiftBoxPop : UIPopWindow<UIBilliardGiftBoxPop.Arg>
{
    public Text TipText;
    public Text TargetName;
    public Image TargetHead;
    public Image GiftIcon;
    public SceneObject[] DiscountGos = [];
    public Text OriginPriceText;
    public Text ActualPriceText;
    public Text DiscountText;

    /// <summary>
    /// Null until the window opens with an argument. Clicks and frames check it, because they can't
    /// work without a receiver and a gift.
    /// </summary>
    private Arg? arg;

    protected override void OnOpened(Arg? arg)
    {
        // An argument without a gift ends the setup here, before the listener is added and the
        // window is tracked.
        if ((this.arg = arg)?.GiftInfo is not { Gift: { } gift } info) return;
        GameService.Instance.RefreshAllMoney(0, 0, 0, "BilliardBoxGift_Open", 0);
        EventDispatcher.Instance.AddListener<Event>(EventType.OnFennikGiftEvent, CloseWhenGiftIsGiven);
        if (TableManager.Instance.GetGiftByID(gift.GiftId)?.Icon is { } icon) GiftIcon.Sprite = ResourceManager.Instance.LoadSprite(icon);
        BilliardOffers.ShowPrice(gift, DiscountGos, OriginPriceText, ActualPriceText, DiscountText);
        BilliardOffers.ShowReceiver(this.arg.TargetUid, TargetName, TargetHead);
        BilliardOffers.TrackWindowOpened("billiards_box_gift", BilliardOffers.ShowAchievement(TipText, info.GiftType));
    }

    public void OnSendClick()
    {
        // A purchase that BuyGift turns down leaves the window open for another try.
        if (arg is not null && BilliardOffers.BuyGift(arg.GiftInfo.Gift, arg.TargetUid, "BilliardBoxGift", "礼物购买失败，请重试")) Close();
    }

    /// <summary>Closes the window when the match ends, or when the player who would receive the gift leaves.</summary>
    protected override void OnFrame()
    {
        // m_IsClose prevents another Close on a window that is already closing.
        if (arg is null || m_IsClose) return;
        // End data exists only once the match has a result, so its presence is taken as the end.
        if (SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>() is { CurrentGameEndData: not null }) Close();
        else SubGameGifts.CloseIfReceiverLeft(arg.TargetUid, this);
    }

    private void CloseWhenGiftIsGiven(Event giftEvent)
    {
        // All three must match: a gift event, sent by the local player, with the gift on offer.
        // The same gift from another player leaves the window open.
        if (giftEvent.TypeId == Event.Types.EventType.FennikGift
            && giftEvent.FromUid == DataManager.Instance.uid
            && giftEvent.Item?.TypeId == arg?.GiftInfo.Gift.GiftId)
            Close();
    }

    public sealed record Arg(long TargetUid, SCBilliardsGiftInfoPush GiftInfo);
}
