using System.Buffers;
using System.Collections.Concurrent;
using System.IO.Pipelines;
using System.Net;
using System.Net.Sockets;
using DefProto;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.FileProviders;

namespace Server;

/// <summary>Accepts clients from the network. If a connection breaks, the client can reconnect and continue.</summary>
internal sealed class ClientGateway
{
    private const int MaxBufferedBytes = 64 << 10;

    /// <summary>Number of bytes at the start of a connection that show what it's for.</summary>
    private const int MarkSize = 4;

    /// <summary>Maximum number of unsent bytes for all clients with the same address together.</summary>
    private const long MaxBytesPerAddress = 128 << 20;

    /// <summary>Number of five-second checks after which a silent client is disconnected. This gives it 90 seconds to reconnect.</summary>
    private const int MaxSilentChecks = 18;

    /// <summary>How long the server waits for the first data from a new connection before closing it.</summary>
    private static readonly TimeSpan FirstDataTimeout = TimeSpan.FromSeconds(30);

    /// <summary>
    /// Number of bytes at the start of an IPv6 address that are the same for everything behind one connection. Some providers give their
    /// customers as much as a /48.
    /// </summary>
    private const int HouseholdBytes = 6;

    private static readonly TimeSpan MemoryCheckInterval = TimeSpan.FromSeconds(1);

    /// <summary>Maximum number of unknown keys to remember. After a server restart, every client that reconnects sends one.</summary>
    private const int MaxUnknownKeys = 1000;

    private const int MaxBrokenLogins = 100;

    /// <summary>
    /// How many more bytes a player may receive again than for the first time. Otherwise, players who reconnect all the time could fill the
    /// host's upload.
    /// </summary>
    private const long MaxResentBytes = 4 << 20;

    /// <summary>
    /// Number of bytes that a download sends at a time. The list of game content, which all visitors need, is hardly smaller.
    /// </summary>
    private const int DownloadPieceSize = 12 << 10;

    private readonly ParkServer server;
    private readonly ConcurrentDictionary<Guid, Lazy<(ResumableTransport Line, Connection Client)>> transports = [];

    /// <summary>Unknown keys that clients have recently sent to continue an old connection.</summary>
    private readonly ConcurrentQueue<string> unknownKeys = [];

    /// <summary>
    /// Limits the connections for players and downloads. The limit per address is high, because players in the same network share one.
    /// </summary>
    private readonly ConnectionSlots connections;

    /// <summary>
    /// Limits the number of clients in the park. There can be more connections, so that the server can still tell further players that the
    /// park is full.
    /// </summary>
    private readonly ConnectionSlots clients;
    private readonly EntranceQueue entranceQueue = new(maxTurns: 3, TimeSpan.FromMilliseconds(10));

    /// <summary>Limits all downloads together to about 0.4 MB per second. Otherwise, they could fill the host's upload.</summary>
    private readonly EntranceQueue downloadQueue = new(maxTurns: 1, TimeSpan.FromMilliseconds(30));

    /// <summary>
    /// Limits how many small downloads each address gets without waiting for its turn. The game needs the list of game content within seconds,
    /// even if hundreds of addresses download large files. Only used while the server's lock is held.
    /// </summary>
    private readonly RateLimit<string> quickDownloads;

    /// <summary>The latest clients whose connection broke before they had logged in. Older ones are closed, to save memory.</summary>
    private readonly ConcurrentQueue<Connection> brokenLogins = [];

    public ClientGateway(ParkServer server)
    {
        this.server = server;
        quickDownloads = new RateLimit<string>(server.Clock, TimeSpan.FromSeconds(10), atOnce: 4);
        var max = server.Options.MaxClients;
        clients = new ConnectionSlots(maxPerAddress: max / 10, maxInTotal: max);
        connections = new ConnectionSlots(maxPerAddress: max / 2, maxInTotal: max * 3 / 2);
        server.Invoke(() => server.Clock.RunEvery(MemoryCheckInterval, () => clients.DisconnectClientsOverMemoryLimit(MaxBytesPerAddress)));
    }

