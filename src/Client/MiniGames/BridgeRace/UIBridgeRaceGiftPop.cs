using System.Globalization;

namespace Client;

/// <summary>Offers a gift for the mate.</summary>
public sealed class UIBridgeRaceGiftPop : UISubPopWindow
{
    private const string Source = "SubGameBridgeRaceGift";
    private const int NoDiscount = 100;
    private const float HintTime = 2;

    public Button button;
    public Text TipText;
    public Text PlayerName;
    public Image PlayerIcon;
    public Text GiftName;
    public Image GiftIcon;
    public SceneObject[] DiscountGos;
    public Text OriginPriceText;
    public Text ActualPriceText;
    public Text DiscountText;

    private Arg? arg;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        this.arg = arg as Arg;
        if (this.arg is not { } shown)
        {
            Close();
            return;
        }
        GameService.Instance.RefreshAllMoney(0, 0, 0, Source + "_Open", 0);
        SetButton(true);
        if (shown.giftInfo is { } gift) ShowGift(gift);
        if (shown.playerInfo is { } partner)
        {
            PlayerName.Value = partner.Nickname;
            if (FormTeamDataManager.Instance.GetHeadPic(partner.AvatarUrl) is { } picture) PlayerIcon.Sprite = picture;
        }
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(EventType.BridgeRaceShowGift, OnShowGift);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, new Dictionary<string, string>
        {
            ["ui_name"] = "bridgerace_end_gift",
            ["param1"] = shown.giftInfo?.GiftId.ToString(CultureInfo.InvariantCulture) ?? "",
            ["param2"] = FormTeamDataManager.Instance.GameUid.ToString(CultureInfo.InvariantCulture),
        });
    }

    public void OnSendClick()
    {
        if (arg is not { giftInfo: { } gift, playerInfo: { } partner } || RechargeManager.Instance.CheckCoinAndrRecharge((int)gift.DiscountPrice, Source)) return;
        var report = new Dictionary<string, string>
        {
            ["target_uid"] = partner.Id.ToString(CultureInfo.InvariantCulture),
            ["gift_id"] = gift.GiftId.ToString(CultureInfo.InvariantCulture),
            ["cost"] = gift.DiscountPrice.ToString(CultureInfo.InvariantCulture),
            ["origin_cost"] = gift.OriginPrice.ToString(CultureInfo.InvariantCulture),
            ["scene"] = SubGameManager.CurrentGameScene.ToString(),
        };
        SetButton(false);
        GameService.Instance.GoodsBuyAndUse(gift.GiftId, 1, partner.Id, DefProto.Type.Egift, _ =>
        {
            Util.ShowFlyText("礼物赠送成功", HintTime);
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_SEND_FENNIK_GIFT, report);
        }, (code, _) =>
        {
            Util.ShowFlyText(code == "OBE-103" ? "目标玩家已离开，赠送失败" : "礼物购买失败", HintTime);
            if (IsAlive) SetButton(true);
        });
    }

    public override void OnClosed()
    {
        base.OnClosed();
        EventDispatcher.Instance.RemoveListener<GiftManager.GiftInfo, bool>(EventType.BridgeRaceShowGift, OnShowGift);
        arg?.onCloseCallback?.Invoke();
        EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceGiftClose);
    }

    private void ShowGift(DefProto.BridgeRace.Types.Gift gift)
    {
        var isCheaper = gift.Discount < NoDiscount;
        TipText.Object.IsActive = isCheaper;
        foreach (var thing in DiscountGos) thing.IsActive = isCheaper;
        if (TableManager.Instance.GetGiftByID(gift.GiftId) is { } row)
        {
            GiftName.Value = row.Name ?? "";
            Util.LoadAndSetImageSprite(GiftIcon, row.Icon);
        }
        ActualPriceText.Value = $"{gift.DiscountPrice}金币";
        if (!isCheaper) return;
        OriginPriceText.Value = $"{gift.OriginPrice}金币";
        DiscountText.Value = string.Create(CultureInfo.InvariantCulture, $"{gift.Discount / 10f:0.#}折");
    }

    private void SetButton(bool isOn) => button.Enabled = button.IsInteractable = isOn;

    /// <summary>The gift from here makes room for itself.</summary>
    private void OnShowGift(GiftManager.GiftInfo gift, bool show)
    {
        if (show && gift.giftEvent.Item?.TypeId == arg?.giftInfo?.GiftId && gift.giftEvent.FromUid == DataManager.Instance.uid && gift.TargetUid == arg?.playerInfo?.Id) Close();
    }

    public sealed class Arg
    {
        public DefProto.BridgeRace.Types.Player? playerInfo { get; init; }

        public DefProto.BridgeRace.Types.Gift? giftInfo { get; init; }

        public Action? onCloseCallback { get; init; }
    }
}
