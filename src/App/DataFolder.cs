using System.Diagnostics;

namespace App;

/// <summary>The player's own files, for one window at a time: two would throw each other out of the park.</summary>
internal sealed class DataFolder : IDisposable
{
    private const int LeastRoom = 256 << 10;

    /// <summary>Here earlier versions kept content: the own one, and what friends' parks had sent.</summary>
    private static readonly string[] Former = ["res_cache", "visited"];

    /// <summary>How long a game that has just been closed may take to save the park.</summary>
    private static readonly TimeSpan LongestClosing = TimeSpan.FromSeconds(3);

    private readonly FileStream hold;

    /// <exception cref="FolderInUseException">Another window uses the folder.</exception>
    public DataFolder(string path)
    {
        FileStream? own;
        for (var watch = Stopwatch.StartNew(); (own = Hold(path)) is null && watch.Elapsed < LongestClosing;) Thread.Sleep(50);
        hold = own ?? throw new FolderInUseException(path, FindFree(path));
        foreach (var name in Former) Remove(Path.Combine(path, name));
    }

    /// <summary>Whether a folder is there, or can be, and has room for the least that the game keeps.</summary>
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
            // It only takes room.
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
