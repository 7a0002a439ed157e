using System.Globalization;
using DefProto;

namespace Client;

/// <summary>Offers a gift for the other one of the team.</summary>
public sealed class UIFishIOGift : UISubPopWindow
{
    private const float HintTime = 2;
    private const int FullPrice = 100;
    private const string TargetGone = "OBE-103";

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
    private bool closed;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        this.arg = arg as Arg;
        if (this.arg is null)
        {
            closed = true;
            return;
        }
        GameService.Instance.RefreshAllMoney(0, 0, 0, "SubGameFishIOGift_Open", 0);
        SetSendable(true);
        if (this.arg.giftInfo is { } gift) Show(gift);
        if (this.arg.playerInfo is { } player)
        {
            PlayerName.Value = player.Nickname;
            if (FormTeamDataManager.Instance.GetHeadPic(player.PhotoUrl) is { } head) PlayerIcon.Sprite = head;
        }
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(EventType.FishIOShowGift, OnShowGift);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, new Dictionary<string, string>
        {
            ["ui_name"] = "fishio_end_gift",
            ["param1"] = this.arg.giftInfo is { } offered ? Text(offered.Id) : "",
            ["param2"] = Text(FormTeamDataManager.Instance.GameUid),
        });
    }

    public override void OnClosed()
    {
        base.OnClosed();
        EventDispatcher.Instance.RemoveListener<GiftManager.GiftInfo, bool>(EventType.FishIOShowGift, OnShowGift);
        arg?.onCloseCallback?.Invoke();
        EventDispatcher.Instance.DispatchEvent(EventType.FishIOGiftClose);
    }

    public void OnSendClick()
    {
        if (arg is not { giftInfo: { } gift } || RechargeManager.Instance.CheckCoinAndrRecharge(gift.Price, "SubGameFishIOGift")) return;
        var target = arg.playerInfo?.Uid ?? 0;
        var report = new Dictionary<string, string>
        {
            ["target_uid"] = Text(target),
            ["gift_id"] = Text(gift.Id),
            ["cost"] = Text(gift.Price),
            ["origin_cost"] = Text(gift.OriginalPrice),
            ["scene"] = SubGameManager.CurrentGameScene.ToString(),
        };
        GameService.Instance.GoodsBuyAndUse(gift.Id, 1, target, DefProto.Type.Egift,
            _ =>
            {
                Util.ShowFlyText("礼物赠送成功", HintTime);
                TrackPointManager.TrackPoint(TrackPointManager.EVENT_SEND_FENNIK_GIFT, report);
            },
            (code, _) =>
            {
                Util.ShowFlyText(code == TargetGone ? "目标玩家已离开，赠送失败" : "礼物购买失败", HintTime);
                if (IsAlive) SetSendable(true);
            });
        SetSendable(false);
    }

    protected override void OnFrame()
    {
        if (closed && !m_IsClose) Close();
    }

    private static string Text(long number) => number.ToString(CultureInfo.InvariantCulture);

    private void SetSendable(bool can) => button.IsInteractable = can;

    private void Show(GiftGoods gift)
    {
        var isCheaper = gift.Discount < FullPrice;
        TipText.Object.IsActive = isCheaper;
        foreach (var shown in DiscountGos) shown.IsActive = isCheaper;
        if (TableManager.Instance.GetGiftByID(gift.Id) is { } row)
        {
            GiftName.Value = row.Name ?? "";
            Util.LoadAndSetImageSprite(GiftIcon, row.Icon);
        }
        ActualPriceText.Value = $"{Text(gift.Price)}金币";
        if (!isCheaper) return;
        OriginPriceText.Value = $"{Text(gift.OriginalPrice)}金币";
        DiscountText.Value = string.Create(CultureInfo.InvariantCulture, $"{gift.Discount / 10m:0.#}折");
    }

    /// <summary>The gift itself is better to look at than its offer.</summary>
    private void OnShowGift(GiftManager.GiftInfo gift, bool show)
    {
        if (show && arg is { giftInfo: { } offered } && gift.giftEvent.Item?.TypeId == offered.Id && gift.giftEvent.FromUid == DataManager.Instance.uid && gift.TargetUid == arg.playerInfo?.Uid)
            closed = true;
    }

    public sealed class Arg
    {
        public FishIO.Types.Player? playerInfo;
        public GiftGoods? giftInfo;
        public Action? onCloseCallback;
    }
}
