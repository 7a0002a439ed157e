using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using DefProto;
using Engine;
using Google.Protobuf;
using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>
/// Keeps accounts between runs. All that one piece of the park's work changes is written together, before anybody hears of it,
/// or not at all; so a server that is killed at any moment has neither lost nor doubled a purchase. Only when the machine itself
/// fails, the last moment may be gone, as a whole.
/// </summary>
public sealed partial class AccountStore : IDisposable
{
    /// <summary>The owner of what belongs to the park and to no account.</summary>
    public const long Park = 0;

    /// <summary>More than any piece of work needs.</summary>
    private const long LeastRoom = 4 << 20;

    /// <summary>Whoever has opened the park for the first time.</summary>
    internal const long FirstUid = 100_001;

    /// <summary>From here on residents have theirs, and those that drop in for a game.</summary>
    private const long FirstResident = 800_000;
    private const long LastResident = 100_000_000;

    private static readonly JsonSerializerOptions Plain = new() { IncludeFields = true };

    private readonly SqliteConnection file;
    private readonly BackupCopies copies;
    private readonly BackgroundFlush? disk;

    /// <summary>Commands that are done, by their text: to prepare one anew takes longer than to carry it out.</summary>
    private readonly Dictionary<string, Stack<ReadyCommand>> ready = [];

    /// <summary>Those that somebody in the park still has to do with.</summary>
    private readonly Dictionary<long, WeakReference<Account>> accounts = [];
    private readonly Dictionary<Account, User?> before = [];
    private SqliteTransaction? changes;
    private bool isWorking;
    private bool hasFailed;
    private bool? isFull;

    /// <exception cref="IOException">The accounts can't be opened, or are none.</exception>
    public AccountStore(string? folder)
    {
        if (folder is not null) Directory.CreateDirectory(folder);
        var source = folder is null ? ":memory:" : Path.Combine(folder, "park.db");
        copies = new BackupCopies(source, Count);
        if (folder is not null) Restore(source);
        file = At(source);
        try
        {
            Prepare();
            if (folder is null) return;
            Hide(source);
            copies.Renew(CopyTo);
            disk = new BackgroundFlush(source + "-wal");
            Room = () => RoomIn(folder);
        }
        catch (SqliteException failure)
        {
            Dispose();
            // The next start would miss what this one had no room to begin.
            if (new FileInfo(source) is { Exists: true, Length: 0 }) File.Delete(source);
            throw CantOpen(source, failure);
        }
    }

    /// <summary>What the player should know about how the accounts were found; none when all is well.</summary>
    public string? Loss { get; set; }

    /// <summary>How many bytes the disk has left.</summary>
    public Func<long> Room { get; set; } = () => long.MaxValue;

    /// <summary>
    /// The disk has no room for the present piece of work. What it changes goes on without being kept; whoever asks for something
    /// that has to be kept is refused before.
    /// </summary>
    internal bool IsFull => isFull ??= Room() < LeastRoom;

    /// <summary>The uid of whoever was the last one to come for the first time; 0 for nobody yet.</summary>
    internal long Newest
    {
        get
        {
            using var query = Command("SELECT MAX(uid) FROM accounts");
            return query.ExecuteScalar() as long? ?? 0;
        }
    }

    /// <summary>The present piece of work has something to store.</summary>
    internal bool HasChanges => changes is not null;

    /// <summary>The account with that uid, whether its player is here or not.</summary>
    public Account? Find(long uid)
    {
        if (accounts.TryGetValue(uid, out var known) && known.TryGetTarget(out var account)) return account;
        using var query = Command("SELECT name, user FROM accounts WHERE uid = $uid", ("$uid", uid));
        using var row = query.ExecuteReader();
        return row.Read() ? Remember(new Account(row.GetString(0), User.Parser.ParseFrom((byte[])row[1]))) : null;
    }

    /// <summary>The account of a name, whoever asks.</summary>
    public Account? Find(string name)
    {
        using var query = Command("SELECT uid FROM accounts WHERE name = $name", ("$name", name));
        return query.ExecuteScalar() is long uid ? Find(uid) : null;
    }

