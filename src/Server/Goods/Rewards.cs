using DefProto;
using Tables;

namespace Server;

/// <summary>What players catch and find: coins and avatars go to their account, everything else is a keepsake to laugh about.</summary>
public sealed class Rewards(ParkServer server) : Feature(server)
{
    private static readonly int[] Coins = [1001, 1002, 1017];

    /// <summary>One of the rows by chance, each as likely as its weight says.</summary>
    public T? Draw<T>(IReadOnlyList<T> rows, Func<T, int> weight) where T : class
    {
        var left = Server.Random.Next(Math.Max(rows.Sum(weight), 1));
        return rows.FirstOrDefault(row => (left -= weight(row)) < 0);
    }

    public void Give(Player player, Item item)
    {
        if (player is Resident) return;
        if (Coins.Contains(item.ItemConfigId))
            Server.Accounts.Change(player.Account, user => user.AddMoney(Money.Types.Type.GoldCoin, item.Amount));
        else if (Server.Tables.Get<TableAvatar>()?.Find(item.ItemConfigId) is { } avatar)
            Server.Get<Goods>().AddAvatar(player, avatar, item.Amount);
        else return;
        Server.Get<Wallet>().Show(player);
    }
}
