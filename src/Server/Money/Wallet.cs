using DefProto;
using Tables;

namespace Server;

/// <summary>The players' coins: what the host app was paid for them, and what the park takes for its goods.</summary>
public sealed class Wallet(ParkServer server) : Feature(server)
{
    private static readonly Refusal NotTheirs = new("OBE-010", "the payment belongs to no account");
    private static readonly Refusal NoProduct = new("OBE-007", "there is no such product");
    private static readonly Refusal TooMany = new("OBE-009", "too many payments come from this address");

    /// <summary>Limits the payments from each address, because every payment is stored for good. A whole class may share one.</summary>
    private readonly RateLimit<string> payments = new(server.Clock, TimeSpan.FromSeconds(1), atOnce: 1000);

    /// <summary>
    /// The host app reports a payment, on a line of its own, and the player gets the coins. They are play money, for guests as well: nobody
    /// pays. How many it bought, the park's own table says; one that comes again changes nothing.
    /// </summary>
    [Route("host.payment.done", RequiresDisk = true)]
    public Answer<PaymentReceipt> Take(Connection host, Payment payment) =>
        host.Address is { } address && !payments.TryTake(address) ? TooMany : Credit(payment);

    public Answer<PaymentReceipt> Credit(Payment payment)
    {
        if (Server.Accounts.Open(payment.Account, payment.Secret) is not { } account) return NotTheirs;
        if (Server.Tables.Get<TableRecharge>()?.Rows.Find(row => row.FennikID == payment.Product) is not { } bought) return NoProduct;
        Server.Accounts.Credit(account, payment.Uuid, bought.Amount);
        return new PaymentReceipt();
    }

    [Route("room.user.refreshmoney")]
    public SCRefreshMoney Refresh(Player player, CSRefreshMoney request)
    {
        Show(player);
        return new SCRefreshMoney();
    }

    [Route("user.user.refreshmoney")]
    public SCUserRefreshMoney RefreshInGame(Player player, CSUserRefreshMoney request)
    {
        ShowInGame(player);
        return new SCUserRefreshMoney();
    }

    /// <summary>Takes a price, gift coins first. False, and nothing taken, when the player has too little.</summary>
    public bool Take(Player player, long price)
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

    /// <summary>Tells a player what they have: coins, avatars and props.</summary>
    public void Show(Player player)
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

    /// <inheritdoc cref="Show"/>
    /// <remarks>Cues are read from this push alone.</remarks>
    public void ShowInGame(Player player)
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
