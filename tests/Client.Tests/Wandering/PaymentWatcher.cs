namespace Client.Tests.Wandering;

/// <summary>Finds players who pay the same price twice within a second. They probably wanted to buy something only once.</summary>
internal sealed class PaymentWatcher(TestPark park)
{
    private static readonly TimeSpan MinInterval = TimeSpan.FromSeconds(1);

    private readonly Dictionary<long, (long Coins, long Paid, DateTimeOffset Time)> balances = [];

    /// <summary>A message about the first player who paid twice, or null if there is none.</summary>
    public string? Fault { get; private set; }

    public void CheckForDoublePayment(ParkPlayer player)
    {
        if (park.Server.Find(player.Uid)?.Account is not { } account) return;
        var (coins, now) = (account.Gold + account.GiftCoins, park.Clock.GetUtcNow());
        var (before, paid, time) = balances.GetValueOrDefault(account.Uid, (coins, 0, default));
        if (coins < before)
        {
            if (paid == before - coins && now - time < MinInterval) Fault ??= $"{account.Name} has paid {paid} coins twice";
            (paid, time) = (before - coins, now);
        }
        balances[account.Uid] = (coins, paid, time);
    }
}
