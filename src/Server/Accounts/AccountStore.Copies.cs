using Engine;
using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>Accounts that are damaged or gone come back from the copy that every start makes.</summary>
public sealed partial class AccountStore
{
    private const int NoTable = 1;
    private const int Corrupt = 11;
    private const int NoDatabase = 26;

    /// <summary>Copies have this in their heads, where SQLite keeps a number for whoever uses it, until they are the park's file.</summary>
    private const int CopyMark = 0x0C;
    private const int MarkPlace = 63;

    private static SqliteConnection At(string source) =>
        new(new SqliteConnectionStringBuilder { DataSource = source, Pooling = false }.ToString());

    /// <summary>How many accounts a file has; none when it is damaged.</summary>
    /// <exception cref="IOException">It can't be opened, and may be whole.</exception>
    private static int? Count(string source)
    {
        using var file = At(source);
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
                // The first start was over before it had made any.
                NoTable => 0,
                _ => throw CantOpen(source, failure),
            };
        }
    }

    private static bool IsCopy(string source)
    {
        if (!File.Exists(source)) return false;
        using var file = File.OpenHandle(source, share: FileShare.ReadWrite | FileShare.Delete);
        Span<byte> mark = [0];
        return RandomAccess.Read(file, mark, MarkPlace) == 1 && mark[0] == CopyMark;
    }

    /// <summary>
    /// Somebody has put a copy in the place of the file. What a killed game has left beside it belongs to the former one, and would
    /// be mixed in.
    /// </summary>
    private static void DropRemains(string source)
    {
        if (!IsCopy(source)) return;
        foreach (var part in new[] { "-wal", "-shm" }) File.Delete(source + part);
    }

    private static IOException CantOpen(string source, SqliteException failure) =>
        new($"The park's accounts in {source} can't be opened: {failure.Message}", failure);

    private void Restore(SpareCopies copies)
    {
        if (!copies.Restore(out var made)) return;
        Loss = made is null ? "乐园的存档读不出来了，也没有备份，只好从头开始。" : $"乐园的存档读不出来了，已换回{made:M月d日HH:mm}的备份。";
        if (File.Exists(copies.Damaged)) Loss += $"\n损坏的文件留在：{copies.Damaged}";
    }

    private void CopyTo(string path)
    {
        try
        {
            using var copy = At(path);
            copy.Open();
            file.BackupDatabase(copy);
            using var mark = copy.CreateCommand();
            mark.CommandText = $"PRAGMA user_version = {CopyMark}";
            mark.ExecuteNonQuery();
            Hide(path);
        }
        catch (SqliteException failure)
        {
            throw CantOpen(path, failure);
        }
    }

    /// <summary>Nobody else on this machine reads what opens accounts, and what proves that the park is this one.</summary>
    private static void Hide(string path)
    {
        if (!OperatingSystem.IsWindows()) File.SetUnixFileMode(path, UnixFileMode.UserRead | UnixFileMode.UserWrite);
    }
}
