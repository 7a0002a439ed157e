using System.Security.Cryptography;
using System.Text;

namespace Client;

/// <summary>
/// Where everything is kept that a park sends: its content, their list and its pictures. The player's own park puts it beside their other
/// files. Each friend's has a folder for itself, which holds only so much, and in which no other park's things are ever changed.
/// </summary>
public static class ParkFolder
{
    /// <summary>Who sends more than this isn't listened to; the game's own content is less than half of it.</summary>
    public const long LargestSum = 160 << 20;

    public const long LargestFile = 32 << 20;

    public const int MostFiles = 500;

    /// <summary>The folder of the bundles and their list within a park's.</summary>
    public const string Cache = "res_cache";

    /// <summary>So many friends' parks are remembered.</summary>
    private const int MostVisited = 5;

    /// <summary>With less room on the disk, the player's own park needs it more than what friends' parks could send again.</summary>
    private const long LeastRoom = 512 << 20;

    /// <summary>Here earlier versions kept pictures, which only other parks have ever sent.</summary>
    private static readonly string[] Former = ["GuideClausePhoto", "GuideTaskPhoto"];

    private static ClientSettings Settings => ClientSettings.Current;

    /// <summary>The present park's. Who that is has to be known by now: see <see cref="IHostApp.RecogniseVisited"/>.</summary>
    public static string Current => Settings.Host.Visited is null
        ? Settings.DataFolder
        : Path.Combine(VisitedIn(Settings.DataFolder), NameOf(Settings.Host.RecogniseVisited().GetAwaiter().GetResult()));

    /// <summary>
    /// Where a file may lie that the present park names by its hash: among the player's own, then among what this park has sent, then
    /// among all others'. The own park looks nowhere but among its own.
    /// </summary>
    public static IEnumerable<string> KnownCaches
    {
        get
        {
            yield return Path.Combine(Settings.DataFolder, Cache);
            if (Settings.Host.Visited is null) yield break;
            var current = Current;
            yield return Path.Combine(current, Cache);
            foreach (var other in FindVisited(Settings.DataFolder))
                if (other.Name != Path.GetFileName(current)) yield return Path.Combine(other.FullName, Cache);
        }
    }

    /// <summary>Makes room for what the present park will send. Of the friends', the one longest left alone goes first.</summary>
    public static void Prepare()
    {
        Directory.CreateDirectory(Path.Combine(Current, Cache));
        if (Settings.Host.Visited is null) return;
        Directory.SetLastWriteTimeUtc(Current, DateTime.UtcNow);
        foreach (var old in FindVisited(Settings.DataFolder).Skip(MostVisited)) old.Delete(recursive: true);
    }

    /// <summary>Writes a file in the present park's folder whole: whoever reads meanwhile finds the old one.</summary>
    /// <exception cref="IOException">It can't be written, or a friend's park has sent enough.</exception>
    public static void Write(string file, ReadOnlySpan<byte> bytes)
    {
        if (Settings.Host.Visited is not null)
        {
            var kept = new DirectoryInfo(Current).GetFiles("*", SearchOption.AllDirectories);
            if (kept.Length >= MostFiles || kept.Sum(one => one.Length) + bytes.Length > LargestSum)
                throw new IOException($"There is no room for {file}: the park has sent enough.");
        }
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        WholeFile.Write(file, bytes);
    }

    /// <summary>
    /// Takes away what the player's own park doesn't need, before it needs the room: what friends' parks have left among its things, in
    /// earlier versions, and where the disk is nearly full, all that they have sent.
    /// </summary>
    /// <param name="list">What the own park gives out.</param>
    public static void ClearAway(string dataFolder, BundleVersionConfig list)
    {
        var sizes = list.FileInfoList.ToDictionary(info => info.File, info => info.Size);
        RemoveStrays(Path.Combine(dataFolder, Cache), (name, file) => sizes.GetValueOrDefault(name, -1) == file.Length);
        foreach (var name in Former) Remove(Path.Combine(dataFolder, name));
        if (new DriveInfo(Path.GetFullPath(dataFolder)).AvailableFreeSpace < LeastRoom) Remove(VisitedIn(dataFolder));

        static void Remove(string folder)
        {
            if (Directory.Exists(folder)) Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>Deletes what doesn't belong in a cache, and folders that are empty then: they may lie in the way of a file.</summary>
    /// <param name="belongs">Gets the name that a list would have for a file.</param>
    /// <returns>The names of what is gone.</returns>
    public static List<string> RemoveStrays(string cache, Func<string, FileInfo, bool> belongs)
    {
        var gone = new List<string>();
        var everywhere = new EnumerationOptions { RecurseSubdirectories = true, AttributesToSkip = FileAttributes.ReparsePoint };
        if (!Directory.Exists(cache)) return gone;
        foreach (var file in new DirectoryInfo(cache).EnumerateFiles("*", everywhere).ToList())
        {
            var name = Path.GetRelativePath(cache, file.FullName).Replace(Path.DirectorySeparatorChar, '/');
            if (name == ResourceManager.VersionFile || belongs(name, file)) continue;
            file.Delete();
            gone.Add(name);
        }
        // The innermost come first.
        foreach (var folder in Directory.EnumerateDirectories(cache, "*", everywhere).OrderByDescending(path => path.Length).ToList())
            if (!Directory.EnumerateFileSystemEntries(folder).Any()) Directory.Delete(folder);
        return gone;
    }

    private static string VisitedIn(string dataFolder) => Path.Combine(dataFolder, "visited");

    private static IEnumerable<DirectoryInfo> FindVisited(string dataFolder) =>
        new DirectoryInfo(VisitedIn(dataFolder)) is { Exists: true } folder
            ? folder.GetDirectories().OrderByDescending(park => park.LastWriteTimeUtc)
            : [];

    private static string NameOf(string park) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(park)))[..32];
}
