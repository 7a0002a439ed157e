namespace Engine;

/// <summary>Keeps three backup copies of an important file: a recent one, and two that are some days older.</summary>
/// <param name="count">Returns how much a file contains, such as the number of accounts, or null if it is damaged.</param>
public sealed class BackupCopies(string file, Func<string, int?> count)
{
    private static readonly TimeSpan Apart = TimeSpan.FromDays(3);

    private readonly string[] copies = [file + ".copy", file + ".copy2", file + ".copy3"];

    /// <summary>The path to which a damaged file is moved, in case some of its data can be recovered.</summary>
    public string DamagedPath { get; } = FindFreePath(file + ".damaged");

    /// <summary>
    /// Replaces a missing, empty or damaged file by its best copy. This is the one that contains the most, and the newest of several.
    /// </summary>
    /// <param name="copyTime">When the copy was made, or null if there is no usable copy.</param>
    /// <returns>Whether the file was missing or damaged.</returns>
    public bool Restore(out DateTime? copyTime)
    {
        copyTime = null;
        var held = Count(file);
        if (held > 0) return false;
        var spare = copies.MaxBy(Count)!;
        var isThere = Count(spare) > 0;
        // Nothing was lost, because there was never any data.
        if (held == 0 && !isThere) return false;
        // A database can have two more files beside the main one. Move them together.
        foreach (var part in new[] { "", "-wal", "-shm" })
            if (new FileInfo(file + part) is { Exists: true, Length: > 0 } old) old.MoveTo(DamagedPath + part, overwrite: true);
        if (!isThere) return true;
        File.Copy(spare, file + ".new", overwrite: true);
        File.Move(file + ".new", file, overwrite: true);
        copyTime = File.GetLastWriteTime(spare);
        return true;
    }

    /// <summary>
    /// Removes the copies, because the player has chosen another file. Otherwise, the old data could come back by accident.
    /// </summary>
    /// <returns>The path where the best copy is kept, or null if there was none.</returns>
    public string? RemoveCopies()
    {
        var last = copies.MaxBy(Count)!;
        var kept = Count(last) > 0 ? FindFreePath(file + ".before") : null;
        if (kept is not null) File.Move(last, kept);
        foreach (var copy in copies) File.Delete(copy);
        return kept;
    }

    /// <summary>Makes a new copy of the file. If this fails because the disk is full, the old copies stay as they are.</summary>
    /// <param name="write">Writes a copy of the file to the given path.</param>
    public void UpdateCopies(Action<string> write)
    {
        try
        {
            var next = file + ".copy.new";
            File.Delete(next);
            write(next);
            // Ignore which of the two copies is newer, because the machine's clock may have been wrong.
            if ((File.GetLastWriteTime(copies[0]) - File.GetLastWriteTime(copies[1])).Duration() > Apart)
            {
                Replace(copies[2], copies[1]);
                Replace(copies[1], copies[0]);
            }
            Replace(copies[0], next);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // The copy is made at the next start of the program instead.
        }
    }

    /// <summary>Returns a path that isn't in use yet, so that older files are kept.</summary>
    private static string FindFreePath(string path) =>
        Enumerable.Range(2, int.MaxValue - 2).Select(number => $"{path}{number}").Prepend(path).First(free => !File.Exists(free));

    /// <summary>Replaces a copy by a newer one, unless the newer one contains less.</summary>
    private void Replace(string copy, string newer)
    {
        if (File.Exists(newer) && (Count(newer) ?? 0) >= (Count(copy) ?? 0)) File.Move(newer, copy, overwrite: true);
    }

    private int? Count(string path) => new FileInfo(path) switch
    {
        { Exists: false } => 0,
        { Length: 0 } => null,
        _ => count(path),
    };
}
