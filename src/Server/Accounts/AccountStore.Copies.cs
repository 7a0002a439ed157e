using Microsoft.Data.Sqlite;

namespace Server;

/// <summary>Damaged accounts give way to the copy that every start makes.</summary>
public sealed partial class AccountStore
{
    private const int Corrupt = 11;
    private const int NoDatabase = 26;

    private static SqliteConnection At(string source) => new(new SqliteConnectionStringBuilder { DataSource = source, Pooling = false }.ToString());

    /// <summary>False only for what is damaged: a file that can't be opened may be whole.</summary>
    private static bool IsWhole(string source)
    {
        using var file = At(source);
        try
        {
            file.Open();
            using var check = file.CreateCommand();
            check.CommandText = "PRAGMA quick_check(1)";
            return check.ExecuteScalar() is "ok";
        }
        catch (SqliteException failure)
        {
            return failure.SqliteErrorCode is not (Corrupt or NoDatabase);
        }
    }

    private void Restore(string source)
    {
        var spare = new SpareCopy(source);
        Loss = spare.Restore(IsWhole) is { } made
            ? $"乐园的存档损坏了，已换回{made:M月d日HH:mm}的备份。"
            : "乐园的存档损坏了，也没有备份，只好从头开始。";
        Loss += $"\n损坏的文件留在：{spare.Damaged}";
    }

    private void CopyTo(string path)
    {
        using var copy = At(path);
        copy.Open();
        file.BackupDatabase(copy);
        Hide(path);
    }

    /// <summary>Nobody else on this machine reads what opens accounts, and what proves that the park is this one.</summary>
    private static void Hide(string path)
    {
        if (!OperatingSystem.IsWindows()) File.SetUnixFileMode(path, UnixFileMode.UserRead | UnixFileMode.UserWrite);
    }
}