    /// <summary>The account of a name. It belongs to the secret that first came with it; with any other there is none.</summary>
    /// <param name="start">What a new account begins with, its uid aside; without it none is made.</param>
    /// <param name="oldSecret">Opens the account as well, which then belongs to the new secret.</param>
    public Account? Open(string name, string secret, Func<User>? start = null, string oldSecret = "")
    {
        long? uid = null;
        using (var query = Command(
            $"""
            SELECT uid, salt, secret FROM accounts WHERE uid IN {Named}
            UNION ALL SELECT uid, salt, secret FROM logins WHERE uid IN {Named}
            """,
            ("$name", name)))
        using (var rows = query.ExecuteReader())
        {
            if (!rows.HasRows) return start is null ? null : Add(name, secret, start());
            while (rows.Read())
            {
                if (IsRight(secret)) return Find(rows.GetInt64(0));
                if (oldSecret.Length > 0 && IsRight(oldSecret)) uid = rows.GetInt64(0);
            }

            bool IsRight(string given) => CryptographicOperations.FixedTimeEquals((byte[])rows[2], Hash(given, (byte[])rows[1]));
        }
        if (uid is not { } known) return null;
        Give(known, secret);
        return Find(known);
    }

    /// <summary>The account of a name, if there is one, belongs to this secret from now on, whatever opened it before.</summary>
    public void Claim(string name, string secret)
    {
        if (Find(name) is { } account) Give(account.Uid, secret);
    }

    /// <summary>Changes what an account holds. When the change fails, the account is as it was.</summary>
    public void Change(Account account, Action<User> change)
    {
        var user = account.User.Clone();
        change(user);
        if (!IsFull && !Write("UPDATE accounts SET user = $user WHERE uid = $uid", ("$uid", user.Uid), ("$user", user.ToByteArray())))
            throw new InvalidOperationException($"There is no account {user.Uid}.");
        before.TryAdd(account, account.User);
        account.User = user;
    }

    /// <summary>Credits a payment, once for each payment id. False when it was credited before.</summary>
    public bool Credit(Account account, long payment, int coins)
    {
        var isNew = Write(
            "INSERT OR IGNORE INTO payments (id, uid, coins) VALUES ($id, $uid, $coins)",
            ("$id", payment), ("$uid", account.Uid), ("$coins", coins));
        if (isNew) Change(account, user => user.AddMoney(Money.Types.Type.GoldCoin, coins));
        return isNew;
    }

    /// <summary>Something else that a feature keeps, a message or any plain class; none when nothing was kept.</summary>
    /// <param name="uid">Whose it is, or <see cref="Park"/>.</param>
    public T? Load<T>(long uid, string kind) where T : class, new()
    {
        using var query = Command("SELECT data FROM saves WHERE uid = $uid AND kind = $kind", ("$uid", uid), ("$kind", kind));
        if (query.ExecuteScalar() is not byte[] data) return null;
        if (!typeof(T).IsAssignableTo(typeof(IMessage))) return JsonSerializer.Deserialize<T>(data, Plain);
        var kept = new T();
        ((IMessage)kept).MergeFrom(data);
        return kept;
    }

    public void Save<T>(long uid, string kind, T data) where T : class
    {
        if (IsFull) return;
        Write(
            "INSERT INTO saves (uid, kind, data) VALUES ($uid, $kind, $data) ON CONFLICT DO UPDATE SET data = $data",
            ("$uid", uid), ("$kind", kind),
            ("$data", data is IMessage message ? message.ToByteArray() : JsonSerializer.SerializeToUtf8Bytes(data, Plain)));
    }

    /// <summary>Whose something is that a feature keeps, for all kinds that begin so.</summary>
    internal List<(long Uid, string Kind)> FindSaves(string start)
    {
        using var query = Command(
            "SELECT uid, kind FROM saves WHERE substr(kind, 1, $length) = $start", ("$length", start.Length), ("$start", start));
        using var rows = query.ExecuteReader();
        var found = new List<(long, string)>();
        while (rows.Read()) found.Add((rows.GetInt64(0), rows.GetString(1)));
        return found;
    }

    public void Dispose()
    {
        // Whoever puts another file in its place next loses nothing of this evening.
        if (disk is not null) copies.Renew(CopyTo);
        disk?.Dispose();
        foreach (var command in ready.Values.SelectMany(free => free)) command.End();
        file.Dispose();
    }

    /// <summary>Begins a piece of work, which ends with <see cref="Commit"/> or <see cref="Undo"/>.</summary>
    internal void Begin() => isWorking = true;

    /// <summary>The present piece of work goes on without being kept.</summary>
    internal void KeepNothing() => isFull = true;

    internal void Commit()
    {
        if (hasFailed) throw new IOException("Not all could be stored.");
        changes?.Commit();
        End();
    }

    internal void Undo()
    {
        foreach (var (account, user) in before)
        {
            if (user is null) accounts.Remove(account.Uid);
            else account.User = user;
        }
        End();
    }

