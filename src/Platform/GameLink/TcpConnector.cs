using System.Collections.Concurrent;
using System.IO.Pipelines;
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Authentication;
using System.Security.Cryptography.X509Certificates;
using DefProto;

namespace Platform;

/// <summary>Opens lines over TCP: encrypted to any other machine, and on this one where that tells whose server it is.</summary>
public sealed class TcpConnector(KnownServers servers) : IConnector
{
    /// <summary>A server on this machine that takes longer to encrypt a line can't do it.</summary>
    private static readonly TimeSpan LongestHandshake = TimeSpan.FromSeconds(3);

    /// <summary>What the server last reached can't pretend to be: its certificate's fingerprint, or its port on this machine.</summary>
    public string Reached { get; private set; } = "";

    /// <summary>The fingerprint of the certificate that it has shown, by which it is known wherever it runs; empty without one.</summary>
    public string Certificate { get; private set; } = "";

    /// <summary>
    /// Whether a server on this machine has to show one as well, if it can. Its address doesn't tell whose it is: a tunnel may begin there.
    /// </summary>
    public Func<bool> AsksInside { get; init; } = () => false;

    /// <summary>All lines that are open.</summary>
    private readonly ConcurrentDictionary<ReconnectingTransport, bool> open = [];

    /// <summary>How long the network may be silent before a line tries another way through.</summary>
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

    /// <summary>Finds out which server answers at an address, without trusting it.</summary>
    /// <returns>
    /// For a server on this machine, its port, as <see cref="Reached"/> has it. For any other, what <see cref="Greet"/> has sent to it.
    /// </returns>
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
    /// Greets a server with a random key, by which it can tell later that this connection has reached it. Its certificate can't
    /// show that, because all copies of a park share one.
    /// </summary>
    /// <returns>The key.</returns>
    /// <exception cref="IOException">The server doesn't answer.</exception>
    public static async Task<string> Greet(Stream stream, CancellationToken cancel)
    {
        // The server knows no line with this key, and so begins none: this greeting claims to continue one.
        var greeting = new Handshake(Guid.NewGuid(), Received: 1);
        await stream.WriteAsync(greeting.ToBytes(), cancel).ConfigureAwait(false);
        await Handshake.ReadAnswer(PipeReader.Create(stream), cancel).ConfigureAwait(false);
        return $"{greeting.Line}";
    }

    /// <summary>Says goodbye on all lines, before the program ends.</summary>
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
            // The line takes its own one along when it ends.
            stranger = new X509Certificate2(shown);
            return false;
        }
    }

    /// <param name="trusts">Judges the certificate that a server on another machine shows.</param>
    private static async Task<(Stream Stream, string Name, string Certificate)> Connect(
        string host, int port, Predicate<X509Certificate2> trusts, bool asksInside, CancellationToken cancel)
    {
        var socket = await HostConnector.Connect(host, port, cancel).ConfigureAwait(false);
        var (near, far) = (((IPEndPoint)socket.LocalEndPoint!).Address, ((IPEndPoint)socket.RemoteEndPoint!).Address);
        // Near is what the server goes by. Far may be any of this machine's inner addresses, such as that of its own name.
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
            // Under whatever address: a park on this machine is one.
            return (secured, isInside || near.Equals(far) ? $"{IPAddress.Loopback}:{port}" : certificate, certificate);
        }
        catch (Exception) when (isInside && !cancel.IsCancellationRequested)
        {
            // Earlier versions show theirs only while they are open to friends.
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
        // Nobody vouches for a player's own server: the certificate itself is what is remembered.
        var options = new SslClientAuthenticationOptions
        {
            TargetHost = host,
            RemoteCertificateValidationCallback = (_, certificate, _, _) => certificate is X509Certificate2 shown && trusts(shown),
        };
        await secured.AuthenticateAsClientAsync(options, cancel).ConfigureAwait(false);
        return secured;
    }
}
