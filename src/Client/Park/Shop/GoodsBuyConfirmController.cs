using System.Globalization;

namespace Client;

/// <summary>Asks once more before coins are spent, and for whom.</summary>
public sealed class GoodsBuyConfirmController : UISubPopWindow
{
    private const float HintTime = 0.5f;

    public Text textGoldCoin;
    public Text textGiftCoin;
    public Image imageGoods;
    public Text textCost;
    public SceneObject targetPanel;
    public Text textTargetName;
    public RowList targets;

    private Args args;
    private int price;
    private long targetUID;
    private bool ifBuy;

    /// <param name="bought">Runs when the player has agreed; gets the chosen receiver, or 0.</param>
    public static void Open(int goodsID, bool needTarget, Action<long> bought) =>
        UIManager.Instance.ShowSubPopWindow(UIDef.UIGoodsBuyConfirm, args: new Args(goodsID, needTarget, bought));

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        args = (Args)arg!;
        price = TableManager.Instance.GetAvatarByID(args.GoodsID)?.Price ?? 0;
        Util.ShowHeadPic(imageGoods, args.GoodsID);
        textCost.Value = "消耗金币:" + price.ToString(CultureInfo.InvariantCulture);
        targetPanel.IsActive = args.NeedTarget;
        ShowCoins();
        if (args.NeedTarget) ShowSelectTargetPanel();
        EventDispatcher.Instance.AddListener(EventType.MoneyChanged, ShowCoins);
    }

    public override void OnClosed()
    {
        base.OnClosed();
        EventDispatcher.Instance.RemoveListener(EventType.MoneyChanged, ShowCoins);
    }

    public override void OnCloseHideBack()
    {
        if (ifBuy) args.Bought(targetUID);
    }

    public void OnClickConfirm()
    {
        if (args.NeedTarget && GameManager.Instance.GetPlayer(targetUID) is null)
        {
            Util.ShowFlyText(targetUID < 1 ? "请选择玩家" : "用户不在线，请重新选择", HintTime);
            return;
        }
        ifBuy = !RechargeManager.Instance.CheckCoinAndrRecharge(price, "GoodsBuy");
        Close();
    }

    public void OnClickRecharge()
    {
        if (!DataManager.Instance.CanRecharge)
        {
            Util.ShowFlyText("功能已关闭", 2);
            return;
        }
        UIManager.Instance.OpenPopWindow(RechargeController.Template, args: new RechargeController.Arg { source = "GoodsBuyConfirm" });
        Close();
    }

    private void ShowCoins()
    {
        textGoldCoin.Value = DataManager.Instance.goldCoin.ToString(CultureInfo.InvariantCulture);
        textGiftCoin.Value = DataManager.Instance.giftCoin.ToString(CultureInfo.InvariantCulture);
    }

    private void ShowSelectTargetPanel()
    {
        textTargetName.Value = "请选择";
        var uids = ParkDataManager.Instance.GetVoiceRoomPlayersId();
        targets.Show(uids.Count, (row, index) =>
        {
            var uid = uids[index];
            row.Get<GoodsBuyConfirmItemController>()!.InitData(GameManager.Instance.GetPlayer(uid)?.playerData.nick_name ?? "未知玩家", name =>
            {
                targetUID = uid;
                textTargetName.Value = name;
            });
        });
    }

    private sealed record Args(int GoodsID, bool NeedTarget, Action<long> Bought);
}
