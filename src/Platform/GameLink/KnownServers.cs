using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Platform;

/// <summary>The certificates' fingerprints of the servers that this player has met, one "host:port fingerprint" a line.</summary>
public sealed class KnownServers(string file)
{
    private readonly Lock reading = new();

    public string File => file;

    /// <summary>Trusts a server's certificate at the first meeting, and from then on only the same one.</summary>
    public bool Trusts(string server, X509Certificate2 certificate)
    {
        var fingerprint = certificate.GetCertHashString(HashAlgorithmName.SHA256);
        lock (reading)
        {
            var lines = System.IO.File.Exists(file) ? System.IO.File.ReadAllLines(file) : [];
            if (Array.Find(lines, line => line.StartsWith(server + " ", StringComparison.OrdinalIgnoreCase)) is { } known)
                return known[(server.Length + 1)..] == fingerprint;
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
            System.IO.File.AppendAllText(file, $"{server} {fingerprint}\n");
            return true;
        }
    }
}
