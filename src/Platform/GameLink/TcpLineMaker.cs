using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Authentication;
using System.Security.Cryptography.X509Certificates;

namespace Platform;

/// <summary>Opens lines over TCP: plain on this machine, encrypted to any other.</summary>
public sealed class TcpLineMaker(KnownServers servers) : ILineMaker
{
    public async Task<ILine> Open(string host, int port, CancellationToken cancel)
    {
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            await socket.ConnectAsync(host, port, cancel).ConfigureAwait(false);
            Stream stream = new NetworkStream(socket, ownsSocket: true);
            var isHere = IPAddress.IsLoopback(((IPEndPoint)socket.RemoteEndPoint!).Address);
            return new StreamLine(isHere ? stream : await Encrypt(stream, host, port, cancel).ConfigureAwait(false));
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }

    private async Task<Stream> Encrypt(Stream stream, string host, int port, CancellationToken cancel)
    {
        var server = $"{host}:{port}";
        var isKnown = true;
        var secured = new SslStream(stream, leaveInnerStreamOpen: false);
        // Nobody vouches for a player's own server: the certificate itself is what is remembered.
        var options = new SslClientAuthenticationOptions
        {
            TargetHost = host,
            RemoteCertificateValidationCallback = (_, certificate, _, _) =>
                isKnown = certificate is X509Certificate2 shown && servers.Trusts(server, shown),
        };
        try
        {
            await secured.AuthenticateAsClientAsync(options, cancel).ConfigureAwait(false);
        }
        catch (AuthenticationException) when (!isKnown)
        {
            throw new ServerChangedException(server, servers.File);
        }
        return secured;
    }
}
