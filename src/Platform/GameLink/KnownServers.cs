using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Engine;

namespace Platform;

/// <summary>The certificates' fingerprints of the servers that this player has met, one "host:port fingerprint" a line.</summary>
public sealed class KnownServers(string file)
{
    private readonly Lock reading = new();

    /// <summary>What the disk had no room for: it holds until the game ends.</summary>
    private string[]? unwritten;

    public IEnumerable<string> Fingerprints => Read().Select(line => line[(line.LastIndexOf(' ') + 1)..]);

    public static string FingerprintOf(X509Certificate2 certificate) => certificate.GetCertHashString(HashAlgorithmName.SHA256);

    /// <summary>Trusts a server's certificate at the first meeting, and from then on only the same one.</summary>
    public bool Trusts(string server, X509Certificate2 certificate)
    {
        var fingerprint = FingerprintOf(certificate);
        lock (reading)
        {
            if (Array.Find(Read(), line => IsOf(server, line)) is { } known) return known[(server.Length + 1)..] == fingerprint;
            Write([.. Read(), $"{server} {fingerprint}"]);
            return true;
        }
    }

    /// <summary>Trusts a server's new certificate in place of the one that it had.</summary>
    public void Replace(string server, X509Certificate2 certificate)
    {
        lock (reading) Write([.. Read().Where(line => !IsOf(server, line)), $"{server} {FingerprintOf(certificate)}"]);
    }

    private static bool IsOf(string server, string line) => line.StartsWith(server + " ", StringComparison.OrdinalIgnoreCase);

    private string[] Read() =>
        unwritten is not null ? unwritten
            : File.Exists(file) ? WholeFile.ReadText(file)
                .Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries)
            : [];

    private void Write(string[] lines)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
            WholeFile.Write(file, string.Concat(lines.Select(line => line + "\n")));
            unwritten = null;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            unwritten = lines;
        }
    }
}
