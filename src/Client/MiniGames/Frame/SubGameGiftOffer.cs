using DefProto;

namespace Client;

/// <summary>Offers the player a gift for someone else after a round.</summary>
public abstract class SubGameGiftOffer : UISubPopWindow
{
    private const float HintTime = 2;

    /// <summary>Milliseconds before the buy button works, so that players don't buy a gift by accident.</summary>
    private const int BuyDelay = 700;

    private const int FullPrice = 100;

    public Button button;
    public Text TipText;
    public Text PlayerName;
    public Image PlayerIcon;
    public Text GiftName;
    public Image GiftIcon;
    public SceneObject[] DiscountGos = [];
    public Text OriginPriceText;
    public Text ActualPriceText;
    public Text DiscountText;

    private Offer? offer;

    /// <summary>Name that is reported if the player buys coins from this window.</summary>
    private protected abstract string Source { get; }

    private protected virtual string OpenSource => Source + "_Open";

    /// <summary>Name of this window in usage reports.</summary>
    private protected abstract string ReportName { get; }

    /// <summary>Name of the event that is sent when a gift appears or disappears.</summary>
    private protected abstract string ShowEvent { get; }

    private protected abstract string CloseEvent { get; }

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        offer = ReadOffer(arg);
        if (offer is null)
        {
            Close();
            return;
        }
        GameService.Instance.RefreshAllMoney(0, 0, 0, OpenSource, 0);
        EnableSendButton(false);
        this.RunAfter(BuyDelay, () => EnableSendButton(true));
        if (offer.Gift is { } gift) ShowGiftWithPrice(gift);
        if (offer.Target is { } target)
        {
            PlayerName.Value = target.Name;
            FormTeamDataManager.Instance.ShowHeadPic(PlayerIcon, target.Photo);
        }
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(ShowEvent, OnGiftShownOrHidden);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", ReportName), ("param1", offer.Gift is { } offered ? offered.Id.ToString() : ""),
            ("param2", FormTeamDataManager.Instance.GameUid));
    }

    public override void OnClosed()
    {
        base.OnClosed();
        offer?.Closed?.Invoke();
        EventDispatcher.Instance.DispatchEvent(CloseEvent);
    }

    public void OnSendClick()
    {
        if (offer is not { Gift: { } gift, Target: { } target }) return;
        // The discount applies only to the first purchase, so restore the full price afterwards.
        var isBought = SubGameGifts.TryBuyGift(
            gift, target.Uid, Source, () => (gift.Price, gift.Discount) = (gift.OriginalPrice, FullPrice), code =>
            {
                Util.ShowFlyText(SubGameGifts.GetFailureText(code), HintTime);
                if (IsAlive) EnableSendButton(true);
            });
        if (isBought) EnableSendButton(false);
    }

    /// <summary>Returns the offer that the game has passed to the window, or null if there is none.</summary>
    private protected abstract Offer? ReadOffer(object? arg);

    private protected virtual bool ShouldShowSpecialOfferText(GiftGoods gift) => gift.Discount < FullPrice;

    protected override void OnFrame()
    {
        if (offer?.Target is { } target) SubGameGifts.CloseIfReceiverLeft(target.Uid, this);
    }

    private void EnableSendButton(bool isEnabled) => button.Enabled = button.IsInteractable = isEnabled;

    private void ShowGiftWithPrice(GiftGoods gift)
    {
        var isCheaper = gift.Discount < FullPrice;
        TipText.Object.IsActive = ShouldShowSpecialOfferText(gift);
        foreach (var thing in DiscountGos) thing.IsActive = isCheaper;
        if (TableManager.Instance.GetGiftByID(gift.Id) is { } row)
        {
            GiftName.Value = row.Name ?? "";
            Util.LoadAndSetImageSprite(GiftIcon, row.Icon);
        }
        ActualPriceText.Value = $"{gift.Price}金币";
        if (!isCheaper) return;
        OriginPriceText.Value = $"{gift.OriginalPrice}金币";
        DiscountText.Value = Util.GetDiscountStr(gift.Discount);
    }

    /// <summary>Closes the offer when its gift appears, so that the player can see the gift.</summary>
    private void OnGiftShownOrHidden(GiftManager.GiftInfo gift, bool isShown)
    {
        if (isShown && offer is { Gift: { } offered, Target: { } target } && gift.giftEvent.Item?.TypeId == offered.Id
            && gift.giftEvent.FromUid == DataManager.Instance.uid && gift.TargetUid == target.Uid) Close();
    }

    private protected sealed record Receiver(long Uid, string Name, string Photo);

    /// <param name="Target">The player who gets the gift, or null if they have left.</param>
    private protected sealed record Offer(GiftGoods? Gift, Receiver? Target, Action? Closed);
}
