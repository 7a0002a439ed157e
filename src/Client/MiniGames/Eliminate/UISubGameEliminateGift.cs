using System.Globalization;
using DefProto;
using PlayerInfo = DefProto.MatchThree.Types.Player;

namespace Client;

/// <summary>Offers a gift for the partner or the opponent; it stays until the gift is seen.</summary>
public sealed class UISubGameEliminateGift : UISubPopWindow
{
    private const float HintTime = 2;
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

    private Arg? arg;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        this.arg = arg as Arg;
        if (this.arg is not { } offer)
        {
            Close();
            return;
        }
        GameService.Instance.RefreshAllMoney(0, 0, 0, "SubGameEliminateGift_Open", 0);
        SetCanSend(true);
        if (offer.giftInfo is { } gift) ShowGift(gift);
        if (offer.playerInfo is { } player) ShowPlayer(player);
        EventDispatcher.Instance.AddListener<GiftManager.GiftInfo, bool>(EventType.SubGameEliminateGiftShowGift, OnShowGift);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, new Dictionary<string, string>
        {
            ["ui_name"] = "match_end_gift",
            ["param1"] = offer.giftInfo is { } offered ? Text(offered.Id) : "",
            ["param2"] = Text(FormTeamDataManager.Instance.GameUid),
        });
    }

    public override void OnClosed()
    {
        base.OnClosed();
        EventDispatcher.Instance.RemoveListener<GiftManager.GiftInfo, bool>(EventType.SubGameEliminateGiftShowGift, OnShowGift);
        arg?.onCloseCallback?.Invoke();
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameEliminateGiftClose);
    }

    public void OnSendClick()
    {
        if (arg is not { giftInfo: { } gift, playerInfo: { } player } || RechargeManager.Instance.CheckCoinAndrRecharge(gift.Price, "UISubGameEliminateGift")) return;
        var fields = new Dictionary<string, string>
        {
            ["target_uid"] = Text(player.Uid),
            ["gift_id"] = Text(gift.Id),
            ["cost"] = Text(gift.Price),
            ["origin_cost"] = Text(gift.OriginalPrice),
            ["scene"] = SubGameManager.CurrentGameScene.ToString(),
        };
        SetCanSend(false);
        GameService.Instance.GoodsBuyAndUse(gift.Id, 1, player.Uid, DefProto.Type.Egift,
            _ =>
            {
                Util.ShowFlyText("礼物赠送成功", HintTime);
                TrackPointManager.TrackPoint(TrackPointManager.EVENT_SEND_FENNIK_GIFT, fields);
            },
            (code, _) =>
            {
                Util.ShowFlyText(code == "OBE-103" ? "目标玩家已离开，赠送失败" : "礼物购买失败", HintTime);
                if (IsAlive) SetCanSend(true);
            });
    }

    private static string Text(long number) => number.ToString(CultureInfo.InvariantCulture);

    private void SetCanSend(bool can) => button.Enabled = button.IsInteractable = can;

    private void ShowGift(GiftGoods gift)
    {
        var isCheaper = gift.Discount != FullPrice;
        TipText.Object.IsActive = gift.IsSpecial;
        if (TableManager.Instance.GetGiftByID(gift.Id) is { } row)
        {
            GiftName.Value = row.Name ?? "";
            Util.LoadAndSetImageSprite(GiftIcon, row.Icon);
        }
        foreach (var thing in DiscountGos) thing.IsActive = isCheaper;
        ActualPriceText.Value = $"{Text(gift.Price)}金币";
        if (!isCheaper) return;
        OriginPriceText.Value = $"{Text(gift.OriginalPrice)}金币";
        DiscountText.Value = string.Create(CultureInfo.InvariantCulture, $"{gift.Discount / 10m:0.#}折");
    }

    private void ShowPlayer(PlayerInfo player)
    {
        PlayerName.Value = player.NickName;
        if (FormTeamDataManager.Instance.GetHeadPic(player.PhotoUrl) is { } head) PlayerIcon.Sprite = head;
    }

    /// <summary>The gift that was bought here begins to play.</summary>
    private void OnShowGift(GiftManager.GiftInfo gift, bool show)
    {
        if (show && arg is { giftInfo: { } offered, playerInfo: { } player } && gift.giftEvent is { } happening
            && happening.Item?.TypeId == offered.Id && happening.FromUid == DataManager.Instance.uid && happening.TargetUid == player.Uid) Close();
    }

    public sealed record Arg
    {
        /// <summary>Who would get the gift; nobody when they have left.</summary>
        public PlayerInfo? playerInfo { get; init; }

        public GiftGoods? giftInfo { get; init; }

        public Action? onCloseCallback { get; init; }
    }
}
