namespace Client;

/// <summary>Asks the player to confirm a payment. If the window is closed in any other way, the payment is cancelled.</summary>
public sealed class UIPayment : UISubPopWindow<UIPayment.Arg>
{
    public Text price;
    public Text goods;
    public Text channel;

    private Arg? question;

    protected override void OnOpened(Arg? arg)
    {
        question = arg!;
        var action = question.Action;
        price.Value = "￥" + (action.rmb / 100m).ToString("F2");
        goods.Value = $"{action.coin} 金币";
        channel.Value = DataManager.Instance.payments.Find(payment => payment.Type == action.channel)?.Desc ?? action.channel;
    }

    public void OnClickPay()
    {
        ReportDecision(true);
        Close();
    }

    protected override void OnDestroy() => ReportDecision(false);

    private void ReportDecision(bool wantsToPay)
    {
        var asked = question;
        question = null;
        asked?.Decided(wantsToPay);
    }

    /// <param name="Decided">Runs once, and receives whether the player wants to pay.</param>
    public sealed record Arg(RechargeAction Action, Action<bool> Decided);
}