    /// <summary>One round is enough: clients make their secrets at random, and long.</summary>
    private static byte[] Hash(string secret, byte[] salt) => HMACSHA256.HashData(salt, Encoding.UTF8.GetBytes(secret));

    private void Prepare()
    {
        file.Open();
        if (File.Exists(file.DataSource)) MarkStart();
        Run("""
            PRAGMA journal_mode = WAL;
            PRAGMA synchronous = NORMAL;
            PRAGMA wal_autocheckpoint = 5000;
            CREATE TABLE IF NOT EXISTS accounts (
                uid INTEGER PRIMARY KEY, name TEXT NOT NULL UNIQUE, salt BLOB NOT NULL, secret BLOB NOT NULL, user BLOB NOT NULL);
            CREATE TABLE IF NOT EXISTS logins (name TEXT PRIMARY KEY, uid INTEGER NOT NULL, salt BLOB NOT NULL, secret BLOB NOT NULL);
            CREATE INDEX IF NOT EXISTS owners ON logins (uid);
            CREATE TABLE IF NOT EXISTS saves (uid INTEGER, kind TEXT, data BLOB NOT NULL, PRIMARY KEY (uid, kind));
            CREATE TABLE IF NOT EXISTS payments (id INTEGER PRIMARY KEY, uid INTEGER NOT NULL, coins INTEGER NOT NULL);
            CREATE TABLE IF NOT EXISTS messages (
                id INTEGER PRIMARY KEY AUTOINCREMENT, sender INTEGER NOT NULL, receiver INTEGER NOT NULL,
                time INTEGER NOT NULL, body BLOB NOT NULL, media BLOB);
            CREATE INDEX IF NOT EXISTS conversations ON messages (sender, receiver, id);
            CREATE INDEX IF NOT EXISTS media ON messages (receiver, id) WHERE media IS NOT NULL;
            """);
    }

    private void End()
    {
        // What is not committed by now is rolled back here.
        changes?.Dispose();
        changes = null;
        before.Clear();
        isWorking = hasFailed = false;
        isFull = null;
    }

    private Account Remember(Account account)
    {
        accounts[account.Uid] = new WeakReference<Account>(account);
        return account;
    }

    private void Give(long uid, string secret)
    {
        var salt = RandomNumberGenerator.GetBytes(16);
        Write(
            "UPDATE accounts SET salt = $salt, secret = $secret WHERE uid = $uid", ("$uid", uid), ("$salt", salt),
            ("$secret", Hash(secret, salt)));
    }

    private Account Add(string name, string secret, User user)
    {
        var salt = RandomNumberGenerator.GetBytes(16);
        user.Uid = Math.Max(Newest + 1, FirstUid);
        if (user.Uid is >= FirstResident and < LastResident) user.Uid = LastResident;
        Write(
            "INSERT INTO accounts (uid, name, salt, secret, user) VALUES ($uid, $name, $salt, $secret, $user)",
            ("$uid", user.Uid), ("$name", name), ("$salt", salt), ("$secret", Hash(secret, salt)), ("$user", user.ToByteArray()));
        var account = Remember(new Account(name, user));
        before.Add(account, null);
        return account;
    }

    private static long RoomIn(string folder)
    {
        try
        {
            return new DriveInfo(Path.GetFullPath(folder)).AvailableFreeSpace;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or ArgumentException)
        {
            // A folder on another machine doesn't tell.
            return long.MaxValue;
        }
    }

    /// <returns>Whether anything changed.</returns>
    private bool Write(string text, params (string Name, object Value)[] values)
    {
        if (!isWorking) throw new InvalidOperationException("Accounts change only within the park's work.");
        // Whatever follows would be stored without what was lost.
        if (hasFailed || IsFull) throw new IOException("The park's accounts can't be written.");
        hasFailed = true;
        changes ??= file.BeginTransaction();
        var hasChanged = Run(text, values) > 0;
        hasFailed = false;
        return hasChanged;
    }

    private int Run(string text, params (string Name, object Value)[] values)
    {
        using var command = Command(text, values);
        return command.ExecuteNonQuery();
    }

    private ReadyCommand Command(string text, params (string Name, object Value)[] values)
    {
        if (!ready.TryGetValue(text, out var free)) ready[text] = free = new Stack<ReadyCommand>();
        if (!free.TryPop(out var command)) command = new ReadyCommand(free) { Connection = file, CommandText = text };
        command.Transaction = changes;
        command.Parameters.Clear();
        foreach (var (name, value) in values) command.Parameters.AddWithValue(name, value);
        return command;
    }
}
