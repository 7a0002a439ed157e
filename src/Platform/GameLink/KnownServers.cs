using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Engine;

namespace Platform;

/// <summary>
/// Remembers the certificates of the servers that the player has connected to, except those at loopback addresses. Each line of the file
/// has the form "host:port fingerprint".
/// </summary>
public sealed class KnownServers(string file)
{
    private readonly Lock reading = new();

    /// <summary>The list of certificates while it can't be saved, for example because the disk is full.</summary>
    private string[]? unwritten;

    public IEnumerable<string> Fingerprints => ReadEntries().Select(line => line[(line.LastIndexOf(' ') + 1)..]);

    public static string GetFingerprint(X509Certificate2 certificate) => certificate.GetCertHashString(HashAlgorithmName.SHA256);

    /// <summary>
    /// Returns whether a server's certificate can be trusted. A server's first certificate is always trusted, and remembered for the next
    /// time.
    /// </summary>
    public bool IsTrusted(string server, X509Certificate2 certificate)
    {
        var fingerprint = GetFingerprint(certificate);
        lock (reading)
        {
            if (Array.Find(ReadEntries(), line => IsEntryFor(server, line)) is { } known)
                return known[(server.Length + 1)..] == fingerprint;
            SaveEntries([.. ReadEntries(), $"{server} {fingerprint}"]);
            return true;
        }
    }

    /// <summary>Trusts a server's new certificate instead of the previous one.</summary>
    public void ReplaceCertificate(string server, X509Certificate2 certificate)
    {
        lock (reading) SaveEntries([.. ReadEntries().Where(line => !IsEntryFor(server, line)), $"{server} {GetFingerprint(certificate)}"]);
    }

    private static bool IsEntryFor(string server, string line) => line.StartsWith(server + " ", StringComparison.OrdinalIgnoreCase);

    private string[] ReadEntries() =>
        unwritten is not null ? unwritten
            : File.Exists(file) ? AtomicFile.ReadText(file)
                .Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries)
            : [];

    private void SaveEntries(string[] entries)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
            AtomicFile.Write(file, string.Concat(entries.Select(line => line + "\n")));
            unwritten = null;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            unwritten = entries;
        }
    }
}
