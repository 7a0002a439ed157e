using System.Collections.Concurrent;
using System.IO.Pipelines;
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Authentication;
using System.Security.Cryptography.X509Certificates;
using DefProto;

namespace Platform;

/// <summary>Opens network connections to game servers. Connections to other computers are always encrypted.</summary>
public sealed class TcpConnector(KnownServers servers) : IConnector
{
    /// <summary>
    /// Identifies the last server by its certificate's fingerprint, or by its port if its address belongs to this computer. A tunnel can
    /// connect such an address to another computer.
    /// </summary>
    public string ServerIdentity { get; private set; } = "";

    /// <summary>
    /// The fingerprint of the last server's certificate, or empty if the server has shown none. It stays the same when the server moves to
    /// another address.
    /// </summary>
    public string CertificateFingerprint { get; private set; } = "";

    /// <summary>
    /// Returns whether to ask local servers for their certificates too, because a tunnel can connect a local address to another computer.
    /// </summary>
    public Func<bool> ChecksLocalServers { get; init; } = () => false;

    private readonly ConcurrentDictionary<ReconnectingTransport, bool> openTransports = [];

    /// <summary>How long the network may be silent before the client tries to reconnect.</summary>
    public TimeSpan MaxSilence { get; init; } = TimeSpan.FromSeconds(6);

    public async Task<ITransport> Open(string host, int port, CancellationToken cancel)
    {
        var transport = new ReconnectingTransport(
            again => ConnectToServer(host, port, again), MaxSilence, await ConnectToServer(host, port, cancel).ConfigureAwait(false));
        openTransports[transport] = true;
        _ = transport.Ended.ContinueWith(_ => openTransports.TryRemove(transport, out bool _), TaskScheduler.Default);
        try
        {
            await Task.WhenAny(transport.FirstAnswer, transport.Ended).WaitAsync(cancel).ConfigureAwait(false);
            return transport.FirstAnswer.IsCompleted ? transport : throw new NoAnswerException($"{host}:{port}");
        }
        catch
        {
            await transport.DisposeAsync().ConfigureAwait(false);
            throw;
        }
    }

    /// <summary>Returns the fingerprint of the certificate that a server on this computer shows.</summary>
    /// <exception cref="Exception">Thrown if there is no server at the port, or if it doesn't encrypt connections.</exception>
    public static async Task<string> GetLocalFingerprint(int port, CancellationToken cancel)
    {
        var (stream, _, fingerprint) = await Connect($"{IPAddress.Loopback}", port, _ => true, checksLocalServer: true, cancel)
            .ConfigureAwait(false);
        await stream.DisposeAsync().ConfigureAwait(false);
        return fingerprint;
    }

    /// <summary>
    /// Finds out which server responds at an address, without trusting it. Returns the port of a server on this computer, as in
    /// <see cref="ServerIdentity"/>. For any other server, returns the key that <see cref="SendTestKey"/> has sent to it.
    /// </summary>
    public static async Task<string> IdentifyServer(string host, int port, CancellationToken cancel)
    {
        var (stream, identity, certificate) = await Connect(host, port, _ => true, checksLocalServer: false, cancel).ConfigureAwait(false);
        await using (stream.ConfigureAwait(false))
        {
            if (identity != certificate) return identity;
            try
            {
                return await SendTestKey(stream, cancel).ConfigureAwait(false);
            }
            catch (IOException)
            {
                throw new NoAnswerException($"{host}:{port}");
            }
        }
    }

    /// <summary>
    /// Sends a random key to a server, and returns the key. If the player's own park has received this key, it is the server at this
    /// address.
    /// </summary>
    /// <exception cref="IOException">Thrown if the server doesn't answer.</exception>
    public static async Task<string> SendTestKey(Stream stream, CancellationToken cancel)
    {
        // Pretend to continue an old connection, because the server answers this without starting a new one.
        var greeting = new Handshake(Guid.NewGuid(), Received: 1);
        await stream.WriteAsync(greeting.ToBytes(), cancel).ConfigureAwait(false);
        await Handshake.ReadAnswer(PipeReader.Create(stream), cancel).ConfigureAwait(false);
        return $"{greeting.Key}";
    }

    /// <summary>Tells all servers that the client is leaving, before the program ends.</summary>
    public void SendGoodbyeToAll() => Task.WaitAll(openTransports.Keys.Select(line => line.SendGoodbye()));

    private async Task<Stream> ConnectToServer(string host, int port, CancellationToken cancel)
    {
        var server = $"{host}:{port}";
        X509Certificate2? newCertificate = null;
        try
        {
            (var stream, ServerIdentity, CertificateFingerprint) = await Connect(host, port, Trusts, ChecksLocalServers(), cancel)
                .ConfigureAwait(false);
            return stream;
        }
        catch (AuthenticationException) when (newCertificate is not null)
        {
            throw new ServerChangedException(server, () => servers.ReplaceCertificate(server, newCertificate));
        }

        bool Trusts(X509Certificate2 shown)
        {
            if (servers.IsTrusted(server, shown)) return true;
            // Copy the certificate, because the original is deleted together with the connection.
            newCertificate = new X509Certificate2(shown);
            return false;
        }
    }

    /// <param name="trusts">Returns whether to trust the certificate of a server on another computer.</param>
    private static async Task<(Stream Stream, string Name, string Certificate)> Connect(
        string host, int port, Predicate<X509Certificate2> trusts, bool checksLocalServer, CancellationToken cancel)
    {
        var socket = await HostConnector.Connect(host, port, cancel).ConfigureAwait(false);
        var (localAddress, remoteAddress) = (((IPEndPoint)socket.LocalEndPoint!).Address, ((IPEndPoint)socket.RemoteEndPoint!).Address);
        // Check the local address, because the remote one isn't always a loopback address, even if the server is on this computer.
        var isLocal = IPAddress.IsLoopback(localAddress);
        var stream = new NetworkStream(socket, ownsSocket: true);
        if (isLocal && !checksLocalServer) return (stream, $"{IPAddress.Loopback}:{port}", "");
        try
        {
            var encrypted = isLocal
                ? await Encrypt(stream, AddressScope.LocalHostName, _ => true, cancel).ConfigureAwait(false)
                : await Encrypt(stream, host, trusts, cancel).ConfigureAwait(false);
            var certificate = KnownServers.GetFingerprint((X509Certificate2)encrypted.RemoteCertificate!);
            // Identify a park on this computer by its port, whatever address the player has used.
            return (encrypted, isLocal || localAddress.Equals(remoteAddress) ? $"{IPAddress.Loopback}:{port}" : certificate, certificate);
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }

    private static async Task<SslStream> Encrypt(Stream stream, string host, Predicate<X509Certificate2> trusts, CancellationToken cancel)
    {
        var encrypted = new SslStream(stream, leaveInnerStreamOpen: false);
        // Players' servers sign their own certificates, so the signature proves nothing. Compare the certificate with the remembered one
        // instead.
        var options = new SslClientAuthenticationOptions
        {
            TargetHost = host,
            RemoteCertificateValidationCallback = (_, certificate, _, _) => certificate is X509Certificate2 shown && trusts(shown),
        };
        await encrypted.AuthenticateAsClientAsync(options, cancel).ConfigureAwait(false);
        return encrypted;
    }
}
