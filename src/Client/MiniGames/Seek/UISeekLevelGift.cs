/*
 * Shows a gift offer for one teammate and reports how it ended. OnOpened stores the argument that
 * the other methods rely on and fills in the texts and pictures. OnSendClick tries to buy the
 * gift, and OnClosed passes the outcome to the opener through onClose. OnFrame checks whether the
 * receiver has left.
 */
using DefProto;

namespace Client;

/// <summary>Offers the player a gift for their teammate after a level of the item search.</summary>
public sealed class UISeekLevelGift : UIPopWindow<UISeekLevelGift.Arg>
{
    private const int FullPrice = 100;

    public Text TipText;
    public Text PlayerName;
    public Image PlayerIcon;
    public Text GiftName;
    public Image GiftIcon;
    public SceneObject discount;
    public Text OriginPriceText;
    public Text ActualPriceText;
    public Text DiscountText;

    private Arg arg = null!;
    private bool alreadySend;

    protected override void OnOpened(Arg? arg)
    {
        this.arg = arg!;
        var (player, gift) = (this.arg.targetPlayer, this.arg.gift);
        TipText.Object.IsActive = gift.IsSpecial;
        PlayerName.Value = player.User.Nickname;
        FormTeamDataManager.Instance.ShowHeadPic(PlayerIcon, player.User.PhotoUrl);
        if (TableManager.Instance.GetGiftByID(gift.Id) is { } row)
        {
            GiftName.Value = row.Name ?? "";
            Util.LoadAndSetImageSprite(GiftIcon, row.Icon);
        }
        // Discount is the percentage still to be paid, so 100 means no reduction and hides the
        // discount display.
        discount.IsActive = gift.Discount != FullPrice;
        ActualPriceText.Value = $"{gift.Price}金币";
        OriginPriceText.Value = $"{gift.OriginalPrice}金币";
        DiscountText.Value = Util.GetDiscountStr(gift.Discount);
        GameService.Instance.RefreshAllMoney(0, 0, 0, "SeekLevelGift_Open", 0);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", "find_something_end_gift"), ("param1", gift.IsSpecial ? "" : gift.Id.ToString()),
            ("param2", gift.IsSpecial ? gift.Id.ToString() : ""), ("param3", FormTeamDataManager.Instance.GameUid));
    }

    public void OnSendClick() => SubGameGifts.TryBuyGift(arg.gift, arg.targetPlayer.User.Uid, "UISeekLevelGift", () =>
    {
        // Must be set before Close, because OnClosed reads it to decide what to report. The window
        // may already be gone when the purchase succeeds, hence the IsAlive check.
        alreadySend = true;
        arg.onSendGift();
        if (IsAlive) Close();
    }, _ => Util.ShowFlyText("礼物购买失败，请重试"));

    public override void OnClosed()
    {
        base.OnClosed();
        arg.onClose(alreadySend);
        // Tells the server that the gift phase is over only when nothing was sent.
        if (!alreadySend) GameService.Instance.OnCSFindSomethingGiftEnd();
    }

    protected override void OnFrame() => SubGameGifts.CloseIfReceiverLeft(arg.targetPlayer.User.Uid, this);

    /// <param name="onClose">Called with true if the player has sent the gift, and with false if they haven't.</param>
    public sealed record Arg(HouseGamePlayer targetPlayer, GiftGoods gift, Action onSendGift, Action<bool> onClose);
}
