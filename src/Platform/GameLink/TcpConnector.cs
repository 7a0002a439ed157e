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
    /// How long a server on this computer may take to set up encryption. If it takes longer, it doesn't support encryption.
    /// </summary>
    private static readonly TimeSpan LongestHandshake = TimeSpan.FromSeconds(3);

    /// <summary>
    /// Identifies the last server that the client connected to: by its certificate's fingerprint, or by its port on this computer. Other
    /// servers can't fake this value.
    /// </summary>
    public string Reached { get; private set; } = "";

    /// <summary>
    /// The fingerprint of the last server's certificate, or empty if the server has shown none. It stays the same when the server moves to
    /// another address.
    /// </summary>
    public string Certificate { get; private set; } = "";

    /// <summary>
    /// Returns whether servers on this computer must show a certificate too, if they have one. A local address proves nothing, because a
    /// tunnel can lead to another computer.
    /// </summary>
    public Func<bool> AsksInside { get; init; } = () => false;

    private readonly ConcurrentDictionary<ReconnectingTransport, bool> open = [];

    /// <summary>How long the network may be silent before the client tries to reconnect.</summary>
    public TimeSpan Patience { get; init; } = TimeSpan.FromSeconds(6);

    public async Task<ITransport> Open(string host, int port, CancellationToken cancel)
    {
        var line = new ReconnectingTransport(
            again => Dial(host, port, again), Patience, await Dial(host, port, cancel).ConfigureAwait(false));
        open[line] = true;
        _ = line.Over.ContinueWith(_ => open.TryRemove(line, out bool _), TaskScheduler.Default);
        try
        {
            await Task.WhenAny(line.Answered, line.Over).WaitAsync(cancel).ConfigureAwait(false);
            return line.Answered.IsCompleted ? line : throw new NoAnswerException($"{host}:{port}");
        }
        catch
        {
            await line.DisposeAsync().ConfigureAwait(false);
            throw;
        }
    }

    /// <summary>Finds out which server responds at an address, without trusting it.</summary>
    /// <returns>For a server on this computer, its port in the same form as in <see cref="Reached"/>. For any other server, the key that
    /// <see cref="Greet"/> has sent to it.</returns>
    public static async Task<string> Recognise(string host, int port, CancellationToken cancel)
    {
        var (stream, name, certificate) = await Connect(host, port, _ => true, asksInside: false, cancel).ConfigureAwait(false);
        await using (stream.ConfigureAwait(false))
        {
            if (name != certificate) return name;
            try
            {
                return await Greet(stream, cancel).ConfigureAwait(false);
            }
            catch (IOException)
            {
                throw new NoAnswerException($"{host}:{port}");
            }
        }
    }

    /// <summary>
    /// Sends a random key to a server. The server remembers the key, so that players can find out whether an address leads to their own
    /// park.
    /// </summary>
    /// <returns>The key.</returns>
    /// <exception cref="IOException">The server doesn't answer.</exception>
    public static async Task<string> Greet(Stream stream, CancellationToken cancel)
    {
        // Pretend to continue an earlier connection. The server doesn't know its key, so it answers without starting a new connection.
        var greeting = new Handshake(Guid.NewGuid(), Received: 1);
        await stream.WriteAsync(greeting.ToBytes(), cancel).ConfigureAwait(false);
        await Handshake.ReadAnswer(PipeReader.Create(stream), cancel).ConfigureAwait(false);
        return $"{greeting.Line}";
    }

    /// <summary>Tells all servers that the client is leaving, before the program ends.</summary>
    public void HangUp() => Task.WaitAll(open.Keys.Select(line => line.SayGoodbye()));

    private async Task<Stream> Dial(string host, int port, CancellationToken cancel)
    {
        var server = $"{host}:{port}";
        X509Certificate2? stranger = null;
        try
        {
            (var stream, Reached, Certificate) = await Connect(host, port, Trusts, AsksInside(), cancel).ConfigureAwait(false);
            return stream;
        }
        catch (AuthenticationException) when (stranger is not null)
        {
            throw new ServerChangedException(server, () => servers.Replace(server, stranger));
        }

        bool Trusts(X509Certificate2 shown)
        {
            if (servers.Trusts(server, shown)) return true;
            // Copy the certificate, because the original is deleted together with the connection.
            stranger = new X509Certificate2(shown);
            return false;
        }
    }

    /// <param name="trusts">Returns whether to trust the certificate of a server on another computer.</param>
    private static async Task<(Stream Stream, string Name, string Certificate)> Connect(
        string host, int port, Predicate<X509Certificate2> trusts, bool asksInside, CancellationToken cancel)
    {
        var socket = await HostConnector.Connect(host, port, cancel).ConfigureAwait(false);
        var (near, far) = (((IPEndPoint)socket.LocalEndPoint!).Address, ((IPEndPoint)socket.RemoteEndPoint!).Address);
        // Check the local address, as the server does. The remote address isn't always the loopback address, even if the server is on this
        // computer.
        var isInside = IPAddress.IsLoopback(near);
        var stream = new NetworkStream(socket, ownsSocket: true);
        if (isInside && !asksInside) return (stream, $"{IPAddress.Loopback}:{port}", "");
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(cancel);
        limit.CancelAfter(LongestHandshake);
        try
        {
            var secured = isInside
                ? await Encrypt(stream, AddressScope.Inside, _ => true, limit.Token).ConfigureAwait(false)
                : await Encrypt(stream, host, trusts, cancel).ConfigureAwait(false);
            var certificate = KnownServers.FingerprintOf((X509Certificate2)secured.RemoteCertificate!);
            // Identify a park on this computer by its port, whatever address the player has used.
            return (secured, isInside || near.Equals(far) ? $"{IPAddress.Loopback}:{port}" : certificate, certificate);
        }
        catch (Exception) when (isInside && !cancel.IsCancellationRequested)
        {
            // Earlier versions of the game have a certificate only while the park is open to friends. Connect again without encryption.
            socket.Dispose();
            return await Connect(host, port, trusts, asksInside: false, cancel).ConfigureAwait(false);
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }

    private static async Task<SslStream> Encrypt(Stream stream, string host, Predicate<X509Certificate2> trusts, CancellationToken cancel)
    {
        var secured = new SslStream(stream, leaveInnerStreamOpen: false);
        // Players' servers sign their own certificates, so the signature proves nothing. Compare the certificate with the remembered one
        // instead.
        var options = new SslClientAuthenticationOptions
        {
            TargetHost = host,
            RemoteCertificateValidationCallback = (_, certificate, _, _) => certificate is X509Certificate2 shown && trusts(shown),
        };
        await secured.AuthenticateAsClientAsync(options, cancel).ConfigureAwait(false);
        return secured;
    }
}