    /// <summary>
    /// Returns whether a client has recently sent a key that the server doesn't know. To find out whether an address leads to the player's
    /// own park, the game sends such a key there.
    /// </summary>
    public bool HasReceivedUnknownKey(string key) => unknownKeys.Contains(key);

    /// <summary>
    /// Accepts a connection if there is a free slot, and passes it on when its first data has arrived. Other connections are closed.
    /// </summary>
    public async Task AcceptConnection(ConnectionContext connection, ConnectionDelegate next)
    {
        using var slot = connections.TakeSlot(GetAddressForLimits(connection), connection.Abort);
        if (slot is null)
        {
            connection.Abort();
            return;
        }
        connection.Features.Set(slot);
        using (var limit = new CancellationTokenSource(FirstDataTimeout))
        {
            try
            {
                var first = await connection.Transport.Input.ReadAtLeastAsync(MarkSize, limit.Token).ConfigureAwait(false);
                connection.Transport.Input.AdvanceTo(first.Buffer.Start);
            }
            catch (Exception failure) when (failure is IOException or OperationCanceledException)
            {
                connection.Abort();
                return;
            }
        }
        await next(connection).ConfigureAwait(false);
    }

    /// <summary>Sets up the encryption of a connection when it's the client's turn.</summary>
    public Task SetUpEncryption(ConnectionContext connection, ConnectionDelegate next)
    {
        var slot = connection.Features.Get<ConnectionSlot>()!;
        slot.PauseLoginTime();
        return entranceQueue.Run(
            slot.Address,
            () =>
            {
                slot.ResumeLoginTime();
                return next(connection);
            },
            connection.ConnectionClosed);
    }

    /// <summary>Sends a file to a client, piece by piece. Downloads take turns.</summary>
    /// <param name="files">The files that can be downloaded.</param>
    public async Task ServeDownload(HttpContext context, IFileProvider files)
    {
        var slot = context.Features.Get<ConnectionSlot>()!;
        slot.MarkAsUsed();
        var file = files.GetFileInfo(context.Request.Path);
        if (!file.Exists || !HttpMethods.IsGet(context.Request.Method))
        {
            // Such requests mustn't wait with the downloads, because a guest could send hundreds of them. Each one needs a new connection.
            context.Response.StatusCode = StatusCodes.Status404NotFound;
            context.Response.Headers.Connection = "close";
            return;
        }
        context.Response.ContentLength = file.Length;
        long sent = 0;
        var isQuick = false;
        if (file.Length <= DownloadPieceSize) server.Invoke(() => isQuick = quickDownloads.TryUse(slot.Address));
        if (isQuick)
        {
            await SendPiece().ConfigureAwait(false);
            return;
        }
        do await downloadQueue.Run(slot.Address, SendPiece, context.RequestAborted).ConfigureAwait(false);
        while (sent < file.Length && !context.RequestAborted.IsCancellationRequested);

        async Task SendPiece()
        {
            var count = Math.Min(DownloadPieceSize, file.Length - sent);
            await context.Response.SendFileAsync(file, sent, count, context.RequestAborted).ConfigureAwait(false);
            sent += count;
        }
    }

