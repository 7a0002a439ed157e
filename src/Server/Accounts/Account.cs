using DefProto;

namespace Server;

/// <summary>A player's own: who they are and all they have. There is one object for each account.</summary>
public sealed class Account(string name, User user)
{
    public string Name => name;

    public long Uid => User.Uid;

    /// <summary>What the account holds. Read it; to change it, ask the store.</summary>
    public User User { get; internal set; } = user;

    public long Gold => User.Amount(Money.Types.Type.GoldCoin);

    public long GiftCoins => User.Amount(Money.Types.Type.GiftCoin);
}
