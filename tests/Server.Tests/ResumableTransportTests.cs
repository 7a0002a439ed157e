/*
 * Checks that ResumableTransport delivers an unbroken stream in both directions although the
 * connection below it is replaced again and again. In-memory pipes stand for the connection, so a
 * test can cut it at any moment. Senders and checkers compute the same bytes from a seed and a
 * position, which makes a lost, repeated or misplaced byte visible. A further test limits how much
 * the server answers to a client that keeps confirming.
 */
using System.IO.Pipelines;
using DefProto;

namespace Server.Tests;

public class ResumableTransportTests
{
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public async Task Data_arrives_once_and_in_order_when_the_connection_is_cut_repeatedly(int seed)
    {
        const int length = 3_000_000;
        var random = new Random(seed);
        var (client, server) = (
            new ResumableTransport(0, repliesToConfirmations: false), new ResumableTransport(64 << 10, repliesToConfirmations: true));
        // Both directions run at once for the whole test. Each has its own seed, so data that came
        // back to its sender would not match.
        var all = Task.WhenAll(
            SendData(client, seed), SendData(server, seed + 1), CheckReceivedData(client, seed + 1), CheckReceivedData(server, seed));
        for (var round = 0; !all.IsCompleted; round++)
        {
            // Turns a transfer that makes no progress into a failure instead of an endless loop.
            Assert.True(round < 2000);
            // Pipes and greetings are new in every round, while the two transports stay. Whatever
            // is needed to resume must therefore be kept inside the transports.
            var (toServer, toClient) = (new Pipe(), new Pipe());
            var (atClient, atServer) = (new TaskCompletionSource<long>(), new TaskCompletionSource<long>());
            var carried = Task.WhenAll(
                client.ContinueOver(
                    new DuplexPipe(toClient.Reader, toServer.Writer), received => ExchangeGreetings(received, atClient, atServer)),
                server.ContinueOver(
                    new DuplexPipe(toServer.Reader, toClient.Writer), received => ExchangeGreetings(received, atServer, atClient)));
            // The first rounds last 0 to 19 milliseconds and round 400 up to 39, so cuts hit
            // different moments while later rounds leave more time for progress.
            await Task.WhenAny(all, Task.Delay(random.Next(20 + round / 20)));
            // Cut the connection, so that data in transit is lost.
            toServer.Reader.CancelPendingRead();
            _ = carried.ContinueWith(_ => { }, TaskScheduler.Default);
        }
        await all;

        // Each side publishes how much it has received and waits for the other side's number, so
        // neither continues before both have reported.
        static Task<long> ExchangeGreetings(long received, TaskCompletionSource<long> own, TaskCompletionSource<long> other)
        {
            own.TrySetResult(received);
            return other.Task;
        }

        static async Task SendData(ResumableTransport line, int seed)
        {
            // Sends pieces of 1 to 50,000 bytes, the last one cut to what is left. The position of
            // a byte in the whole stream is length - left + i.
            var random = new Random(seed);
            for (var left = length; left > 0;)
            {
                var bytes = new byte[Math.Min(left, 1 + random.Next(50_000))];
                for (var i = 0; i < bytes.Length; i++) bytes[i] = GetExpectedByte(seed, length - left + i);
                await line.Output.WriteAsync(bytes);
                left -= bytes.Length;
            }
        }

        static async Task CheckReceivedData(ResumableTransport line, int seed)
        {
            // The position grows with each byte, so one lost or repeated byte shifts the rest and
            // soon causes a mismatch.
            for (var place = 0; place < length;)
            {
                var read = await line.Input.ReadAsync();
                foreach (var part in read.Buffer)
                    foreach (var one in part.ToArray())
                        if (one != GetExpectedByte(seed, place++)) Assert.Fail($"Byte {place} is another one.");
                line.Input.AdvanceTo(read.Buffer.End);
            }
        }

        // With seed 1, places 0, 1 and 251 give 1, 32 and 193. The term place / 251 keeps the
        // pattern from simply repeating every 253 bytes, which would hide a gap of that length.
        static byte GetExpectedByte(int seed, int place) => (byte)((place * 31 + place / 251 + seed) % 253);
    }

    /// <summary>Many transfers are needed to find errors that occur only rarely.</summary>
    [Fact]
    public Task No_transfer_gets_stuck_when_many_run_at_once() => Task.WhenAll(Enumerable.Range(10, 64).Select(seed =>
        Task.Run(() => Data_arrives_once_and_in_order_when_the_connection_is_cut_repeatedly(seed))));

    [Fact]
    public async Task Client_that_confirms_all_the_time_gets_few_replies()
    {
        var (toServer, toClient) = (new Pipe(), new Pipe());
        var server = new ResumableTransport(64 << 10, repliesToConfirmations: true);
        _ = server.ContinueOver(new DuplexPipe(toServer.Reader, toClient.Writer), _ => Task.FromResult(0L));
        // Twelve bytes: a four-byte -1 followed by an eight-byte 0.
        byte[] confirmation = [.. BitConverter.GetBytes(-1), .. BitConverter.GetBytes(0L)];
        for (var i = 0; i < 100; i++)
        {
            await toServer.Writer.WriteAsync(confirmation);
            await Task.Delay(1);
        }
        // Nobody has read from this pipe before, so the replies have piled up. After 100
        // confirmations there must be between 12 and 120 bytes, the size of one to ten of them.
        Assert.InRange((await toClient.Reader.ReadAsync()).Buffer.Length, confirmation.Length, 10 * confirmation.Length);
    }

    /// <summary>
    /// Joins the reading end of one pipe to the writing end of another, so that two crossed pairs
    /// form one connection.
    /// </summary>
    private sealed class DuplexPipe(PipeReader input, PipeWriter output) : IDuplexPipe
    {
        public PipeReader Input => input;

        public PipeWriter Output => output;
    }
}
