namespace Platform;

/// <summary>
/// Thrown if a server's certificate isn't the one that was remembered for it. The server may have been reinstalled, or a different server
/// may have taken its address.
/// </summary>
/// <param name="trust">Trusts the new certificate from now on.</param>
public sealed class ServerChangedException(string server, Action trust)
    : IOException($"{server} is not the server it was: its certificate has changed.")
{
    /// <summary>Trusts the server's new certificate, so that the next attempt to connect succeeds.</summary>
    public void TrustNewCertificate() => trust();
}
