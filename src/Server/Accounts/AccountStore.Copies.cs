using System.Buffers.Binary;
using System.Security.Cryptography;
using Engine;
using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>Restores damaged or missing accounts from a backup. A backup is made each time the server starts or stops.</summary>
public sealed partial class AccountStore
{
    private const int NoTable = 1;
    private const int Corrupt = 11;
    private const int NoDatabase = 26;

    /// <summary>Byte position of the application id in the header of an SQLite file. The server stores a random file id there.</summary>
    private const int ApplicationIdPosition = 68;

    private static SqliteConnection CreateConnection(string source) =>
        new(new SqliteConnectionStringBuilder { DataSource = source, Pooling = false }.ToString());

    /// <summary>Returns the number of accounts in a file, or null if the file is damaged.</summary>
    /// <exception cref="IOException">Thrown if the file can't be opened, although it may be intact.</exception>
    private static int? CountAccounts(string path)
    {
        using var file = CreateConnection(path);
        try
        {
            file.Open();
            using var check = file.CreateCommand();
            check.CommandText = "PRAGMA quick_check(1)";
            if (check.ExecuteScalar() is not "ok") return null;
            check.CommandText = "SELECT COUNT(*) FROM accounts";
            return (int)(long)check.ExecuteScalar()!;
        }
        catch (SqliteException failure)
        {
            return failure.SqliteErrorCode switch
            {
                Corrupt or NoDatabase => null,
                // An empty database isn't damaged. It can remain after a crash during the first start.
                NoTable => IsDatabaseEmpty(file) ? 0 : null,
                _ => throw CreateOpenException(path, failure),
            };
        }
    }

    private static bool IsDatabaseEmpty(SqliteConnection file)
    {
        using var count = file.CreateCommand();
        count.CommandText = "SELECT COUNT(*) FROM sqlite_master";
        return count.ExecuteScalar() is 0L;
    }

    /// <summary>Returns whether the accounts file was replaced, for example with a backup or a file from another computer.</summary>
    private static bool HasFileBeenReplaced(string path)
    {
        if (!File.Exists(path)) return false;
        var mark = File.Exists(GetFileIdPath(path)) ? File.ReadAllBytes(GetFileIdPath(path)) : [];
        // If there is no valid file id, for example after a power cut, check whether the first account is still the same.
        if (mark.Length != sizeof(int) || !mark.AsSpan().ContainsAnyExcept((byte)0))
            return FindFirstAccountName(path) is { } first && FindFirstAccountName(path + ".copy") is { } before && before != first;
        using var file = File.OpenHandle(path, share: FileShare.ReadWrite | FileShare.Delete);
        Span<byte> head = stackalloc byte[ApplicationIdPosition + sizeof(int)];
        return RandomAccess.Read(file, head, 0) == head.Length && head.StartsWith("SQLite format 3"u8)
            && !head[ApplicationIdPosition..].SequenceEqual(mark);
    }

    private static string GetFileIdPath(string path) => path + ".start";

    /// <summary>
    /// Returns the name of a file's first account, or null. The write-ahead log is ignored, because it may belong to an earlier file.
    /// </summary>
    private static string? FindFirstAccountName(string path)
    {
        if (!File.Exists(path)) return null;
        using var file = CreateConnection($"{new Uri(Path.GetFullPath(path)).AbsoluteUri}?immutable=1");
        try
        {
            file.Open();
            using var query = file.CreateCommand();
            query.CommandText = $"SELECT name FROM accounts WHERE uid = {FirstUid}";
            return query.ExecuteScalar() as string;
        }
        catch (SqliteException)
        {
            // The file is damaged, or isn't a database of accounts.
            return null;
        }
    }

    /// <summary>
    /// Writes a new random id into the accounts file and a second file. If the ids differ at the next start, the accounts file was
    /// replaced.
    /// </summary>
    private void WriteFileId()
    {
        var beside = GetFileIdPath(database.DataSource);
        // Delete the old id first, because it won't match the accounts file if the next steps fail.
        File.Delete(beside);
        var start = RandomNumberGenerator.GetInt32(1, int.MaxValue);
        try
        {
            // Write to the accounts file itself, because players may copy it without its write-ahead log.
            using var mark = GetCommand($"PRAGMA journal_mode = DELETE; PRAGMA user_version = 0; PRAGMA application_id = {start}");
            // Don't delay the start of the game for long if another program has the file open.
            mark.CommandTimeout = 1;
            mark.ExecuteNonQuery();
            var bytes = new byte[sizeof(int)];
            BinaryPrimitives.WriteInt32BigEndian(bytes, start);
            File.WriteAllBytes(beside, bytes);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or SqliteException)
        {
            // The disk is full, or another program is using the accounts file. Don't leave an incomplete id.
            File.Delete(beside);
        }
    }

    private static IOException CreateOpenException(string path, SqliteException failure) =>
        new($"乐园的存档打不开：{path}\n可能别的程序正在用它，或者磁盘满了。（{failure.Message}）", failure);

    private void RestoreAccountsIfNeeded(string path)
    {
        var hasBeenReplaced = HasFileBeenReplaced(path);
        // Delete the write-ahead log of the previous file. Otherwise, its changes would be applied to the new one.
        if (hasBeenReplaced)
            foreach (var part in new[] { "-wal", "-shm" }) File.Delete(path + part);
        if (!backups.RestoreIfDamaged(out var backupTime))
        {
            if (hasBeenReplaced && backups.RemoveCopies() is { } former)
                StorageReport = $"乐园换成了你放进来的存档。\n原来的（玩到{File.GetLastWriteTime(former):M月d日HH:mm}）留在：{former}\n"
                    + "想换回来，就关掉游戏，用它替换 park.db。";
            return;
        }
        StorageReport = backupTime is null ? "乐园的存档读不出来了，也没有备份，只好从头开始。" : $"乐园的存档读不出来了，已换回{backupTime:M月d日HH:mm}的备份。";
        if (File.Exists(backups.DamagedPath)) StorageReport += $"\n损坏的文件留在：{backups.DamagedPath}";
    }

    private void WriteBackup(string backupPath)
    {
        try
        {
            using var copy = CreateConnection(backupPath);
            copy.Open();
            database.BackupDatabase(copy);
            using var mark = copy.CreateCommand();
            // Clear the file id, so that the server notices when a player restores this backup. Earlier versions of the game recognise
            // backups by user version 12.
            mark.CommandText = "PRAGMA application_id = 0; PRAGMA user_version = 12";
            mark.ExecuteNonQuery();
            RestrictAccess(backupPath);
        }
        catch (SqliteException failure)
        {
            throw CreateOpenException(backupPath, failure);
        }
    }

    /// <summary>Lets only the current system user read a file, because it contains logins and private messages.</summary>
    private static void RestrictAccess(string path)
    {
        if (!OperatingSystem.IsWindows()) File.SetUnixFileMode(path, UnixFileMode.UserRead | UnixFileMode.UserWrite);
    }
}
