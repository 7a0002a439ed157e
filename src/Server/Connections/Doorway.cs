using System.Buffers;
using System.Collections.Concurrent;
using System.IO.Pipelines;
using DefProto;

namespace Server;

/// <summary>
/// Where connections come in from the network. A client whose network was gone comes back over another one and goes on with
/// the same line, so that nobody in the park notices more than that they stood still.
/// </summary>
internal sealed class Doorway(ParkServer server)
{
    private const int MostAhead = 64 << 10;

    /// <summary>Who can come back is missed after a minute and a half: their machine may have slept for a minute.</summary>
    private const int MostSilentLooks = 18;
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(60);

    private readonly ConcurrentDictionary<Guid, Visit> visits = [];

    /// <summary>Serves a client for as long as this connection lasts.</summary>
    /// <param name="isOwn">It runs on the park's own machine.</param>
    public async Task Receive(IDuplexPipe connection, bool isOwn, MemoryPool<byte> memory)
    {
        Greeting? greeting;
        using var limit = new CancellationTokenSource(LongestSilence);
        try
        {
            greeting = await Greeting.Read(connection.Input, limit.Token).ConfigureAwait(false);
        }
        catch (Exception failure) when (failure is IOException or OperationCanceledException)
        {
            return;
        }
        if (greeting is not var (key, has, number))
        {
            await server.Serve(connection, isOwn).ConfigureAwait(false);
            return;
        }

        // Whoever has nothing yet begins: their first greeting may be lost, or still to come.
        var visit = visits.GetValueOrDefault(key) ?? (has <= 0 ? Begin(key, isOwn, memory) : null);
        if (visit is null)
        {
            await connection.Output.WriteAsync(Greeting.Answer(Greeting.Unknown)).ConfigureAwait(false);
            return;
        }
        try
        {
            await visit.Line.Carry(
                connection,
                async received =>
                {
                    await connection.Output.WriteAsync(Greeting.Answer(received)).ConfigureAwait(false);
                    return Math.Max(has, 0);
                },
                number).ConfigureAwait(false);
        }
        catch (Exception failure) when (failure is IOException or OperationCanceledException)
        {
            // Torn. Players come back over another one, or the park misses them after a while. Who has not logged in can begin anew.
            if (visit.Client is { Player: null }) await visit.Line.End().ConfigureAwait(false);
        }
        catch (Exception)
        {
            // Bytes that are none of a line: the end for this client alone.
            await visit.Line.End().ConfigureAwait(false);
        }
    }

    private Visit Begin(Guid key, bool isOwn, MemoryPool<byte> memory)
    {
        var visit = new Visit(memory);
        // Two greetings may arrive at once.
        if (visits.GetOrAdd(key, visit) is var known && known != visit) return known;
        var client = visit.Client = server.Take(visit.Line, isOwn);
        client.MostSilentLooks = MostSilentLooks;
        _ = Serve();
        return visit;

        async Task Serve()
        {
            await client.Serve().ConfigureAwait(false);
            visits.TryRemove(key, out _);
            await visit.Line.End().ConfigureAwait(false);
        }
    }

    private sealed class Visit(MemoryPool<byte> memory)
    {
        public LastingLine Line { get; } = new(MostAhead, answers: true, memory);

        public Connection? Client { get; set; }
    }
}
