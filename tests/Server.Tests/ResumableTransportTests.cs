using System.IO.Pipelines;
using DefProto;

namespace Server.Tests;

public class ResumableTransportTests
{
    /// <summary>Cuts the connection again and again while both sides are sending.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public async Task All_that_is_said_arrives_once_and_in_order_however_often_the_network_is_gone(int seed)
    {
        const int length = 3_000_000;
        var random = new Random(seed);
        var (client, server) = (new ResumableTransport(0, answers: false), new ResumableTransport(64 << 10, answers: true));
        var all = Task.WhenAll(Say(client, seed), Say(server, seed + 1), Hear(client, seed + 1), Hear(server, seed));
        for (var round = 0; !all.IsCompleted; round++)
        {
            Assert.True(round < 2000);
            var (there, back) = (new Pipe(), new Pipe());
            var (atClient, atServer) = (new TaskCompletionSource<long>(), new TaskCompletionSource<long>());
            var carried = Task.WhenAll(
                client.Carry(new End(back.Reader, there.Writer), received => Greet(received, atClient, atServer)),
                server.Carry(new End(there.Reader, back.Writer), received => Greet(received, atServer, atClient)));
            await Task.WhenAny(all, Task.Delay(random.Next(20 + round / 20)));
            // Cut the connection, so that data on its way is lost.
            there.Reader.CancelPendingRead();
            _ = carried.ContinueWith(_ => { }, TaskScheduler.Default);
        }
        await all;

        static Task<long> Greet(long received, TaskCompletionSource<long> own, TaskCompletionSource<long> other)
        {
            own.TrySetResult(received);
            return other.Task;
        }

        static async Task Say(ResumableTransport line, int seed)
        {
            var random = new Random(seed);
            for (var left = length; left > 0;)
            {
                var bytes = new byte[Math.Min(left, 1 + random.Next(50_000))];
                for (var i = 0; i < bytes.Length; i++) bytes[i] = Expected(seed, length - left + i);
                await line.Output.WriteAsync(bytes);
                left -= bytes.Length;
            }
        }

        static async Task Hear(ResumableTransport line, int seed)
        {
            for (var place = 0; place < length;)
            {
                var read = await line.Input.ReadAsync();
                foreach (var part in read.Buffer)
                    foreach (var one in part.ToArray())
                        if (one != Expected(seed, place++)) Assert.Fail($"Byte {place} is another one.");
                line.Input.AdvanceTo(read.Buffer.End);
            }
        }

        static byte Expected(int seed, int place) => (byte)((place * 31 + place / 251 + seed) % 253);
    }

    /// <summary>Runs many transfers at once, because some errors occur only if the connection is cut at a rare moment.</summary>
    [Fact]
    public Task None_of_many_lines_stands_still() => Task.WhenAll(Enumerable.Range(10, 64).Select(seed =>
        Task.Run(() => All_that_is_said_arrives_once_and_in_order_however_often_the_network_is_gone(seed))));

    private sealed class End(PipeReader input, PipeWriter output) : IDuplexPipe
    {
        public PipeReader Input => input;

        public PipeWriter Output => output;
    }
}
