using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Engine;

namespace Server;

/// <summary>
/// What a park is known by, wherever it runs: players remember its certificate, and their accounts open to no other. So it lies with the
/// accounts, from the first start on.
/// </summary>
internal static class ServerCertificate
{
    private const string Kind = "certificate";

    /// <exception cref="InvalidOperationException">This machine can't make one; the message is for the player.</exception>
    public static X509Certificate2 Load(ParkServer server)
    {
        var bytes = server.Accounts.Load<Kept>(AccountStore.Park, Kind)?.Bytes;
        if (Read(bytes) is { } known)
        {
            if (FindOlder(server) is { } file && !WholeFile.Read(file).AsSpan().SequenceEqual(bytes))
                SetAside(server, file, "不是这座乐园的，没有用它");
            return known;
        }
        bytes = FindOlder(server) is { } older ? WholeFile.Read(older) : Make();
        if (Read(bytes) is null)
        {
            SetAside(server, FindOlder(server)!, "读不出来了，来过的朋友会变成新来的");
            bytes = Make();
        }
        server.Invoke(() => server.Accounts.Save(AccountStore.Park, Kind, new Kept { Bytes = bytes }));
        return Read(bytes)!;
    }

    /// <summary>Earlier versions kept it in a file as well, from which they would take another one for the park.</summary>
    private static string? FindOlder(ParkServer server) =>
        server.Options.DataFolder is { } folder && Path.Combine(folder, "server.pfx") is var file && File.Exists(file) ? file : null;

    private static void SetAside(ParkServer server, string file, string why)
    {
        var aside = $"{file}.{DateTime.Now:yyyyMMddHHmmss}";
        File.Move(file, aside);
        server.Accounts.Loss = $"{server.Accounts.Loss}\n乐园文件夹里的 server.pfx {why}。\n它还留在：{aside}".TrimStart();
    }

    /// <returns>None when the bytes are damaged.</returns>
    private static X509Certificate2? Read(byte[]? bytes)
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
