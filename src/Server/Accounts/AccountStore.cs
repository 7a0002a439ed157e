using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using DefProto;
using Engine;
using Google.Protobuf;
using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>Saves the park's data in a database. If a request fails, none of its changes are saved.</summary>
public sealed partial class AccountStore : IDisposable
{
    /// <summary>The uid for data that belongs to the whole park, and not to an account.</summary>
    public const long ParkUid = 0;

    /// <summary>Minimum free disk space, in bytes. If there is less, changes aren't saved.</summary>
    private const long MinFreeSpace = 4 << 20;

    /// <summary>Uid of the first account. It usually belongs to the player who opened the park for the first time.</summary>
    internal const long FirstUid = 100_001;

    /// <summary>The first of the uids that are reserved for residents.</summary>
    private const long FirstResidentUid = 800_000;
    private const long ResidentUidEnd = 100_000_000;

    private const int MaxSharedSaves = 2000;

    private static readonly JsonSerializerOptions JsonOptions = new() { IncludeFields = true };

    private readonly SqliteConnection database;
    private readonly BackupCopies backups;
    private readonly BackgroundFlush? backgroundFlush;

    /// <summary>Unused prepared commands, by their SQL text. Reusing them is faster than preparing new ones.</summary>
    private readonly Dictionary<string, Stack<ReusableCommand>> freeCommands = [];

    /// <summary>The accounts that are in use, by uid. Loading one of them again returns the same object.</summary>
    private readonly Dictionary<long, WeakReference<Account>> accounts = [];
    private readonly Dictionary<Account, User?> originalUsers = [];

    /// <summary>Data that many requests and timers need, such as friend lists, by uid and kind.</summary>
    private readonly Dictionary<(long Uid, string Kind), object?> sharedSaves = [];
    private SqliteTransaction? transaction;
    private bool isWorking;
    private bool hasFailed;
    private bool? isFull;

    /// <exception cref="IOException">Thrown if the accounts file can't be opened.</exception>
    public AccountStore(string? folder)
    {
        if (folder is not null) Directory.CreateDirectory(folder);
        var source = folder is null ? ":memory:" : Path.Combine(folder, "park.db");
        backups = new BackupCopies(source, CountAccounts);
        if (folder is not null) RestoreAccountsIfNeeded(source);
        database = CreateConnection(source);
        try
        {
            OpenDatabase();
            if (folder is null) return;
            RestrictAccess(source);
            backups.UpdateCopies(WriteBackup);
            backgroundFlush = new BackgroundFlush(source + "-wal");
            GetFreeSpace = () => ReadFreeSpace(folder);
        }
        catch (SqliteException failure)
        {
            Dispose();
            // Delete the empty file that remains if the disk is full. Otherwise, the next start would report damaged accounts.
            if (new FileInfo(source) is { Exists: true, Length: 0 }) File.Delete(source);
            throw CreateOpenException(source, failure);
        }
    }

    /// <summary>A message for the player about damaged, restored or replaced files, or null.</summary>
    public string? StorageReport { get; set; }

    /// <summary>Returns the free disk space, in bytes.</summary>
    public Func<long> GetFreeSpace { get; set; } = () => long.MaxValue;

    /// <summary>Whether nothing can be saved now, usually because the disk is full.</summary>
    internal bool IsFull => isFull ??= GetFreeSpace() < MinFreeSpace;

    /// <summary>Uid of the newest account, or 0 if there are no accounts yet.</summary>
    internal long NewestUid
    {
        get
        {
            using var query = GetCommand("SELECT MAX(uid) FROM accounts");
            return query.ExecuteScalar() as long? ?? 0;
        }
    }

    /// <summary>Whether the current request has changed anything that must be saved.</summary>
    internal bool HasChanges => transaction is not null;

    /// <summary>Returns the account with a uid, or null if there is none. Its player may be offline.</summary>
    public Account? FindAccount(long uid)
    {
        if (accounts.TryGetValue(uid, out var known) && known.TryGetTarget(out var account)) return account;
        using var query = GetCommand("SELECT name, user FROM accounts WHERE uid = $uid", ("$uid", uid));
        using var row = query.ExecuteReader();
        return row.Read() ? CacheAccount(new Account(row.GetString(0), User.Parser.ParseFrom((byte[])row[1]))) : null;
    }

    /// <summary>Returns the account with a name, or null if there is none. No secret is needed.</summary>
    public Account? FindAccount(string name)
    {
        using var query = GetCommand("SELECT uid FROM accounts WHERE name = $name", ("$name", name));
        return query.ExecuteScalar() is long uid ? FindAccount(uid) : null;
    }

