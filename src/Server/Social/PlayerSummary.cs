namespace Server;

/// <summary>A player or resident to whom others can write, whether they are online or not.</summary>
public sealed record PlayerSummary(long Uid, string Account, string Name, int Avatar)
{
    public static PlayerSummary FromAccount(Account account) =>
        new(account.Uid, account.Name, account.User.NickName, account.User.Roles.FirstOrDefault()?.Avatar ?? 0);
}
