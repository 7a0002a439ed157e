/*
 * Lets the player pick a coin amount and a payment method, and hands both to RechargeManager.
 * OnOpened fills the two lists from DataManager and preselects the first payment method, plus an
 * amount if a shortage is known. OnClickPay locks the button and requests the payment;
 * OnPaymentEnded later announces the outcome and, if the window still exists, unlocks the button
 * and closes on success. Each selection pairs the data to send with the view that carries its
 * highlight.
 */
using DefProto;

namespace Client;

/// <summary>The window in which players buy coins.</summary>
public sealed class RechargeController : UIPopWindow<RechargeController.Arg>
{
    private const string Textures = "Assets/GameRes/NewUI/Recharge/Textures/";
    /// <summary>
    /// How long the pay button stays locked at most. OnFrame frees it after this time even if no
    /// result has arrived.
    /// </summary>
    private const double LockTime = 5;

    public Text totalCoin;
    public Button payBtn;
    public Text payMsg;
    public SceneObject amountList;
    public SceneObject channelList;
    public RechargeItemView amountItemTemplate;
    public RechargeItemView channelItemTemplate;

    private (RechargeItem Item, RechargeItemView View)? selectAmountItem;
    private (PaymentItem Item, RechargeItemView View)? selectChannelItem;
    /// <summary>
    /// The value of RealNow when the button was locked, or 0 while it is unlocked, which makes
    /// OnFrame skip its check.
    /// </summary>
    private double disTime;
    private Arg arg = new();

    protected override void OnOpened(Arg? arg)
    {
        // Without an argument the defaults stay: an empty source, and a diffCoin of 0, which
        // stands for no known shortage.
        this.arg = arg ?? this.arg;
        amountItemTemplate.Object.IsActive = channelItemTemplate.Object.IsActive = false;
        payMsg.Value = "立即支付";
        ShowCoinBalance();
        AddPaymentMethods();
        AddCoinPackages();
        EventDispatcher.Instance.AddListener(EventType.MoneyChanged, ShowCoinBalance);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", "charge"), ("param1", this.arg.diffCoin != 0 ? "2" : "1"));
    }