    /// <summary>Returns the account for a name and a secret, or null if they are wrong.</summary>
    /// <param name="createUser">Creates the data of a new account if the name is unknown. If this is null, no account is created.</param>
    /// <param name="oldSecret">The player's previous secret. If it still works, it's replaced by the new one.</param>
    public Account? OpenAccount(string name, string secret, Func<User>? createUser = null, string oldSecret = "")
    {
        long? uid = null;
        using (var query = GetCommand(
            $"""
            SELECT uid, salt, secret FROM accounts WHERE uid IN {UidsWithName}
            UNION ALL SELECT uid, salt, secret FROM logins WHERE uid IN {UidsWithName}
            """,
            ("$name", name)))
        using (var rows = query.ExecuteReader())
        {
            if (!rows.HasRows) return createUser is null ? null : AddAccount(name, secret, createUser());
            while (rows.Read())
            {
                if (IsRight(secret)) return FindAccount(rows.GetInt64(0));
                if (oldSecret.Length > 0 && IsRight(oldSecret)) uid = rows.GetInt64(0);
            }

            bool IsRight(string given) => CryptographicOperations.FixedTimeEquals((byte[])rows[2], Hash(given, (byte[])rows[1]));
        }
        if (uid is not { } known) return null;
        SetSecret(known, secret);
        return FindAccount(known);
    }

    /// <summary>Gives an account a new secret, without asking for the old one. Does nothing if no account has the name.</summary>
    public void ResetSecret(string name, string secret)
    {
        if (FindAccount(name) is { } account) SetSecret(account.Uid, secret);
    }

    /// <summary>Changes the data of an account. If the change fails, the account stays as it was.</summary>
    public void Change(Account account, Action<User> change)
    {
        var user = account.User.Clone();
        change(user);
        if (!IsFull && !ExecuteWrite(
            "UPDATE accounts SET user = $user WHERE uid = $uid", ("$uid", user.Uid), ("$user", user.ToByteArray())))
            throw new InvalidOperationException($"There is no account {user.Uid}.");
        originalUsers.TryAdd(account, account.User);
        account.User = user;
    }

    /// <summary>Adds the coins from a payment to an account. Returns false if they have already been added.</summary>
    public bool AddPayment(Account account, long paymentId, int coins)
    {
        var isNew = ExecuteWrite(
            "INSERT OR IGNORE INTO payments (id, uid, coins) VALUES ($id, $uid, $coins)",
            ("$id", paymentId), ("$uid", account.Uid), ("$coins", coins));
        if (isNew) Change(account, user => user.AddMoney(Money.Types.Type.GoldCoin, coins));
        return isNew;
    }

    /// <summary>Returns data that a feature has saved, or null if there is none.</summary>
    /// <param name="uid">Uid of the owner, or <see cref="ParkUid"/>.</param>
    /// <param name="kind">The name under which the data was saved.</param>
    public T? Load<T>(long uid, string kind) where T : class, new()
    {
        using var query = GetCommand("SELECT data FROM saves WHERE uid = $uid AND kind = $kind", ("$uid", uid), ("$kind", kind));
        if (query.ExecuteScalar() is not byte[] data) return null;
        if (!typeof(T).IsAssignableTo(typeof(IMessage))) return JsonSerializer.Deserialize<T>(data, JsonOptions);
        var kept = new T();
        ((IMessage)kept).MergeFrom(data);
        return kept;
    }

    /// <summary>Does the same as <see cref="Load"/>, but reads the data only once. Callers must not change it.</summary>
    internal T? LoadShared<T>(long uid, string kind) where T : class, new()
    {
        if (sharedSaves.TryGetValue((uid, kind), out var known)) return (T?)known;
        if (sharedSaves.Count >= MaxSharedSaves) sharedSaves.Clear();
        var data = Load<T>(uid, kind);
        sharedSaves[(uid, kind)] = data;
        return data;
    }

    public void Save<T>(long uid, string kind, T data) where T : class
    {
        if (IsFull) return;
        sharedSaves.Remove((uid, kind));
        ExecuteWrite(
            "INSERT INTO saves (uid, kind, data) VALUES ($uid, $kind, $data) ON CONFLICT DO UPDATE SET data = $data",
            ("$uid", uid), ("$kind", kind),
            ("$data", data is IMessage message ? message.ToByteArray() : JsonSerializer.SerializeToUtf8Bytes(data, JsonOptions)));
    }

    /// <summary>Finds all saved data whose kind starts with a prefix, such as "dog with ".</summary>
    internal List<(long Uid, string Kind)> FindSaves(string kindPrefix)
    {
        using var query = GetCommand(
            "SELECT uid, kind FROM saves WHERE substr(kind, 1, $length) = $start", ("$length", kindPrefix.Length), ("$start", kindPrefix));
        using var rows = query.ExecuteReader();
        var found = new List<(long, string)>();
        while (rows.Read()) found.Add((rows.GetInt64(0), rows.GetString(1)));
        return found;
    }

