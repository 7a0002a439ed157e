/*
 * Opens the recharge sample first, because UIPayment takes the name of the "wallet" channel from
 * its data, and then asks about 7500 coins for 648.00.
 */
namespace Gallery;

public sealed class UIPaymentSample : Sample
{
    public void ShowQuestion()
    {
        new RechargeControllerSample().ShowWithTooFewCoins();
        UIManager.Instance.ShowSubPopWindow(UIDef.UIPayment, args: new UIPayment.Arg(new RechargeAction
        {
            rmb = 64800,
            coin = 7500,
            channel = "wallet",
            fkId = 1006,
            fkStrID = "coin_7500",
            source = "",
            uuid = 1,
        }, _ => { }));
    }
}
