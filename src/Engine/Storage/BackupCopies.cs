namespace Engine;

/// <summary>Keeps three backup copies of an important file: a recent one, and two that are a few days older.</summary>
/// <param name="count">Returns the number of entries in a file, such as accounts, or null if the file is damaged.</param>
public sealed class BackupCopies(string file, Func<string, int?> count)
{
    private static readonly TimeSpan Apart = TimeSpan.FromDays(3);

    private readonly string[] copies = [file + ".copy", file + ".copy2", file + ".copy3"];

    /// <summary>The path to which a damaged file is moved, in case some of its data can be recovered.</summary>
    public string DamagedPath { get; } = FindFreePath(file + ".damaged");

    /// <summary>
    /// Replaces a missing, empty or damaged file with the backup copy that has the most entries. Returns false if the file is intact, or if
    /// there has never been any data.
    /// </summary>
    /// <param name="copyTime">When the copy was made, or null if no copy was used.</param>
    public bool RestoreIfDamaged(out DateTime? copyTime)
    {
        copyTime = null;
        var held = Count(file);
        if (held > 0) return false;
        var spare = copies.MaxBy(Count)!;
        var isThere = Count(spare) > 0;
        // Nothing was lost, because there was never any data.
        if (held == 0 && !isThere) return false;
        // Also move the two extra files that a database can have next to its main file.
        foreach (var part in new[] { "", "-wal", "-shm" })
            if (new FileInfo(file + part) is { Exists: true, Length: > 0 } old) old.MoveTo(DamagedPath + part, overwrite: true);
        if (!isThere) return true;
        File.Copy(spare, file + ".new", overwrite: true);
        File.Move(file + ".new", file, overwrite: true);
        copyTime = File.GetLastWriteTime(spare);
        return true;
    }

    /// <summary>
    /// Removes the copies after the player has replaced the file, so that the old data can't come back by accident. Returns the path where
    /// the best copy is kept, or null if there was none.
    /// </summary>
    public string? RemoveCopies()
    {
        var last = copies.MaxBy(Count)!;
        var kept = Count(last) > 0 ? FindFreePath(file + ".before") : null;
        if (kept is not null) File.Move(last, kept);
        foreach (var copy in copies) File.Delete(copy);
        return kept;
    }

    /// <summary>Makes a new copy of the file. The old copies stay if this fails, for example because the disk is full.</summary>
    /// <param name="write">Writes a copy of the file to the given path.</param>
    public void UpdateCopies(Action<string> write)
    {
        var next = file + ".copy.new";
        try
        {
            File.Delete(next);
            try
            {
                write(next);
                // Use the absolute difference, because the machine's clock may have been wrong when a copy was made.
                if ((File.GetLastWriteTime(copies[0]) - File.GetLastWriteTime(copies[1])).Duration() > Apart)
                {
                    ReplaceCopy(copies[2], copies[1]);
                    ReplaceCopy(copies[1], copies[0]);
                }
                ReplaceCopy(copies[0], next);
            }
            finally
            {
                // An incomplete copy would use up the rest of a full disk.
                File.Delete(next);
            }
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // Ignore the error, because the program makes another copy the next time it starts.
        }
    }

    /// <summary>Returns a path that isn't in use yet, so that older files are kept.</summary>
    private static string FindFreePath(string path) =>
        Enumerable.Range(2, int.MaxValue - 2).Select(number => $"{path}{number}").Prepend(path).First(free => !File.Exists(free));

    /// <summary>Replaces a copy with a newer one, unless the newer one has fewer entries.</summary>
    private void ReplaceCopy(string copyPath, string newerPath)
    {
        if (File.Exists(newerPath) && (Count(newerPath) ?? 0) >= (Count(copyPath) ?? 0)) File.Move(newerPath, copyPath, overwrite: true);
    }

    private int? Count(string path) => new FileInfo(path) switch
    {
        { Exists: false } => 0,
        { Length: 0 } => null,
        _ => count(path),
    };
}
