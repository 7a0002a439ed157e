using System.Net;
using System.Net.Sockets;

namespace Platform;

/// <summary>Opens network connections to parks and websites.</summary>
public static class HostConnector
{
    /// <summary>How long to wait for an address to respond before also trying the host's next address.</summary>
    private static readonly TimeSpan NextAddressDelay = TimeSpan.FromSeconds(0.3);

    /// <summary>
    /// Sends web requests to parks directly. The system's proxy is only meant for websites, and can't reach a friend's park.
    /// </summary>
    public static HttpClient ParkHttpClient { get; } = new(new SocketsHttpHandler
    {
        UseProxy = false,
        AllowAutoRedirect = false,
        ConnectCallback = static async (context, cancel) => new NetworkStream(
            await Connect(context.DnsEndPoint.Host, context.DnsEndPoint.Port, cancel).ConfigureAwait(false), ownsSocket: true),
    })
    {
        Timeout = Timeout.InfiniteTimeSpan,
    };

    public static HttpClient WebHttpClient { get; } = new() { Timeout = Timeout.InfiniteTimeSpan };

    /// <summary>Connects to a host, at the first of its addresses that responds.</summary>
    /// <exception cref="SocketException">Thrown if none of the addresses responds.</exception>
    public static async Task<Socket> Connect(string host, int port, CancellationToken cancel)
    {
        var addresses = await Dns.GetHostAddressesAsync(host, cancel).ConfigureAwait(false);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancel);
        var attempts = new List<Task<Socket>>();
        foreach (var address in addresses) attempts.Add(TryAddress(address, attempts.LastOrDefault(), NextAddressDelay * attempts.Count));
        while (true)
        {
            var first = await Task.WhenAny(attempts).ConfigureAwait(false);
            attempts.Remove(first);
            if (!first.IsCompletedSuccessfully && attempts.Count > 0) continue;
            await end.CancelAsync().ConfigureAwait(false);
            foreach (var late in attempts)
                _ = late.ContinueWith(static task => task.Result.Dispose(), TaskContinuationOptions.OnlyOnRanToCompletion);
            return await first.ConfigureAwait(false);
        }

        async Task<Socket> TryAddress(IPAddress address, Task? before, TimeSpan wait)
        {
            if (before is not null) await Task.WhenAny(before, Task.Delay(wait, end.Token)).ConfigureAwait(false);
            var socket = new Socket(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp);
            try
            {
                socket.NoDelay = true;
                await socket.ConnectAsync(address, port, end.Token).ConfigureAwait(false);
                return socket;
            }
            catch
            {
                socket.Dispose();
                throw;
            }
        }
    }
}
