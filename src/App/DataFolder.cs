using System.Diagnostics;

namespace App;

/// <summary>
/// The folder with the player's files. Only one game window can use it at a time, because the park lets each account log in only once.
/// </summary>
internal sealed class DataFolder : IDisposable
{
    private const int LeastRoom = 256 << 10;

    /// <summary>Folders in which earlier versions of the game kept downloaded content. They are deleted.</summary>
    private static readonly string[] Former = ["res_cache", "visited"];

    /// <summary>How long to wait for a game that was just closed, because it may still be saving the park.</summary>
    private static readonly TimeSpan LongestClosing = TimeSpan.FromSeconds(3);

    private readonly FileStream hold;

    /// <exception cref="FolderInUseException">Another game window is using the folder.</exception>
    public DataFolder(string path)
    {
        FileStream? own;
        for (var watch = Stopwatch.StartNew(); (own = Hold(path)) is null && watch.Elapsed < LongestClosing;) Thread.Sleep(50);
        hold = own ?? throw new FolderInUseException(path, FindFree(path));
        foreach (var name in Former) Remove(Path.Combine(path, name));
    }

    /// <summary>Returns whether the game can save its files in a folder. The folder is created if necessary.</summary>
    public static bool TakesFiles(string path)
    {
        try
        {
            Directory.CreateDirectory(path);
            using var trial = new FileStream(
                Path.Combine(path, "trial"), FileMode.Create, FileAccess.Write, FileShare.None, 0, FileOptions.DeleteOnClose);
            trial.Write(new byte[LeastRoom]);
            return true;
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    public void Dispose() => hold.Dispose();

    private static void Remove(string folder)
    {
        try
        {
            if (Directory.Exists(folder)) Directory.Delete(folder, recursive: true);
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            // Leave the old files, because they only waste some disk space.
        }
    }

    private static string FindFree(string path)
    {
        for (var number = 2; ; number++)
        {
            var other = $"{path}-{number}";
            using var free = Hold(other);
            if (free is not null) return other;
        }
    }

    private static FileStream? Hold(string path)
    {
        Directory.CreateDirectory(path);
        var file = Path.Combine(path, "in-use");
        try
        {
            return new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException) when (File.Exists(file))
        {
            return null;
        }
    }
}
