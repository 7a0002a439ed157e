/*
 * Shows one gift with its price and the player's coins, and buys it for the player named in the
 * arguments. OnOpened stores the recipient and the gift, which OnClickGive later checks and sends
 * to the server. The carriage gift, GiftLoveCarId, has its own rules: the coins must already
 * suffice and no chessboard is involved, whereas other gifts need both players at the same board.
 */
namespace Client;

/// <summary>A window in which the player can buy one particular gift for another player.</summary>
public sealed class SendCarriageGiftController : UIPopWindow<SendCarriageGiftController.Arg>
{
    public Text totalGoldCoin;
    public Text totalGiftCoin;
    public Text targetPlayerName;
    public Text giftName;
    public Text giftPrice;
    public Image targetPlayerIcon;
    public Image giftIcon;

    private long targetUid;
    private int giftId;
    /// <summary>
    /// Null if the gift has no price data. The window then shows a price of 0, and OnClickGive does
    /// nothing.
    /// </summary>
    private DefProto.Gift? giftPropCfg;

    protected override void OnOpened(Arg? arg)
    {
        if (arg is not { } offer) return;
        (targetUid, giftId) = (offer.targetPlayerId, offer.giftId);
        if (GiftManager.GetGiftLocalCfg(giftId) is { } row)
        {
            giftName.Value = row.Name ?? "";
            Util.LoadAndSetImageSprite(giftIcon, row.Icon);
        }
        giftPropCfg = GiftManager.GetGiftProtoCfg(giftId);
        giftPrice.Value = $"消耗{giftPropCfg?.Price ?? 0}金币";
        Util.ShowHeadPic(targetPlayerIcon, offer.targetAvatar);
        targetPlayerName.Value = offer.targetPlayerName;
        ShowCoins();
        EventDispatcher.Instance.AddListener(EventType.MoneyChanged, ShowCoins);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", offer.uiName));
    }

    public void OnClickGive()
    {
        if (giftPropCfg is not { } gift) return;
        if (!CanPay(gift)) return;
        // The board is checked at the click, because the recipient may have got up while the
        // window was open.
        if (giftId != GiftManager.GiftLoveCarId && !IsReceiverAtSameBoard())
        {
            Util.ShowFlyText("对方玩家已经离开座位");
            Close();
            return;
        }
        if (!GiftManager.CheckGiftEffectsReady()) return;
        // The window closes without waiting for the server, so the callbacks report the result as
        // flying text.
        GameService.Instance.GoodsBuyAndUse(
            giftId, 1, targetUid, DefProto.Type.Egift,
            _ => Util.ShowFlyText("礼物赠送成功", 2),
            (code, _) => Util.ShowFlyText(code == "OBE-036" ? "对方抢先一步送给你了" : "礼物购买失败，请重试"));
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_SEND_FENNIK_GIFT, ("target_uid", targetUid), ("gift_id", gift.Id), ("cost", gift.Price),
            ("scene", SceneMan.Instance.GetCurrentSceneType()));
        Close();
    }

    /// <summary>Returns whether the recipient is still sitting at the same chessboard as the player.</summary>
    private bool IsReceiverAtSameBoard() =>
        GameManager.Instance.GetPlayer(targetUid) is { PlayingGobang: { } board }
            && board == GameManager.Instance.selfPlayer?.PlayingGobang;

    /// <summary>Returns whether the player has enough coins for a gift. If not, they can buy some, except during a train ride.</summary>
    private bool CanPay(DefProto.Gift gift)
    {
        // CheckCoinAndrRecharge returns true when coins are short, so its result is negated.
        if (giftId != GiftManager.GiftLoveCarId) return !RechargeManager.Instance.CheckCoinAndrRecharge((long)gift.Price, "GobangGift");
        // Both kinds of coin count together: at a price of 99, 60 gold and 39 gift coins are
        // enough, 60 and 38 are not.
        if (DataManager.Instance.goldCoin + DataManager.Instance.giftCoin >= gift.Price) return true;
        Util.ShowFlyText("金币及礼物币不足", 1);
        return false;
    }

    /// <summary>
    /// Also runs on MoneyChanged, so that the totals stay current while the window is open.
    /// </summary>
    private void ShowCoins()
    {
        totalGoldCoin.Value = DataManager.Instance.goldCoin.ToString();
        totalGiftCoin.Value = DataManager.Instance.giftCoin.ToString();
    }

    public sealed class Arg
    {
        public long targetPlayerId;
        public string targetPlayerName = "";
        public int targetAvatar;
        public int giftId;

        /// <summary>The name of this window in usage reports.</summary>
        public string uiName = "";
    }
}
