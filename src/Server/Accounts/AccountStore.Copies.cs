using System.Buffers.Binary;
using System.Security.Cryptography;
using Engine;
using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>Accounts that are damaged or gone come back from the copy that every start and every end make.</summary>
public sealed partial class AccountStore
{
    private const int NoTable = 1;
    private const int Corrupt = 11;
    private const int NoDatabase = 26;

    /// <summary>In its head, where SQLite keeps a number for whoever uses it, a file has that of its last start.</summary>
    private const int StartPlace = 68;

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
                // The first start was over before it had made any; or some other program's file lies here.
                NoTable => IsEmpty(file) ? 0 : null,
                _ => throw CantOpen(source, failure),
            };
        }
    }

    private static bool IsEmpty(SqliteConnection file)
    {
        using var count = file.CreateCommand();
        count.CommandText = "SELECT COUNT(*) FROM sqlite_master";
        return count.ExecuteScalar() is 0L;
    }

    /// <summary>
    /// Somebody has put another file in the place of the one that was here, such as a copy, or that of their old computer: it tells of
    /// another start. One that is damaged tells nothing.
    /// </summary>
    private static bool IsBrought(string source)
    {
        if (!File.Exists(source)) return false;
        var mark = File.Exists(StartOf(source)) ? File.ReadAllBytes(StartOf(source)) : [];
        // Earlier versions wrote no mark, and a power cut can leave an empty one, or zeros. Compare the first accounts instead.
        if (mark.Length != sizeof(int) || !mark.AsSpan().ContainsAnyExcept((byte)0))
            return FindFirst(source) is { } first && FindFirst(source + ".copy") is { } before && before != first;
        using var file = File.OpenHandle(source, share: FileShare.ReadWrite | FileShare.Delete);
        Span<byte> head = stackalloc byte[StartPlace + sizeof(int)];
        return RandomAccess.Read(file, head, 0) == head.Length && head.StartsWith("SQLite format 3"u8)
            && !head[StartPlace..].SequenceEqual(mark);
    }

    private static string StartOf(string source) => source + ".start";

    /// <summary>The name of who came first, without what a killed game has left beside the file, which may be another one's.</summary>
    private static string? FindFirst(string source)
    {
        if (!File.Exists(source)) return null;
        using var file = At($"{new Uri(Path.GetFullPath(source)).AbsoluteUri}?immutable=1");
        try
        {
            file.Open();
            using var query = file.CreateCommand();
            query.CommandText = $"SELECT name FROM accounts WHERE uid = {FirstUid}";
            return query.ExecuteScalar() as string;
        }
        catch (SqliteException)
        {
            // It is damaged, or none.
            return null;
        }
    }

    /// <summary>Writes down that the file belongs here from now on, in itself and beside it.</summary>
    private void MarkStart()
    {
        var beside = StartOf(file.DataSource);
        // Without it nothing counts as brought, however this ends.
        File.Delete(beside);
        var start = RandomNumberGenerator.GetInt32(1, int.MaxValue);
        try
        {
            // At once, and in the file itself: what a killed game leaves beside it may get lost on the way to another computer.
            using var mark = Command($"PRAGMA journal_mode = DELETE; PRAGMA user_version = 0; PRAGMA application_id = {start}");
            // The game doesn't wait for another program that has the file open.
            mark.CommandTimeout = 1;
            mark.ExecuteNonQuery();
            var bytes = new byte[sizeof(int)];
            BinaryPrimitives.WriteInt32BigEndian(bytes, start);
            File.WriteAllBytes(beside, bytes);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or SqliteException)
        {
            // The disk is full, or the file isn't the game's alone.
            File.Delete(beside);
        }
    }

    private static IOException CantOpen(string source, SqliteException failure) =>
        new($"乐园的存档打不开：{source}\n可能别的程序正在用它，或者磁盘满了。（{failure.Message}）", failure);

    private void Restore(string source)
    {
        var isBrought = IsBrought(source);
        // What a killed game has left beside the former file would be mixed into this one.
        if (isBrought)
            foreach (var part in new[] { "-wal", "-shm" }) File.Delete(source + part);
        if (!copies.Restore(out var made))
        {
            if (isBrought && copies.StartOver() is { } former)
                Loss = $"乐园换成了你放进来的存档。\n原来的（玩到{File.GetLastWriteTime(former):M月d日HH:mm}）留在：{former}\n"
                    + "想换回来，就关掉游戏，用它替换 park.db。";
            return;
        }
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
            // It is of no start here; earlier versions know a copy by the second number.
            mark.CommandText = "PRAGMA application_id = 0; PRAGMA user_version = 12";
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
