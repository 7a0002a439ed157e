namespace Server;

/// <summary>Somebody to write to, whether they are in the park or not.</summary>
/// <param name="Uid">Under which their letters are kept.</param>
public sealed record PlayerSummary(long Uid, string Account, string Name, int Avatar)
{
    public static PlayerSummary Of(Account account) =>
        new(account.Uid, account.Name, account.User.NickName, account.User.Roles.FirstOrDefault()?.Avatar ?? 0);
}
