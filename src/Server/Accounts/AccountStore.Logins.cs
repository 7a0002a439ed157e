using System.Security.Cryptography;

namespace Server;

/// <summary>
/// Manages additional logins of accounts, for example from a player's other computers. Each name of an account works with each of its
/// secrets.
/// </summary>
public sealed partial class AccountStore
{
    /// <summary>Maximum number of additional logins per account. Without a limit, a player could fill the disk with them.</summary>
    private const int MaxLogins = 16;

    private const string UidsWithName = "(SELECT uid FROM accounts WHERE name = $name UNION SELECT uid FROM logins WHERE name = $name)";

    /// <summary>
    /// Adds a login to an account. Does nothing if the login already opens an account, or if another account has added the same name.
    /// </summary>
    public void AddLogin(Account account, Login login)
    {
        if (IsFull || Open(login.Name, login.Secret) is not null) return;
        var salt = RandomNumberGenerator.GetBytes(16);
        Write(
            "INSERT OR IGNORE INTO logins (name, uid, salt, secret) VALUES ($name, $uid, $salt, $secret)",
            ("$name", login.Name), ("$uid", account.Uid), ("$salt", salt), ("$secret", Hash(login.Secret, salt)));
        Write(
            "DELETE FROM logins WHERE rowid IN (SELECT rowid FROM logins WHERE uid = $uid ORDER BY rowid DESC LIMIT -1 OFFSET $most)",
            ("$uid", account.Uid), ("$most", MaxLogins));
    }

    /// <summary>
    /// Makes a secret the main one of an account. Earlier versions only know the main secret, so it must be the one that the player uses
    /// now.
    /// </summary>
    public void SetMainSecret(Account account, string secret)
    {
        if (IsFull) return;
        using (var query = GetCommand("SELECT salt, secret FROM accounts WHERE uid = $uid", ("$uid", account.Uid)))
        using (var row = query.ExecuteReader())
            if (row.Read() && Hash(secret, (byte[])row[0]).AsSpan().SequenceEqual((byte[])row[1])) return;
        KeepMainLogin(account);
        SetSecret(account.Uid, secret);
    }

    /// <summary>Changes the name of an account, unless the name is taken. Players can still log in with the old name.</summary>
    public Account Rename(Account account, string name)
    {
        if (IsFull || account.Name == name) return account;
        KeepMainLogin(account);
        Write("UPDATE OR IGNORE accounts SET name = $name WHERE uid = $uid", ("$name", name), ("$uid", account.Uid));
        accounts.Remove(account.Uid);
        return Find(account.Uid)!;
    }

    /// <summary>
    /// Closes an account whose player continues with another one. It can't be opened any more, and its name becomes free.
    /// </summary>
    public void Close(Account account)
    {
        if (IsFull) return;
        SetSecret(account.Uid, Convert.ToHexString(RandomNumberGenerator.GetBytes(16)));
        Write("DELETE FROM logins WHERE uid = $uid", ("$uid", account.Uid));
        Write("UPDATE accounts SET name = name || ' ' || uid WHERE uid = $uid", ("$uid", account.Uid));
        accounts.Remove(account.Uid);
    }

    /// <summary>Returns whether an account has additional logins. If it has none, it may have been created by an earlier version.</summary>
    public bool HasLogins(Account account)
    {
        using var query = GetCommand("SELECT 1 FROM logins WHERE uid = $uid", ("$uid", account.Uid));
        return query.ExecuteScalar() is not null;
    }

    private void KeepMainLogin(Account account) => Write(
        "INSERT OR IGNORE INTO logins SELECT name, uid, salt, secret FROM accounts WHERE uid = $uid", ("$uid", account.Uid));
}
