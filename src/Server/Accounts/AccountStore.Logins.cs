using System.Security.Cryptography;

namespace Server;

/// <summary>
/// Besides its name and secret, an account may have further logins: of its player's other computers, and of other ways by which they have
/// come. Each of its names goes with each of its secrets.
/// </summary>
public sealed partial class AccountStore
{
    /// <summary>More computers than anybody has. Whoever comes by ever new logins fills no disk.</summary>
    private const int MostLogins = 16;

    private const string Named = "(SELECT uid FROM accounts WHERE name = $name UNION SELECT uid FROM logins WHERE name = $name)";

    /// <summary>The account opens to this login as well from now on, unless somebody else has the name.</summary>
    public void Accept(Account account, Login login)
    {
        if (IsFull || Open(login.Name, login.Secret) is not null) return;
        var salt = RandomNumberGenerator.GetBytes(16);
        Write(
            "INSERT OR IGNORE INTO logins (name, uid, salt, secret) VALUES ($name, $uid, $salt, $secret)",
            ("$name", login.Name), ("$uid", account.Uid), ("$salt", salt), ("$secret", Hash(login.Secret, salt)));
        Write(
            "DELETE FROM logins WHERE rowid IN (SELECT rowid FROM logins WHERE uid = $uid ORDER BY rowid DESC LIMIT -1 OFFSET $most)",
            ("$uid", account.Uid), ("$most", MostLogins));
    }

    /// <summary>Earlier versions know one secret for each account. It is the one by which its player would come to them now.</summary>
    public void Prefer(Account account, string secret)
    {
        if (IsFull) return;
        using (var query = Command("SELECT salt, secret FROM accounts WHERE uid = $uid", ("$uid", account.Uid)))
        using (var row = query.ExecuteReader())
            if (row.Read() && Hash(secret, (byte[])row[0]).AsSpan().SequenceEqual((byte[])row[1])) return;
        KeepLogin(account);
        Give(account.Uid, secret);
    }

    /// <summary>Calls an account by another name, unless somebody has it. The former one opens it as well.</summary>
    public Account Rename(Account account, string name)
    {
        if (IsFull || account.Name == name) return account;
        KeepLogin(account);
        Write("UPDATE OR IGNORE accounts SET name = $name WHERE uid = $uid", ("$name", name), ("$uid", account.Uid));
        accounts.Remove(account.Uid);
        return Find(account.Uid)!;
    }

    /// <summary>Its player goes on with another account: nothing opens this one any more, and its name is free.</summary>
    public void Close(Account account)
    {
        if (IsFull) return;
        Give(account.Uid, Convert.ToHexString(RandomNumberGenerator.GetBytes(16)));
        Write("DELETE FROM logins WHERE uid = $uid", ("$uid", account.Uid));
        Write("UPDATE accounts SET name = name || ' ' || uid WHERE uid = $uid", ("$uid", account.Uid));
        accounts.Remove(account.Uid);
    }

    /// <summary>An account without further logins may be one of an earlier version.</summary>
    public bool HasLogins(Account account)
    {
        using var query = Command("SELECT 1 FROM logins WHERE uid = $uid", ("$uid", account.Uid));
        return query.ExecuteScalar() is not null;
    }

    private void KeepLogin(Account account) => Write(
        "INSERT OR IGNORE INTO logins SELECT name, uid, salt, secret FROM accounts WHERE uid = $uid", ("$uid", account.Uid));
}
