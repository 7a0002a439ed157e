using System.Diagnostics;

namespace App;

/// <summary>The folder with the player's files. Only one game window can use it at a time.</summary>
internal sealed class DataFolder : IDisposable
{
    private const int MinFreeSpace = 256 << 10;

    /// <summary>Folders with downloads from earlier versions of the game, which are deleted when the game starts.</summary>
    private static readonly string[] ObsoleteFolders = ["res_cache", "visited"];

    /// <summary>How long to wait for a previous game window to close, because it may still be saving.</summary>
    private static readonly TimeSpan ClosingTimeout = TimeSpan.FromSeconds(3);

    private readonly FileStream lockFile;

    /// <summary>Opens the folder.</summary>
    /// <exception cref="FolderInUseException">Thrown if another game window is using the folder.</exception>
    public DataFolder(string path)
    {
        FileStream? acquired;
        for (var watch = Stopwatch.StartNew(); (acquired = TryLock(path)) is null && watch.Elapsed < ClosingTimeout;) Thread.Sleep(50);
        lockFile = acquired ?? throw new FolderInUseException(FindUnusedFolder(path));
        foreach (var name in ObsoleteFolders) DeleteFolder(Path.Combine(path, name));
    }

    /// <summary>Returns whether the game can save its files in a folder. The folder is created if necessary.</summary>
    public static bool IsWritable(string path)
    {
        try
        {
            Directory.CreateDirectory(path);
            using var trial = new FileStream(
                Path.Combine(path, "trial"), FileMode.Create, FileAccess.Write, FileShare.None, 0, FileOptions.DeleteOnClose);
            trial.Write(new byte[MinFreeSpace]);
            return true;
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    public void Dispose() => lockFile.Dispose();

    private static void DeleteFolder(string folder)
    {
        try
        {
            if (Directory.Exists(folder)) Directory.Delete(folder, recursive: true);
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            // Ignore the error, because old files only waste some disk space.
        }
    }

    private static string FindUnusedFolder(string path)
    {
        for (var number = 2; ; number++)
        {
            var candidate = $"{path}-{number}";
            using var candidateLock = TryLock(candidate);
            if (candidateLock is not null) return candidate;
        }
    }

    private static FileStream? TryLock(string path)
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
