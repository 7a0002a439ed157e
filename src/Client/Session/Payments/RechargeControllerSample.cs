/*
 * Prepares DataManager with few coins, six amounts and three payment methods, then opens the
 * recharge window. The data must come first, because the window reads it while opening. A diffCoin
 * of 265 makes it preselect 310 coins.
 */
using DefProto;

namespace Gallery;

public sealed class RechargeControllerSample : Sample
{
    public void ShowWithTooFewCoins()
    {
        var data = DataManager.Instance;
        data.UpdateMoney(35, 0);
        data.recharges.AddRange(
            new (int Price, int Amount)[] { (600, 60), (3000, 310), (6800, 720), (12800, 1400), (32800, 3700), (64800, 7500) }
                .Select(item => new RechargeItem { Price = item.Price, Amount = item.Amount }));
        data.payments.AddRange(new[] { ("wallet", "星屿钱包"), ("bank", "银行卡"), ("phone", "话费支付") }
            .Select(way => new PaymentItem { Type = way.Item1, Desc = way.Item2, Icon = "UI/Common/Textures/icon_pay_" + way.Item1 }));
        UIManager.Instance.OpenPopWindow(UIDef.UIRecharge, args: new RechargeController.Arg { diffCoin = 265 });
    }
}
