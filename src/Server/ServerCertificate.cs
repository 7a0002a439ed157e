using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Engine;

namespace Server;

/// <summary>
/// Loads the certificate by which clients recognise a park. It must stay the same, because clients derive their passwords from it.
/// </summary>
internal static class ServerCertificate
{
    private const string SaveKind = "certificate";

    /// <summary>Returns the park's certificate, and creates it if there is none yet.</summary>
    /// <exception cref="InvalidOperationException">Thrown if this computer can't read or create the certificate. The message can be shown
    /// to the player.</exception>
    public static X509Certificate2 LoadOrCreate(ParkServer server)
    {
        var bytes = server.Accounts.Load<SavedCertificate>(AccountStore.ParkUid, SaveKind)?.Bytes;
        if (bytes is not null)
        {
            // Never replace the saved certificate, because the reason may be temporary, and guests would lose their accounts.
            if (ReadCertificate(bytes) is not { } known)
                throw new InvalidOperationException("这台电脑这次没能读出乐园的证书，所以乐园没法开放。\n乐园里的东西都没丢，请重启电脑再试。");
            if (FindOldCertificateFile(server) is { } file && !AtomicFile.Read(file).AsSpan().SequenceEqual(bytes))
                RenameAndReportFile(server, file, "不是这座乐园的，没有用它");
            return known;
        }
        bytes = FindOldCertificateFile(server) is { } older ? AtomicFile.Read(older) : CreateCertificate();
        if (ReadCertificate(bytes) is null)
        {
            RenameAndReportFile(server, FindOldCertificateFile(server)!, "读不出来了，来过的朋友会变成新来的");
            bytes = CreateCertificate();
        }
        server.Invoke(() => server.Accounts.Save(AccountStore.ParkUid, SaveKind, new SavedCertificate { Bytes = bytes }));
        return ReadCertificate(bytes)!;
    }

    /// <summary>Returns the certificate file from an earlier version of the game, or null if there is none.</summary>
    private static string? FindOldCertificateFile(ParkServer server) =>
        server.Options.DataFolder is { } folder && Path.Combine(folder, "server.pfx") is var file && File.Exists(file) ? file : null;

    private static void RenameAndReportFile(ParkServer server, string file, string reason)
    {
        var newName = $"{file}.{DateTime.Now:yyyyMMddHHmmss}";
        File.Move(file, newName);
        server.Accounts.StorageReport = $"{server.Accounts.StorageReport}\n乐园文件夹里的 server.pfx {reason}。\n它还留在：{newName}".TrimStart();
    }

    /// <summary>Returns the certificate, or null if the data is missing or damaged.</summary>
    private static X509Certificate2? ReadCertificate(byte[]? bytes)
    {
        try
        {
            return bytes is null ? null : X509CertificateLoader.LoadPkcs12(bytes, null);
        }
        catch (CryptographicException)
        {
            return null;
        }
    }

    private static byte[] CreateCertificate()
    {
        try
        {
            using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
            var request = new CertificateRequest("CN=park", key, HashAlgorithmName.SHA256);
            using var certificate = request.CreateSelfSigned(
                DateTimeOffset.UnixEpoch, new DateTimeOffset(2100, 1, 1, 0, 0, 0, TimeSpan.Zero));
            return certificate.Export(X509ContentType.Pkcs12);
        }
        catch (CryptographicException problem)
        {
            throw new InvalidOperationException($"这台电脑不能给朋友的连接加密，所以乐园没法开放。{problem.Message}", problem);
        }
    }

    private sealed class SavedCertificate
    {
        public byte[] Bytes { get; set; } = [];
    }
}
