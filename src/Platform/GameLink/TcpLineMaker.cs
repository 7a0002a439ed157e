using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Authentication;
using System.Security.Cryptography.X509Certificates;

namespace Platform;

/// <summary>Opens lines over TCP: plain on this machine, encrypted to any other.</summary>
public sealed class TcpLineMaker(KnownServers servers) : ILineMaker
{
    /// <summary>Raised, on any thread, when a server shows another certificate than before.</summary>
    public event Action<string>? Distrusted;

    public async Task<ILine> Open(string host, int port, CancellationToken cancel)
    {
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        Stream stream = new NetworkStream(socket, ownsSocket: true);
        try
        {
            await socket.ConnectAsync(host, port, cancel).ConfigureAwait(false);
            if (!IPAddress.IsLoopback(((IPEndPoint)socket.RemoteEndPoint!).Address)) stream = await Encrypt(stream, host, port, cancel).ConfigureAwait(false);
            return new StreamLine(stream);
        }
        catch
        {
            await stream.DisposeAsync().ConfigureAwait(false);
            throw;
        }
    }

    private async Task<Stream> Encrypt(Stream stream, string host, int port, CancellationToken cancel)
    {
        var server = $"{host}:{port}";
        var secured = new SslStream(stream, leaveInnerStreamOpen: false);
        // Nobody vouches for a player's own server: the certificate itself is what is remembered.
        var options = new SslClientAuthenticationOptions
        {
            TargetHost = host,
            EnabledSslProtocols = SslProtocols.None,
            RemoteCertificateValidationCallback = (_, certificate, _, _) =>
                certificate is X509Certificate2 known && servers.Trusts(server, known),
        };
        try
        {
            await secured.AuthenticateAsClientAsync(options, cancel).ConfigureAwait(false);
        }
        catch (AuthenticationException)
        {
            Distrusted?.Invoke(server);
            throw;
        }
        return secured;
    }
}
