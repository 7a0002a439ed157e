using DefProto;

namespace Server;

/// <summary>A player's own: who they are and all they have. It changes only through its store.</summary>
public sealed class Account(string name, User user)
{
    public string Name => name;

    /// <summary>What the account holds. Read it; to change it, ask the store.</summary>
    public User User { get; internal set; } = user;

    public ulong Gold => Amount(Money.Types.Type.GoldCoin);

    public ulong GiftCoins => Amount(Money.Types.Type.GiftCoin);

    private ulong Amount(Money.Types.Type type) => User.Moneys.FirstOrDefault(money => money.Type == type)?.Amount ?? 0;
}
