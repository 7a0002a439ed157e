/*
 * Tests that buying and winning coins changes what the player owns and sees. The test puts its own
 * PaymentHandler into the client's host app, which either throws or credits the payment directly
 * in the server's wallet. The outcome is then read from the client's coin count, the report it
 * sends at the end, and whether the shop window is still open.
 */
using DefProto;
using Server;

namespace Client.Tests.Session;

public sealed class PaymentTests
{
    /// <summary>The game offers to sell coins when the player can't pay for something.</summary>
    [Theory]
    [InlineData(true, true, 310, null)]
    [InlineData(true, false, 0, "余额不足")]
    [InlineData(false, true, 0, "已取消支付")]
    public void Player_gets_coins_only_when_they_confirm_and_the_payment_succeeds(
        bool isConfirmed, bool isPaid, int expectedCoins, string? expectedError)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.HostApp.PaymentHandler = (product, uuid) =>
        {
            if (!isPaid) throw new InvalidOperationException("余额不足");
            var payment = new Payment { Account = "anna", Secret = "secret of anna", Uuid = uuid, Product = product };
            // A payment that is reported twice must count only once.
            for (var i = 0; i < 2; i++) park.Server.Invoke(() => park.Server.Get<Wallet>().CreditPayment(payment));
            return "order";
        };
        var before = anna.Do(() => DataManager.Instance.goldCoin);
        // The result tells whether coins are missing. A price equal to the balance can be paid, so
        // it is false, while 61 more than that gives true and opens the window.
        Assert.False(anna.Do(() => RechargeManager.Instance.CheckCoinAndrRecharge((int)before, "test")));
        Assert.True(anna.Do(() => RechargeManager.Instance.CheckCoinAndrRecharge((int)before + 61, "test")));
        park.RunUntil(() => anna.Window is RechargeController);
        var window = (RechargeController)anna.Window!;
        Assert.Equal("立即支付（30.00元）", window.payMsg.Value);

        anna.Press(window.OnClickPay);
        park.Run(0.5);
        // Paying first asks a question, and closing it counts as cancelling, so the handler's
        // result doesn't matter in that case.
        anna.Do(() =>
        {
            var question = anna.World.FindAll<UIPayment>().Single();
            if (isConfirmed) question.OnClickPay();
            else question.OnBtnClose();
        });
        park.RunUntil(() => anna.HostApp.Reports.Any(report => report.Name == "ob_recharge_finish"));
        // Gives a second credit time to arrive, so that counting the payment twice would show as
        // 620 instead of 310 coins.
        park.Run(1);
        Assert.Equal(before + (ulong)expectedCoins, anna.Do(() => DataManager.Instance.goldCoin));
        // The report has an empty message on success, which the test data gives as null.
        Assert.Equal(expectedError ?? "", anna.HostApp.Reports.First(report => report.Name == "ob_recharge_finish").Fields["errorMsg"]);
        // After a failure, the window stays open so that the player can try again.
        Assert.Equal(expectedError is not null, anna.Do(() => UIManager.Instance.IsPopWindowOpening(UIDef.UIRecharge)));
    }

    [Fact]
    public void Coins_on_the_screen_include_those_that_the_player_has_won()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var purse = anna.World.FindFirst<MainUI>()!.coinText;
        var before = int.Parse(purse.Value);
        park.Server.Invoke(() =>
        {
            var player = park.Server.Find(anna.Uid)!;
            // Changes only the account on the server. The client learns of it through the push
            // that follows, so the order matters.
            park.Server.Accounts.Change(player.Account, user => user.AddMoney(Money.Types.Type.GiftCoin, 66));
            park.Server.Get<Wallet>().PushBelongingsInGame(player);
        });
        // Compares the text on the screen, so the coins must be shown as a plain number, 66 higher
        // than before.
        park.RunUntil(() => purse.Value == $"{before + 66}");
    }
}