    public void OnClickPay()
    {
        if (selectAmountItem is not { Item: var amount })
        {
            Util.ShowFlyText("请选择充值金额", 1);
            return;
        }
        if (selectChannelItem is not { Item: var channel })
        {
            Util.ShowFlyText("请选择支付方式", 1);
            return;
        }
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_CLICK, ("ui_name", "charge"), ("param1", amount.Amount), ("param2", channel.Type),
            ("param3", arg.diffCoin != 0 ? "2" : "1"));
        SetPayButtonLocked(true);
        RechargeManager.Instance.RequestRecharge(
            amount.Price, amount.Amount, channel.Type, amount.FennikId, amount.Pid, arg.source, OnPaymentEnded);
    }

    public void OnClickRefreshMoney() => GameService.Instance.RefreshAllMoney(0, 0, 0, "manualRefresh_RechargeController", 0);

    protected override void OnFrame()
    {
        if (disTime > 0 && World.Time.RealNow - disTime > LockTime) SetPayButtonLocked(false);
    }

    /// <summary>
    /// Prices are whole hundredths. Dividing by a decimal keeps both digits exact, so 32800 becomes
    /// 328.00 and 5 becomes 0.05.
    /// </summary>
    private static string FormatYuan(int hundredths) => (hundredths / 100m).ToString("F2");

    private static Sprite? LoadPayIcon(string icon)
    {
        // Paths in the old folder are mapped to this window's own textures:
        // "UI/Common/Textures/icon_pay_bank" becomes Textures + "icon_pay_bank.png". Other paths
        // are used unchanged. An empty path, or a sprite that can't be loaded, gives the default
        // icon.
        const string Old = "UI/Common/Textures/";
        if (icon.StartsWith(Old, StringComparison.Ordinal)) icon = Textures + icon[Old.Length..] + ".png";
        return (icon.Length > 0 ? ResourceManager.Instance.LoadSprite(icon) : null)
            ?? ResourceManager.Instance.LoadSprite(Textures + "icon_Recharge_zhuse.png");
    }

    private void ShowCoinBalance() => totalCoin.Value = DataManager.Instance.goldCoin.ToString();

    private void SetPayButtonLocked(bool isLocked)
    {
        payBtn.IsInteractable = !isLocked;
        disTime = isLocked ? World.Time.RealNow : 0;
    }

    private void AddPaymentMethods()
    {
        foreach (var channel in DataManager.Instance.payments)
        {
            var view = AddItemView(channelItemTemplate, channelList);
            view.InitData(channel.Desc, "", LoadPayIcon(channel.Icon), () => Select(channel, view));
            if (selectChannelItem is null) Select(channel, view);
        }
    }

    private void AddCoinPackages()
    {
        var missing = arg.diffCoin;
        // ToList makes the copies once. Without it, each pass over the query would add new views
        // to the list, and the view selected below wouldn't be the one that was filled.
        var items = DataManager.Instance.recharges.Select(item => (Item: item, View: AddItemView(amountItemTemplate, amountList))).ToList();
        var coin = ResourceManager.Instance.LoadSprite(Textures + "icon_coin.png");
        foreach (var (item, view) in items)
            view.InitData(item.Amount.ToString(), "￥" + FormatYuan(item.Price), coin, () => Select(item, view));
        // With no shortage nothing is preselected, so OnClickPay asks for an amount until the
        // player picks one.
        if (missing == 0 || items.Count == 0) return;
        // Select the smallest amount that is enough, or the largest one if none is.
        var enough = items.Where(entry => (ulong)entry.Item.Amount >= missing).ToList();
        // With amounts of 60, 310 and 720, a shortage of 265 selects 310, while a shortage of 900
        // selects 720.
        var best = enough.Count > 0 ? enough.MinBy(entry => entry.Item.Amount) : items.MaxBy(entry => entry.Item.Amount);
        Select(best.Item, best.View);
    }

    private static RechargeItemView AddItemView(RechargeItemView template, SceneObject list)
    {
        var copy = template.Object.CopyTo(list);
        copy.IsActive = true;
        return copy.Get<RechargeItemView>()!;
    }

    private void Select(RechargeItem item, RechargeItemView view)
    {
        // Deselect the old view before selecting the new one. In the reverse order, a second click
        // on the same entry would remove its highlight.
        selectAmountItem?.View.SetSelected(false);
        selectAmountItem = (item, view);
        view.SetSelected(true);
        payMsg.Value = $"立即支付（{FormatYuan(item.Price)}元）";
    }

    private void Select(PaymentItem item, RechargeItemView view)
    {
        selectChannelItem?.View.SetSelected(false);
        selectChannelItem = (item, view);
        view.SetSelected(true);
    }

    private void OnPaymentEnded(RechargeAction payment)
    {
        if (payment.platformSucc)
        {
            Util.ShowFlyText($"充值{payment.coin}金币成功", 3);
            GameService.Instance.RefreshAllMoney(0, payment.rmb, payment.coin, payment.source, payment.uuid);
        }
        else
        {
            Util.ShowFlyText("充值失败：" + payment.platformMsg, 3);
        }
        // RechargeManager has already stored the outcome in the payment, so this report carries
        // the final code and message.
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_RECHARGE_FINISH, RechargeManager.GetReportValues(payment));
        // The result can arrive after the window has gone. The message, the balance refresh and
        // the report don't need the window, but the steps below do.
        if (!IsAlive) return;
        SetPayButtonLocked(false);
        if (payment.platformSucc) Close();
    }

    public sealed class Arg
    {
        public string source = "";
        public ulong diffCoin;
    }
}
