using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Server;

/// <summary>The server's own certificate, made once. Players remember it, so it must stay the same.</summary>
internal static class ServerCertificate
{
    public static X509Certificate2 Load(string? folder)
    {
        if (folder is null) return Make();
        var file = Path.Combine(folder, "server.pfx");
        var spare = new SpareCopy(file);
        if (File.Exists(file) && (Read(file) is not null || spare.Restore(copy => Read(copy) is not null) is not null))
        {
            if (!File.Exists(spare.Copy)) spare.Renew(copy => File.Copy(file, copy));
            return Read(file)!;
        }
        var made = Make();
        Directory.CreateDirectory(folder);
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows()) options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        // Written aside first: half a file would keep the park closed to others for good.
        var aside = file + ".new";
        using (var stream = new FileStream(aside, options)) stream.Write(made.Export(X509ContentType.Pkcs12));
        File.Move(aside, file);
        return made;
    }

    /// <returns>None when the file is damaged.</returns>
    private static X509Certificate2? Read(string file)
    {
        try
        {
            return X509CertificateLoader.LoadPkcs12FromFile(file, null);
        }
        catch (CryptographicException)
        {
            return null;
        }
    }

    private static X509Certificate2 Make()
    {
        using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        var request = new CertificateRequest("CN=park", key, HashAlgorithmName.SHA256);
        using var made = request.CreateSelfSigned(DateTimeOffset.UnixEpoch, new DateTimeOffset(2100, 1, 1, 0, 0, 0, TimeSpan.Zero));
        return X509CertificateLoader.LoadPkcs12(made.Export(X509ContentType.Pkcs12), null);
    }
}
