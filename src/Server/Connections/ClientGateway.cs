using System.Buffers;
using System.Collections.Concurrent;
using System.IO.Pipelines;
using System.Net;
using System.Net.Sockets;
using DefProto;
using Microsoft.AspNetCore.Connections;

namespace Server;

/// <summary>
/// Where connections come in from the network. A client whose network was gone comes back over another one and goes on with
/// the same line, so that nobody in the park notices more than that they stood still.
/// </summary>
internal sealed class ClientGateway
{
    private const int MostAhead = 64 << 10;

    /// <summary>For all clients from one address. When a tunnel stands still, a whole party has not read what came for a while.</summary>
    private const long MostBytes = 128 << 20;

    /// <summary>Who can come back is missed after a minute and a half: their machine may have slept for a minute.</summary>
    private const int MostSilentLooks = 18;

    /// <summary>Whoever connects says something at once, even if the network loses it a few times.</summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(30);

    /// <summary>So much of a new address is the same in all of a household.</summary>
    private const int HouseholdBytes = 8;

    private static readonly TimeSpan WeighTime = TimeSpan.FromSeconds(1);

    /// <summary>After a restart, all guests ask for their old lines at once.</summary>
    private const int MostUnknown = 1000;

    private readonly ParkServer server;
    private readonly ConcurrentDictionary<Guid, Lazy<(ResumableTransport Line, Connection Client)>> lines = [];

    /// <summary>The keys of the latest greetings that asked for a line which doesn't exist.</summary>
    private readonly ConcurrentQueue<string> unknown = [];

    /// <summary>
    /// To both ports. Friends of one household, or all who come through the same tunnel, have one address, and each may download
    /// twenty files at once. Each download opens a file as well, and some systems allow a program no more than 4096.
    /// </summary>
    private readonly ConnectionSlots connections = new(mostFromOne: 500, mostInAll: 1500);

    /// <summary>Fewer than connections, so that these have room for whoever comes.</summary>
    private readonly ConnectionSlots clients = new(mostFromOne: 100, mostInAll: 1000);

    public ClientGateway(ParkServer server)
    {
        this.server = server;
        server.Invoke(() => server.Clock.Every(WeighTime, () => clients.Weigh(MostBytes)));
    }

    /// <summary>Returns whether this server has recently received a greeting that asked for an unknown line.</summary>
    /// <param name="key">The line's key.</param>
    public bool HasReceived(string key) => unknown.Contains(key);

    /// <summary>Finds a slot for a connection to an open park.</summary>
    public async Task Admit(ConnectionContext connection, ConnectionDelegate next)
    {
        using var slot = connections.Take(AddressOf(connection), connection.Abort);
        if (slot is null)
        {
            connection.Abort();
            return;
        }
        connection.Features.Set(slot);
        await Hear(connection, next).ConfigureAwait(false);
    }

    /// <summary>Lets a connection go on as soon as it says something.</summary>
    public static async Task Hear(ConnectionContext connection, ConnectionDelegate next)
    {
        using (var limit = new CancellationTokenSource(LongestSilence))
        {
            try
            {
                var first = await connection.Transport.Input.ReadAsync(limit.Token).ConfigureAwait(false);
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

    /// <summary>Serves a client for as long as this connection lasts.</summary>
    /// <param name="isOwn">It runs on the park's own machine.</param>
    /// <param name="slot">What the connection takes; nothing in a park that is closed to guests.</param>
    public async Task Receive(IDuplexPipe connection, bool isOwn, ConnectionSlot? slot, MemoryPool<byte> memory)
    {
        Handshake? greeting;
        using var limit = new CancellationTokenSource(LongestSilence);
        try
        {
            greeting = await Handshake.Read(connection.Input, limit.Token).ConfigureAwait(false);
        }
        catch (Exception failure) when (failure is IOException or OperationCanceledException)
        {
            return;
        }
        if (greeting is not var (key, has, number))
        {
            var plain = server.Take(connection, isOwn);
            slot?.Client = plain;
            await Serve(plain, slot).ConfigureAwait(false);
            return;
        }

        // Whoever has nothing yet begins: their first greeting may be lost, or still to come. Two may arrive at once.
        var known = has <= 0
            ? lines.GetOrAdd(key, _ => new(() => Begin(key, isOwn, slot, memory)))
            : lines.GetValueOrDefault(key);
        if (known is null)
        {
            unknown.Enqueue($"{key}");
            if (unknown.Count > MostUnknown) unknown.TryDequeue(out _);
            await connection.Output.WriteAsync(Handshake.Answer(Handshake.Unknown)).ConfigureAwait(false);
            return;
        }
        var (line, client) = known.Value;
        slot?.Client = client;
        try
        {
            await line.Carry(
                connection,
                async received =>
                {
                    await connection.Output.WriteAsync(Handshake.Answer(received)).ConfigureAwait(false);
                    return Math.Max(has, 0);
                },
                number).ConfigureAwait(false);
        }
        catch (Exception failure) when (failure is IOException or OperationCanceledException)
        {
            // Torn. Its client comes back over another one, and may be there already; or the park misses them after a while.
        }
        catch (Exception)
        {
            // Bytes that are none of a line: the end for this client alone.
            await line.End().ConfigureAwait(false);
        }
    }

    /// <summary>A household has one address of the old kind, and very many of the new one.</summary>
    private static string AddressOf(ConnectionContext connection)
    {
        var address = ((IPEndPoint)connection.RemoteEndPoint!).Address;
        return address.AddressFamily == AddressFamily.InterNetworkV6 && !address.IsIPv4MappedToIPv6
            ? Convert.ToHexString(address.GetAddressBytes(), 0, HouseholdBytes)
            : address.MapToIPv4().ToString();
    }

    private (ResumableTransport Line, Connection Client) Begin(Guid key, bool isOwn, ConnectionSlot? slot, MemoryPool<byte> memory)
    {
        var line = new ResumableTransport(MostAhead, answers: true, memory);
        var client = server.Take(line, isOwn);
        client.MostSilentLooks = MostSilentLooks;
        _ = Serve();
        return (line, client);

        async Task Serve()
        {
            await this.Serve(client, slot).ConfigureAwait(false);
            lines.TryRemove(key, out _);
            await line.End().ConfigureAwait(false);
        }
    }

    /// <summary>Serves a client until its line ends, for which it has a slot of its own in an open park.</summary>
    /// <param name="connection">What the connection takes by which it came.</param>
    private async Task Serve(Connection client, ConnectionSlot? connection)
    {
        if (connection is null)
        {
            await client.Serve().ConfigureAwait(false);
            return;
        }
        client.Address = client.IsOwn ? null : connection.Address;
        var slot = Take(isKnown: false);
        if (slot is null) client.FindRoom = () => (slot = Take(isKnown: true)) is not null;
        try
        {
            await client.Serve().ConfigureAwait(false);
        }
        finally
        {
            slot?.Dispose();
        }

        ConnectionSlot? Take(bool isKnown)
        {
            var found = clients.Take(
                client.Address ?? ConnectionSlots.Own, () => server.Invoke(() => server.Get<Sessions>().MakeRoom(client)), isKnown);
            found?.Client = client;
            return found;
        }
    }
}
