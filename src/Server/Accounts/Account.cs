using DefProto;

namespace Server;

/// <summary>A player's account, with everything that they own. Loading it twice returns the same object.</summary>
public sealed class Account(string name, User user)
{
    public string Name => name;

    public long Uid => User.Uid;

    /// <summary>The data that is saved for the account. To change it, use <see cref="AccountStore.Change"/>.</summary>
    public User User { get; internal set; } = user;

    public long Gold => User.GetBalance(Money.Types.Type.GoldCoin);

    public long GiftCoins => User.GetBalance(Money.Types.Type.GiftCoin);
}
