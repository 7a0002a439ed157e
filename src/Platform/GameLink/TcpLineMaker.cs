using System.Collections.Concurrent;
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Authentication;
using System.Security.Cryptography.X509Certificates;

namespace Platform;

/// <summary>Opens lines over TCP: plain on this machine, encrypted to any other.</summary>
public sealed class TcpLineMaker(KnownServers servers) : ILineMaker
{
    /// <summary>What the server last reached can't pretend to be: its certificate's fingerprint, or its port on this machine.</summary>
    public string Reached { get; private set; } = "";

    /// <summary>All lines that are open.</summary>
    private readonly ConcurrentDictionary<DialledLine, bool> open = [];

    /// <summary>How long the network may be silent before a line tries another way through.</summary>
    public TimeSpan Patience { get; init; } = TimeSpan.FromSeconds(6);

    public async Task<ILine> Open(string host, int port, CancellationToken cancel)
    {
        var line = new DialledLine(again => Dial(host, port, again), Patience, await Dial(host, port, cancel).ConfigureAwait(false));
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

    /// <summary>Says goodbye on all lines, before the program ends.</summary>
    public void HangUp() => Task.WaitAll(open.Keys.Select(line => line.SayGoodbye()));

    private async Task<Stream> Dial(string host, int port, CancellationToken cancel)
    {
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            await socket.ConnectAsync(host, port, cancel).ConfigureAwait(false);
            Stream stream = new NetworkStream(socket, ownsSocket: true);
            var (near, far) = (((IPEndPoint)socket.LocalEndPoint!).Address, ((IPEndPoint)socket.RemoteEndPoint!).Address);
            // Near is what the server goes by. Far may be any of this machine's inner addresses, such as that of its own name.
            var isInside = IPAddress.IsLoopback(near);
            if (!isInside) stream = await Encrypt(stream, host, port, cancel).ConfigureAwait(false);
            // Under whatever address: a park on this machine is one.
            if (isInside || near.Equals(far)) Reached = $"{IPAddress.Loopback}:{port}";
            return stream;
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
        X509Certificate2? stranger = null;
        var secured = new SslStream(stream, leaveInnerStreamOpen: false);
        // Nobody vouches for a player's own server: the certificate itself is what is remembered.
        var options = new SslClientAuthenticationOptions
        {
            TargetHost = host,
            RemoteCertificateValidationCallback = (_, certificate, _, _) =>
            {
                if (certificate is not X509Certificate2 shown) return false;
                if (servers.Trusts(server, shown)) return true;
                // The line takes its own one along when it ends.
                stranger = new X509Certificate2(shown);
                return false;
            },
        };
        try
        {
            await secured.AuthenticateAsClientAsync(options, cancel).ConfigureAwait(false);
        }
        catch (AuthenticationException) when (stranger is not null)
        {
            throw new ServerChangedException(server, () => servers.Replace(server, stranger));
        }
        Reached = KnownServers.FingerprintOf((X509Certificate2)secured.RemoteCertificate!);
        return secured;
    }
}