    /// <summary>Serves a client until its network connection ends.</summary>
    /// <param name="isOpen">Whether players from other computers can enter the park.</param>
    public async Task ServeConnection(IDuplexPipe connection, ConnectionSlot slot, bool isOpen, MemoryPool<byte> memory)
    {
        Handshake? greeting;
        using var limit = new CancellationTokenSource(FirstDataTimeout);
        try
        {
            await server.Options.OwnerIdentified.WaitAsync(limit.Token).ConfigureAwait(false);
            greeting = await Handshake.Read(connection.Input, limit.Token).ConfigureAwait(false);
        }
        catch (Exception failure) when (failure is IOException or OperationCanceledException)
        {
            return;
        }
        if (greeting is not var (key, has, number))
        {
            var plain = server.AddConnection(connection);
            slot.Client = plain;
            await ServeClient(plain, slot, isOpen).ConfigureAwait(false);
            return;
        }

        // Only create a connection for a new client. A client that has already received data wants to continue its old connection.
        var known = has <= 0
            ? transports.GetOrAdd(key, _ => new(() => StartResumableClient(key, slot, isOpen, memory)))
            : transports.GetValueOrDefault(key);
        if (known is null)
        {
            unknownKeys.Enqueue($"{key}");
            if (unknownKeys.Count > MaxUnknownKeys) unknownKeys.TryDequeue(out _);
            await connection.Output.WriteAsync(Handshake.CreateAnswer(Handshake.Unknown)).ConfigureAwait(false);
            return;
        }
        var (line, client) = known.Value;
        slot.Client = client;
        client.ResentBytes += line.UnconfirmedBytes;
        if (client.ResentBytes - has > (client.Player is null ? MaxBufferedBytes : MaxResentBytes))
        {
            await line.EndAtOnce().ConfigureAwait(false);
            return;
        }
        try
        {
            await line.ContinueOver(
                connection,
                async received =>
                {
                    await connection.Output.WriteAsync(Handshake.CreateAnswer(received)).ConfigureAwait(false);
                    return Math.Max(has, 0);
                },
                number).ConfigureAwait(false);
        }
        catch (Exception failure) when (failure is IOException or OperationCanceledException)
        {
            // The network connection broke. The client may reconnect, and is disconnected for good if it stays silent.
            if (client.Player is not null) return;
            brokenLogins.Enqueue(client);
            if (brokenLogins.Count > MaxBrokenLogins && brokenLogins.TryDequeue(out var oldest) && oldest.Player is null) oldest.Close();
        }
        catch (Exception)
        {
            // The client has sent invalid data. End its connection without disturbing the others.
            await line.EndAtOnce().ConfigureAwait(false);
        }
    }

    /// <summary>
    /// Returns the address to which connection limits apply. For IPv6, this is only the part that a household's devices share.
    /// </summary>
    private static string GetAddressForLimits(ConnectionContext connection)
    {
        var address = ((IPEndPoint)connection.RemoteEndPoint!).Address;
        return address.AddressFamily == AddressFamily.InterNetworkV6 && !address.IsIPv4MappedToIPv6
            ? Convert.ToHexString(address.GetAddressBytes(), 0, HouseholdBytes)
            : address.MapToIPv4().ToString();
    }

    private (ResumableTransport Line, Connection Client) StartResumableClient(
        Guid key, ConnectionSlot slot, bool isOpen, MemoryPool<byte> memory)
    {
        var line = new ResumableTransport(MaxBufferedBytes, repliesToConfirmations: true, memory);
        var client = server.AddConnection(line);
        client.MaxSilentChecks = MaxSilentChecks;
        _ = Serve();
        return (line, client);

        async Task Serve()
        {
            await this.ServeClient(client, slot, isOpen).ConfigureAwait(false);
            transports.TryRemove(key, out _);
            await line.EndAtOnce().ConfigureAwait(false);
        }
    }

    /// <summary>Serves a client until it disconnects for good. It may reconnect in the meantime.</summary>
    /// <param name="connectionSlot">The slot of the first network connection.</param>
    private async Task ServeClient(Connection client, ConnectionSlot connectionSlot, bool isOpen)
    {
        (client.Address, client.IsClosedToGuests) = (connectionSlot.Address, !isOpen);
        ConnectionSlot? slot = null;
        client.TryTakeSlot = isReturning => (slot = TakeSlot(isReturning)) is not null;
        client.MarkSlotAsUsed = () =>
        {
            connectionSlot.MarkAsUsed();
            slot?.MarkAsUsed();
        };
        try
        {
            await client.ServeClient().ConfigureAwait(false);
        }
        finally
        {
            slot?.Dispose();
        }

        ConnectionSlot? TakeSlot(bool isReturning)
        {
            var found = clients.TakeSlot(
                client.Address ?? ConnectionSlots.OwnAddress, () =>
                    server.Invoke(() => server.Get<Sessions>().DisconnectToMakeRoom(client)), isReturning);
            found?.Client = client;
            return found;
        }
    }
}
