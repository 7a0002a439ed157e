using System.Security.Cryptography.X509Certificates;

namespace Platform;

/// <summary>The certificates' fingerprints of the servers that this player has met, one "host:port fingerprint" a line.</summary>
public sealed class KnownServers(string file)
{
    private readonly Lock reading = new();

    /// <summary>Trusts a server's certificate at the first meeting, and from then on only the same one.</summary>
    public bool Trusts(string server, X509Certificate2 certificate)
    {
        var fingerprint = Convert.ToHexString(certificate.GetCertHash(System.Security.Cryptography.HashAlgorithmName.SHA256));
        lock (reading)
        {
            if (File.Exists(file))
            {
                foreach (var line in File.ReadLines(file))
                    if (line.StartsWith(server + " ", StringComparison.OrdinalIgnoreCase)) return line[(server.Length + 1)..] == fingerprint;
            }
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
            File.AppendAllText(file, $"{server} {fingerprint}\n");
            return true;
        }
    }
}
