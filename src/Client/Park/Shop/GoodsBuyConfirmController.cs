/*
 * Asks for confirmation of a purchase and reports the outcome when the window closes. OnOpened
 * works out the price and, if a recipient is needed, lists the candidates, whose clicks come back
 * through OnSelectTarget and set targetUID. OnClickConfirm checks the recipient and the coins and
 * records the result in ifBuy. OnCloseHideBack then passes both values to the callback, which Open
 * has wrapped so that the caller's action runs only after a confirmed purchase.
 */
namespace Client;

/// <summary>A window where the player confirms a purchase, and chooses who receives it.</summary>
public sealed class GoodsBuyConfirmController : UISubPopWindow<GoodsBuyConfirmController.ArgsObject>
{
    public Text textGoldCoin;
    public Text textGiftCoin;
    public Image imageGoods;
    public Text textCost;
    public SceneObject targetPanel;
    public Text textTargetName;
    public UIRect targetList;
    public RowList targets;
    public Grid tabGridLayoutGroup;

    private ArgsObject args = new();
    private int price;
    private long targetUID;
    private bool ifBuy;

    /// <summary>The button that opened this window. It ignores further clicks until the purchase is complete.</summary>
    private Button? openingButton;

    /// <summary>The maximum height of the list of possible recipients.</summary>
    private float maxListHeight;

    /// <summary>Asks the player to confirm a purchase.</summary>
    /// <param name="onConfirmed">Receives the uid of the chosen recipient, or 0 if the player is buying for themselves.</param>
    public static void Open(int goodsID, bool needTarget, Action<long> onConfirmed) =>
        UIManager.Instance.ShowSubPopWindow(UIDef.UIGoodsBuyConfirm, args: new ArgsObject
        {
            goodsID = goodsID,
            needTarget = needTarget,
            count = 1,
            callback = (confirmed, target) =>
            {
                if (confirmed) onConfirmed(target);
            },
        });

    protected override void OnOpened(ArgsObject? arg)
    {
        args = arg ?? args;
        // Kept from the moment of opening, because OnCloseHideBack runs the callback on behalf of
        // this button.
        openingButton = World.Ui.CausingButton;
        targetUID = args.defaultTarget;
        // Must be read before ShowSelectTargetPanel, which can shrink the list and so lose the
        // limit.
        maxListHeight = targetList.Size.Y;
        if (args.goodsID is >= Global.AvatarMinID and <= Global.AvatarMaxID)
        {
            price = TableManager.Instance.GetAvatarByID(args.goodsID)?.Price ?? 0;
            Util.ShowHeadPic(imageGoods, args.goodsID);
        }
        textCost.Value = "消耗金币:" + price.ToString();
        ShowCoins();
        ShowReceiverName();
        targetPanel.IsActive = args.needTarget;
        targetList.Object.IsActive = args.needTarget;
        if (args.needTarget) ShowSelectTargetPanel();
        EventDispatcher.Instance.AddListener(EventType.MoneyChanged, ShowCoins);
    }

    public override void OnCloseHideBack() => World.Ui.Run(openingButton, () => args.callback?.Invoke(ifBuy, targetUID));

    /// <summary>
    /// Builds the list again, so it shows who is in the voice room now.
    /// </summary>
    public void OnClickShowTargetList() => ShowSelectTargetPanel();

    public void OnSelectTarget(long receiverUid)
    {
        targetUID = receiverUid;
        targetList.Object.IsActive = false;
        ShowReceiverName();
    }

    public void OnClickConfirm()
    {
        // GetPlayer finds nobody both when no one has been chosen and when the chosen player has
        // gone. The uid tells the two apart for the message, and the window stays open for another
        // choice.
        if (args.needTarget && GameManager.Instance.GetPlayer(targetUID) is null)
        {
            Util.ShowFlyText(targetUID < 1 ? "请选择玩家" : "用户不在线，请重新选择");
            return;
        }
        // A true result from the coin check means no purchase. The window closes either way, and
        // only ifBuy tells the callback which it was.
        ifBuy = !RechargeManager.Instance.CheckCoinAndrRecharge(price, "GoodsBuy");
        Close();
    }

    public void OnClickRecharge()
    {
        // Closes without setting ifBuy, so going to recharge does not count as confirming.
        if (RechargeManager.Instance.OpenRechargeWindow("GoodsBuyConfirm")) Close();
    }

    private void ShowCoins()
    {
        textGoldCoin.Value = DataManager.Instance.goldCoin.ToString();
        textGiftCoin.Value = DataManager.Instance.giftCoin.ToString();
    }

    private void ShowReceiverName() => textTargetName.Value = GameManager.Instance.GetPlayer(targetUID)?.playerData.nick_name ?? "请选择";

    /// <summary>Lists the other players in the local player's voice room as possible recipients.</summary>
    private void ShowSelectTargetPanel()
    {
        var self = DataManager.Instance.uid;
        var uids = VoiceRoomManager.Instance.GetMainVoiceRoomPlayerUIDList().Where(uid => uid != self).ToList();
        targetList.Object.IsActive = true;
        targets.Clear();
        targets.Show(uids, (row, uid) => row.Get<GoodsBuyConfirmItemController>()!.InitData(this, uid));
        // There is one gap fewer than there are rows: 3 rows of 60 with gaps of 10 need 10 * 2 +
        // 60 * 3 = 200. Zero rows are handled apart, as the formula would give a negative height.
        var height = uids.Count == 0 ? 0 : tabGridLayoutGroup.Spacing.Y * (uids.Count - 1) + tabGridLayoutGroup.Cell.Y * uids.Count;
        UIUtils.SetHeight(targetList, MathF.Min(height, maxListHeight));
        targets.ScrollToStart();
    }

    public sealed class ArgsObject
    {
        public long defaultTarget;
        public bool needTarget;
        public int goodsID;
        public int count;
        public Action<bool, long>? callback;
    }
}
