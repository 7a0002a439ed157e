using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Engine;

namespace Server;

/// <summary>
/// The server's own certificate, made once. Players remember it, and their accounts open to no other: it stays the same for as
/// long as there are accounts, which keep it as well.
/// </summary>
internal static class ServerCertificate
{
    private const string Kind = "certificate";

    /// <exception cref="InvalidOperationException">This machine can't make one; the message is for the player.</exception>
    public static X509Certificate2 Load(ParkServer server)
    {
        if (server.Options.DataFolder is not { } folder) return Read(Make())!;
        var file = Path.Combine(folder, "server.pfx");
        var bytes = File.Exists(file) ? WholeFile.Read(file) : null;
        if (bytes is not null && Read(bytes) is null)
        {
            File.Move(file, file + ".damaged", overwrite: true);
            bytes = null;
        }
        if (bytes is null)
        {
            bytes = server.Accounts.Load<Kept>(AccountStore.Park, Kind)?.Bytes ?? Make();
            WholeFile.Write(file, bytes, isSecret: true);
        }
        server.Do(() => server.Accounts.Save(AccountStore.Park, Kind, new Kept { Bytes = bytes }));
        return Read(bytes)!;
    }

    /// <returns>None when the bytes are damaged.</returns>
    private static X509Certificate2? Read(byte[] bytes)
    {
        try
        {
            return X509CertificateLoader.LoadPkcs12(bytes, null);
        }
        catch (CryptographicException)
        {
            return null;
        }
    }

    private static byte[] Make()
    {
        try
        {
            using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
            var request = new CertificateRequest("CN=park", key, HashAlgorithmName.SHA256);
            using var made = request.CreateSelfSigned(DateTimeOffset.UnixEpoch, new DateTimeOffset(2100, 1, 1, 0, 0, 0, TimeSpan.Zero));
            return made.Export(X509ContentType.Pkcs12);
        }
        catch (CryptographicException problem)
        {
            throw new InvalidOperationException($"这台电脑不能给朋友的连接加密，所以乐园没法开放。{problem.Message}", problem);
        }
    }

    private sealed class Kept
    {
        public byte[] Bytes { get; set; } = [];
    }
}
