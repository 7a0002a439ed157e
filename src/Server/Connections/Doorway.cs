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

    private readonly ConcurrentDictionary<Guid, LastingLine> lines = [];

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
        var line = lines.GetValueOrDefault(key) ?? (has <= 0 ? Begin(key, isOwn, memory) : null);
        if (line is null)
        {
            await connection.Output.WriteAsync(Greeting.Answer(Greeting.Unknown)).ConfigureAwait(false);
            return;
        }
        try
        {
            await line.Carry(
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
            // Torn. Its client comes back over another one, and may be there already; or the park misses them after a while.
        }
        catch (Exception)
        {
            // Bytes that are none of a line: the end for this client alone.
            await line.End().ConfigureAwait(false);
        }
    }

    private LastingLine Begin(Guid key, bool isOwn, MemoryPool<byte> memory)
    {
        var line = new LastingLine(MostAhead, answers: true, memory);
        // Two greetings may arrive at once.
        if (lines.GetOrAdd(key, line) is var known && known != line) return known;
        var client = server.Take(line, isOwn);
        client.MostSilentLooks = MostSilentLooks;
        _ = Serve();
        return line;

        async Task Serve()
        {
            await client.Serve().ConfigureAwait(false);
            lines.TryRemove(key, out _);
            await line.End().ConfigureAwait(false);
        }
    }
}
