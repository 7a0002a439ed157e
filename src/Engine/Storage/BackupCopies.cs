namespace Engine;

/// <summary>
/// A file that players can't do without, and its copies: the last one, one of an earlier day, and one that is some days
/// older still. Whenever the program ends, one of them is whole.
/// </summary>
/// <param name="count">How much a file holds, such as accounts; none when it is damaged.</param>
public sealed class BackupCopies(string file, Func<string, int?> count)
{
    private static readonly TimeSpan Apart = TimeSpan.FromDays(3);

    private readonly string[] copies = [file + ".copy", file + ".copy2", file + ".copy3"];

    /// <summary>Where a damaged file stays, for whoever may still get something out of it; beside those of earlier times.</summary>
    public string Damaged { get; } = FindFree(file + ".damaged");

    /// <summary>Puts the copy that holds most, and of these the newest, in the place of a file that is missing, empty or damaged.</summary>
    /// <param name="made">When the copy was made; none when there is no whole one.</param>
    /// <returns>Whether something was lost.</returns>
    public bool Restore(out DateTime? made)
    {
        made = null;
        var held = Count(file);
        if (held > 0) return false;
        var spare = copies.MaxBy(Count)!;
        var isThere = Count(spare) > 0;
        // Nothing was ever there.
        if (held == 0 && !isThere) return false;
        // With what a database keeps beside it.
        foreach (var part in new[] { "", "-wal", "-shm" })
            if (new FileInfo(file + part) is { Exists: true, Length: > 0 } old) old.MoveTo(Damaged + part, overwrite: true);
        if (!isThere) return true;
        File.Copy(spare, file + ".new", overwrite: true);
        File.Move(file + ".new", file, overwrite: true);
        made = File.GetLastWriteTime(spare);
        return true;
    }

    /// <summary>Somebody has chosen another file: what there was before it stays, but comes back by no accident.</summary>
    /// <returns>Where it lies; none when there was nothing.</returns>
    public string? StartOver()
    {
        var last = copies.MaxBy(Count)!;
        var kept = Count(last) > 0 ? FindFree(file + ".before") : null;
        if (kept is not null) File.Move(last, kept);
        foreach (var copy in copies) File.Delete(copy);
        return kept;
    }

    /// <summary>Keeps the file as it is now. Without room for it, the copies stay as they are.</summary>
    /// <param name="write">Writes a copy under the name it is given.</param>
    public void Renew(Action<string> write)
    {
        try
        {
            var next = file + ".copy.new";
            File.Delete(next);
            write(next);
            // Either may be the later one by a machine's clock that was wrong.
            if ((File.GetLastWriteTime(copies[0]) - File.GetLastWriteTime(copies[1])).Duration() > Apart)
            {
                Replace(copies[2], copies[1]);
                Replace(copies[1], copies[0]);
            }
            Replace(copies[0], next);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // The next start tries again.
        }
    }

    /// <summary>Whatever lies there from earlier times stays.</summary>
    private static string FindFree(string path) =>
        Enumerable.Range(2, int.MaxValue - 2).Select(number => $"{path}{number}").Prepend(path).First(free => !File.Exists(free));

    /// <summary>No copy gives way to one that holds less.</summary>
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
