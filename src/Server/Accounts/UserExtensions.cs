using DefProto;

namespace Server;

public static class UserExtensions
{
    public static long GetBalance(this User user, Money.Types.Type type) =>
        (long)(user.Moneys.FirstOrDefault(money => money.Type == type)?.Amount ?? 0);

    /// <summary>Adds money to a player's balance, or takes it away if the amount is negative. The balance never drops below zero.</summary>
    public static void AddMoney(this User user, Money.Types.Type type, long amount)
    {
        var money = user.Moneys.FirstOrDefault(money => money.Type == type);
        if (money is null) user.Moneys.Add(money = new Money { Type = type });
        money.Amount = (ulong)Math.Max(0, (long)money.Amount + amount);
    }
}
