using System.Security.Cryptography;
using System.Text;
using DefProto;
using Google.Protobuf;
using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>
/// Keeps accounts between runs. A change is on the disk before anybody hears of it, whole or not at all, so a server
/// that is killed at any moment has neither lost nor doubled a purchase.
/// </summary>
public sealed class AccountStore : IDisposable
{
    private const long FirstUid = 100_001;

    private readonly SqliteConnection file;

    public AccountStore(string? folder)
    {
        if (folder is not null) Directory.CreateDirectory(folder);
        var source = folder is null ? ":memory:" : Path.Combine(folder, "park.db");
        file = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = source, Pooling = false }.ToString());
        file.Open();
        Run("""
            PRAGMA journal_mode = WAL;
            PRAGMA synchronous = NORMAL;
            CREATE TABLE IF NOT EXISTS accounts (
                uid INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE, salt BLOB NOT NULL, secret BLOB NOT NULL, user BLOB NOT NULL);
            CREATE TABLE IF NOT EXISTS saves (uid INTEGER, kind TEXT, data BLOB NOT NULL, PRIMARY KEY (uid, kind));
            CREATE TABLE IF NOT EXISTS payments (id TEXT PRIMARY KEY, uid INTEGER NOT NULL, coins INTEGER NOT NULL);
            """);
    }

    /// <summary>
    /// The account of a name. It belongs to the secret that first came with it; with any other there is none.
    /// </summary>
    /// <param name="start">What a new account begins with; its uid is given here.</param>
    public Account? Open(string name, string secret, Func<User> start)
    {
        using var query = Command("SELECT salt, secret, user FROM accounts WHERE name = $name", ("$name", name));
        using (var row = query.ExecuteReader())
        {
            if (row.Read())
            {
                var known = (byte[])row[1];
                if (!CryptographicOperations.FixedTimeEquals(known, Hash(secret, (byte[])row[0]))) return null;
                return new Account(name, User.Parser.ParseFrom((byte[])row[2]));
            }
        }

        var salt = RandomNumberGenerator.GetBytes(16);
        using var last = Command("SELECT MAX(uid) FROM accounts");
        var user = start();
        user.Uid = last.ExecuteScalar() is long uid ? uid + 1 : FirstUid;
        Run(
            "INSERT INTO accounts (uid, name, salt, secret, user) VALUES ($uid, $name, $salt, $secret, $user)",
            ("$uid", user.Uid), ("$name", name), ("$salt", salt), ("$secret", Hash(secret, salt)), ("$user", user.ToByteArray()));
        return new Account(name, user);
    }

    /// <summary>Changes what an account holds. When the change fails, the account is as it was.</summary>
    public void Change(Account account, Action<User> change)
    {
        var user = account.User.Clone();
        change(user);
        Write(account, user);
    }

    /// <summary>Credits a payment, once for each payment id. False when it was credited before.</summary>
    public bool Credit(Account account, string payment, long coins)
    {
        using var transaction = file.BeginTransaction();
        using var insert = Command(
            "INSERT OR IGNORE INTO payments (id, uid, coins) VALUES ($id, $uid, $coins)",
            ("$id", payment), ("$uid", account.User.Uid), ("$coins", coins));
        if (insert.ExecuteNonQuery() == 0) return false;
        var user = account.User.Clone();
        user.AddMoney(Money.Types.Type.GoldCoin, coins);
        Run("UPDATE accounts SET user = $user WHERE uid = $uid", ("$uid", user.Uid), ("$user", user.ToByteArray()));
        transaction.Commit();
        account.User = user;
        return true;
    }

    /// <summary>Something else that a feature keeps for an account; none when nothing was kept.</summary>
    public T? Load<T>(Account account, string kind) where T : class, IMessage<T>, new()
    {
        using var query = Command("SELECT data FROM saves WHERE uid = $uid AND kind = $kind", ("$uid", account.User.Uid), ("$kind", kind));
        if (query.ExecuteScalar() is not byte[] data) return null;
        var message = new T();
        message.MergeFrom(data);
        return message;
    }

    public void Save(Account account, string kind, IMessage data) => Run(
        "INSERT INTO saves (uid, kind, data) VALUES ($uid, $kind, $data) ON CONFLICT DO UPDATE SET data = $data",
        ("$uid", account.User.Uid), ("$kind", kind), ("$data", data.ToByteArray()));

    public void Dispose() => file.Dispose();

    /// <summary>One round is enough: clients make their secrets at random, and long.</summary>
    private static byte[] Hash(string secret, byte[] salt) => HMACSHA256.HashData(salt, Encoding.UTF8.GetBytes(secret));

    private void Write(Account account, User user)
    {
        Run("UPDATE accounts SET user = $user WHERE uid = $uid", ("$uid", user.Uid), ("$user", user.ToByteArray()));
        account.User = user;
    }

    private void Run(string text, params (string Name, object Value)[] values)
    {
        using var command = Command(text, values);
        command.ExecuteNonQuery();
    }

    private SqliteCommand Command(string text, params (string Name, object Value)[] values)
    {
        var command = file.CreateCommand();
        command.CommandText = text;
        foreach (var (name, value) in values) command.Parameters.AddWithValue(name, value);
        return command;
    }
}
