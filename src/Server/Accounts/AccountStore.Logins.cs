using System.Security.Cryptography;

namespace Server;

/// <summary>
/// Manages additional logins for accounts, such as those for other computers. Each name of an account works with each of its secrets.
/// </summary>
public sealed partial class AccountStore
{
    /// <summary>Maximum number of additional logins per account. Without a limit, a player could fill the disk with them.</summary>
    private const int MaxLogins = 16;

    private const string UidsWithName = "(SELECT uid FROM accounts WHERE name = $name UNION SELECT uid FROM logins WHERE name = $name)";

    /// <summary>Adds an additional login to an account, unless there is already one with the same name.</summary>
    public void AddLogin(Account account, Login login)
    {
        if (IsFull || OpenAccount(login.Name, login.Secret) is not null) return;
        var salt = RandomNumberGenerator.GetBytes(16);
        ExecuteWrite(
            "INSERT OR IGNORE INTO logins (name, uid, salt, secret) VALUES ($name, $uid, $salt, $secret)",
            ("$name", login.Name), ("$uid", account.Uid), ("$salt", salt), ("$secret", Hash(login.Secret, salt)));
        ExecuteWrite(
            "DELETE FROM logins WHERE rowid IN (SELECT rowid FROM logins WHERE uid = $uid ORDER BY rowid DESC LIMIT -1 OFFSET $most)",
            ("$uid", account.Uid), ("$most", MaxLogins));
    }

    /// <summary>Sets the account's main secret, which is the only one that earlier versions of the game accept.</summary>
    public void SetMainSecret(Account account, string secret)
    {
        if (IsFull) return;
        using (var query = GetCommand("SELECT salt, secret FROM accounts WHERE uid = $uid", ("$uid", account.Uid)))
        using (var row = query.ExecuteReader())
            if (row.Read() && Hash(secret, (byte[])row[0]).AsSpan().SequenceEqual((byte[])row[1])) return;
        CopyMainLoginToAdditionalLogins(account);
        SetSecret(account.Uid, secret);
    }

    /// <summary>Changes the name of an account, unless the name is taken. Players can still log in with the old name.</summary>
    public Account RenameAccount(Account account, string newName)
    {
        if (IsFull || account.Name == newName) return account;
        CopyMainLoginToAdditionalLogins(account);
        ExecuteWrite("UPDATE OR IGNORE accounts SET name = $name WHERE uid = $uid", ("$name", newName), ("$uid", account.Uid));
        accounts.Remove(account.Uid);
        return FindAccount(account.Uid)!;
    }

    /// <summary>Locks an account that its player no longer uses, and frees its name.</summary>
    public void CloseAccount(Account account)
    {
        if (IsFull) return;
        SetSecret(account.Uid, Convert.ToHexString(RandomNumberGenerator.GetBytes(16)));
        ExecuteWrite("DELETE FROM logins WHERE uid = $uid", ("$uid", account.Uid));
        // Use a name that nobody can guess. Otherwise, another account could already have it.
        ExecuteWrite("UPDATE accounts SET name = name || ' ' || hex(randomblob(8)) WHERE uid = $uid", ("$uid", account.Uid));
        accounts.Remove(account.Uid);
    }

    /// <summary>Returns whether an account has additional logins. Accounts from earlier versions of the game may have none.</summary>
    public bool HasAdditionalLogins(Account account)
    {
        using var query = GetCommand("SELECT 1 FROM logins WHERE uid = $uid", ("$uid", account.Uid));
        return query.ExecuteScalar() is not null;
    }

    private void CopyMainLoginToAdditionalLogins(Account account) => ExecuteWrite(
        "INSERT OR IGNORE INTO logins SELECT name, uid, salt, secret FROM accounts WHERE uid = $uid", ("$uid", account.Uid));
}
