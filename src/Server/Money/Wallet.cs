using DefProto;
using Tables;

namespace Server;

/// <summary>Manages the coins that players buy in the host app and spend in the park.</summary>
public sealed class Wallet(ParkServer server) : Feature(server)
{
    private static readonly Refusal NoAccount = new("OBE-010", "the payment belongs to no account");
    private static readonly Refusal NoProduct = new("OBE-007", "there is no such product");
    private static readonly Refusal TooManyPayments = new("OBE-009", "there are too many payments for this account");

    /// <summary>Limits payments for each account, because each one is stored permanently.</summary>
    private readonly RateLimit<long> paymentLimit = new(server.Clock, TimeSpan.FromSeconds(10), atOnce: 100);

    /// <summary>Adds the coins that a player has bought in the host app. Each payment counts only once.</summary>
    [Route("host.payment.done", RequiresDisk = true)]
    public Answer<PaymentReceipt> TakePayment(Connection host, Payment payment) =>
        CreditPayment(payment, isLimited: host.Address is not null);

    public Answer<PaymentReceipt> CreditPayment(Payment payment, bool isLimited = false)
    {
        if (Server.Accounts.OpenAccount(payment.Account, payment.Secret) is not { } account) return NoAccount;
        // Players choose an avatar before they can buy anything. Guests who were never let in could fill the disk with payments.
        if (isLimited && account.User.Roles.Count == 0) return NoAccount;
        if (isLimited && !paymentLimit.TryUse(account.Uid)) return TooManyPayments;
        if (Server.Tables.Get<TableRecharge>()?.Rows.Find(row => row.FennikID == payment.Product) is not { } product) return NoProduct;
        Server.Accounts.AddPayment(account, payment.Uuid, product.Amount);
        return new PaymentReceipt();
    }

    [Route("room.user.refreshmoney")]
    public SCRefreshMoney RefreshMoney(Player player, CSRefreshMoney request)
    {
        PushBelongings(player);
        return new SCRefreshMoney();
    }

    [Route("user.user.refreshmoney")]
    public SCUserRefreshMoney RefreshMoneyInGame(Player player, CSUserRefreshMoney request)
    {
        PushBelongingsInGame(player);
        return new SCUserRefreshMoney();
    }

    /// <summary>Takes coins from a player, gift coins first. If the player doesn't have enough, returns false and takes nothing.</summary>
    public bool TakePayment(Player player, long price)
    {
        var account = player.Account;
        if (price < 0 || account.Gold + account.GiftCoins < price) return false;
        var gifts = Math.Min(price, account.GiftCoins);
        Server.Accounts.Change(account, user =>
        {
            user.AddMoney(Money.Types.Type.GiftCoin, -gifts);
            user.AddMoney(Money.Types.Type.GoldCoin, gifts - price);
        });
        return true;
    }

    /// <summary>Sends a player their current coins, avatars and props.</summary>
    public void PushBelongings(Player player)
    {
        var user = player.Account.User;
        player.Push("room.player.update", new SCPlayerUpdate
        {
            Player = new DefProto.Player
            {
                Uid = player.Uid,
                GoldCoin = (ulong)player.Account.Gold,
                GiftCoin = (ulong)player.Account.GiftCoins,
                Avatars = { user.DecorateAvatars },
                Props = { user.Props },
            },
        });
    }

    /// <summary>Sends a player their current coins and billiards cues.</summary>
    public void PushBelongingsInGame(Player player)
    {
        var user = player.Account.User;
        player.Push("user.user.info_push", new SCUserInfoPush
        {
            GoldCoin = (ulong)player.Account.Gold,
            GiftCoin = (ulong)player.Account.GiftCoins,
            Avatars = { user.DecorateAvatars },
            Props = { user.Props },
        });
    }
}
