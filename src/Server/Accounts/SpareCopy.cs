namespace Server;

/// <summary>A file that the park can't do without, and the copy of it that was made when it was last seen whole.</summary>
internal sealed class SpareCopy(string file)
{
    /// <summary>Where a damaged file stays, for whoever may still get something out of it.</summary>
    public string Damaged => file + ".damaged";

    public string Copy => file + ".copy";

    /// <summary>Puts the damaged file aside, with what a database keeps beside it, and the copy in its place.</summary>
    /// <returns>When the copy was made; none when there is no whole one.</returns>
    public DateTime? Restore(Predicate<string> isWhole)
    {
        foreach (var part in new[] { "", "-wal", "-shm" })
            if (File.Exists(file + part)) File.Move(file + part, Damaged + part, overwrite: true);
        if (!File.Exists(Copy) || !isWhole(Copy)) return null;
        File.Copy(Copy, file);
        return File.GetLastWriteTime(Copy);
    }

    /// <summary>Keeps the file as it is now. Without room for it, the last copy stays.</summary>
    /// <param name="write">Writes the copy under the name it is given.</param>
    public void Renew(Action<string> write)
    {
        try
        {
            File.Delete(Copy + ".new");
            write(Copy + ".new");
            File.Move(Copy + ".new", Copy, overwrite: true);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or Microsoft.Data.Sqlite.SqliteException)
        {
            // The next start tries again.
        }
    }
}