    public void Dispose()
    {
        // Make a backup, in case the player replaces the accounts file before the next start.
        if (backgroundFlush is not null) backups.UpdateCopies(WriteBackup);
        backgroundFlush?.Dispose();
        foreach (var command in freeCommands.Values.SelectMany(free => free)) command.Destroy();
        database.Dispose();
    }

    /// <summary>Starts collecting changes. They are saved by <see cref="Commit"/>, or discarded by <see cref="Rollback"/>.</summary>
    internal void BeginTransaction() => isWorking = true;

    /// <summary>Stops saving changes until the current request is finished.</summary>
    internal void StopSaving() => isFull = true;

    internal void Commit()
    {
        if (hasFailed) throw new IOException("Not all could be stored.");
        transaction?.Commit();
        EndTransaction();
    }

    internal void Rollback()
    {
        foreach (var (account, user) in originalUsers)
        {
            if (user is null) accounts.Remove(account.Uid);
            else account.User = user;
        }
        sharedSaves.Clear();
        EndTransaction();
    }

    /// <summary>Hashes a secret. A single round is enough, because clients create long random secrets.</summary>
    private static byte[] Hash(string secret, byte[] salt) => HMACSHA256.HashData(salt, Encoding.UTF8.GetBytes(secret));

    private void OpenDatabase()
    {
        database.Open();
        if (File.Exists(database.DataSource)) WriteFileId();
        Execute("""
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

    private void EndTransaction()
    {
        // Disposing a transaction undoes the changes that haven't been committed.
        transaction?.Dispose();
        transaction = null;
        originalUsers.Clear();
        isWorking = hasFailed = false;
        isFull = null;
    }

    private Account CacheAccount(Account account)
    {
        accounts[account.Uid] = new WeakReference<Account>(account);
        return account;
    }

    private void SetSecret(long uid, string secret)
    {
        var salt = RandomNumberGenerator.GetBytes(16);
        ExecuteWrite(
            "UPDATE accounts SET salt = $salt, secret = $secret WHERE uid = $uid", ("$uid", uid), ("$salt", salt),
            ("$secret", Hash(secret, salt)));
    }

    private Account AddAccount(string name, string secret, User user)
    {
        var salt = RandomNumberGenerator.GetBytes(16);
        user.Uid = Math.Max(NewestUid + 1, FirstUid);
        if (user.Uid is >= FirstResidentUid and < ResidentUidEnd) user.Uid = ResidentUidEnd;
        ExecuteWrite(
            "INSERT INTO accounts (uid, name, salt, secret, user) VALUES ($uid, $name, $salt, $secret, $user)",
            ("$uid", user.Uid), ("$name", name), ("$salt", salt), ("$secret", Hash(secret, salt)), ("$user", user.ToByteArray()));
        var account = CacheAccount(new Account(name, user));
        originalUsers.Add(account, null);
        return account;
    }

    private static long ReadFreeSpace(string folder)
    {
        try
        {
            return new DriveInfo(Path.GetFullPath(folder)).AvailableFreeSpace;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or ArgumentException)
        {
            // Some network folders don't report their free space. Assume that there is enough.
            return long.MaxValue;
        }
    }

    /// <summary>Runs a command that changes saved data. Returns whether it has changed anything.</summary>
    private bool ExecuteWrite(string sql, params (string Name, object Value)[] values)
    {
        if (!isWorking) throw new InvalidOperationException("Accounts change only within the park's work.");
        // After a failed change, refuse the rest of the request. Otherwise, only part of it would be saved.
        if (hasFailed || IsFull) throw new IOException("The park's accounts can't be written.");
        hasFailed = true;
        transaction ??= database.BeginTransaction();
        var hasChanged = Execute(sql, values) > 0;
        hasFailed = false;
        return hasChanged;
    }

    private int Execute(string sql, params (string Name, object Value)[] values)
    {
        using var command = GetCommand(sql, values);
        return command.ExecuteNonQuery();
    }

    private ReusableCommand GetCommand(string sql, params (string Name, object Value)[] values)
    {
        if (!freeCommands.TryGetValue(sql, out var free)) freeCommands[sql] = free = new Stack<ReusableCommand>();
        if (!free.TryPop(out var command)) command = new ReusableCommand(free) { Connection = database, CommandText = sql };
        command.Transaction = transaction;
        command.Parameters.Clear();
        foreach (var (name, value) in values) command.Parameters.AddWithValue(name, value);
        return command;
    }
}
