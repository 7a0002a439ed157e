using System.Collections.Concurrent;

namespace Client;

/// <summary>Calculates and remembers the MD5 hashes of files. Any thread may use it.</summary>
public sealed class FileHashes
{
    private readonly ConcurrentDictionary<string, (DateTime Written, long Length, string Hash)> known = [];

    public string GetHash(FileInfo file)
    {
        if (known.TryGetValue(file.FullName, out var found) && (found.Written, found.Length) == (file.LastWriteTimeUtc, file.Length))
            return found.Hash;
        var hash = Util.FileMD5(file.FullName);
        known[file.FullName] = (file.LastWriteTimeUtc, file.Length, hash);
        return hash;
    }

    /// <summary>Calculates the hashes of all files in a folder in the background, because this takes longer than a frame.</summary>
    public Task HashFolderInBackground(string folder) => !Directory.Exists(folder) ? Task.CompletedTask : Task.Run(() =>
    {
        foreach (var file in new DirectoryInfo(folder).GetFiles("*", new EnumerationOptions { RecurseSubdirectories = true }))
        {
            try
            {
                GetHash(file);
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                // Ignore the error for now. It occurs again when the file's hash is needed.
            }
        }
    });
}
