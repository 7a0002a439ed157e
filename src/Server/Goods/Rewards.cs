using DefProto;
using Tables;

namespace Server;

/// <summary>Gives players the coins and avatars that they find while fishing or in airdrops.</summary>
public sealed class Rewards(ParkServer server) : Feature(server)
{
    private static readonly int[] CoinItemIds = [1001, 1002, 1017];

    /// <summary>Returns a random row. The higher a row's weight, the more likely it is to be chosen.</summary>
    public T? ChooseByWeight<T>(IReadOnlyList<T> rows, Func<T, int> weight) where T : class
    {
        var left = Server.Random.Next(Math.Max(rows.Sum(weight), 1));
        return rows.FirstOrDefault(row => (left -= weight(row)) < 0);
    }

    public void GiveItem(Player player, Item item)
    {
        if (player is Resident) return;
        if (CoinItemIds.Contains(item.ItemConfigId))
            Server.Accounts.Change(player.Account, user => user.AddMoney(Money.Types.Type.GoldCoin, item.Amount));
        else if (Server.Tables.Get<TableAvatar>()?.Find(item.ItemConfigId) is { } avatar)
            Server.Get<Goods>().AddAvatar(player, avatar, item.Amount);
        else return;
        Server.Get<Wallet>().PushBelongings(player);
    }
}
