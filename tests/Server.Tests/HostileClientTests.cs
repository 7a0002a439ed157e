using System.Buffers.Binary;
using System.IO.Pipelines;
using System.Reflection;
using CsCheck;
using DefProto;
using Google.Protobuf;

namespace Server.Tests;

public class HostileClientTests
{
    [Fact]
    public void Any_bytes_end_at_most_the_line_they_came_on()
    {
        using var test = new TestServer();
        var good = test.Connect();
        good.Enter("阿星");
        good.Join();

        string[] known = [.. test.Park.Routes, "room.nowhere", ""];
        var routes = Gen.Int[0, known.Length - 1].Select(index => known[index]);
        var framed = Gen.Select(routes, Gen.Byte.Array[0, 60], Gen.Int[0, 6], (route, body, kind) =>
            FrameCodec.ToBytes(new Frame { Kind = (Frame.Types.Kind)kind, Route = route, Id = 1, Body = ByteString.CopyFrom(body) }));
        var raw = Gen.Byte.Array[0, 200];
        var lying = Gen.Select(Gen.UInt, raw, (length, body) =>
        {
            var bytes = new byte[4 + body.Length];
            BinaryPrimitives.WriteUInt32LittleEndian(bytes, length);
            body.CopyTo(bytes, 4);
            return bytes;
        });

        Gen.OneOf(framed, raw, lying).Array[1, 20].Sample(
            packets =>
            {
                var toServer = new Pipe();
                var serving = test.Park.Serve(new Line(toServer.Reader, PipeWriter.Create(Stream.Null)));
                foreach (var packet in packets) toServer.Writer.WriteAsync(packet).AsTask().Wait();
                toServer.Writer.Complete();
                Assert.True(serving.Wait(TimeSpan.FromSeconds(10)));
            },
            threads: 1);

        Assert.NotEqual(0, good.Ask<SCPing>("gateway.connector.ping", new CSPing()).ServerCurTime);
    }

    /// <summary>Covers each new route by itself: a handler that trusts its request fails here.</summary>
    [Fact]
    public void No_request_of_a_player_makes_the_server_fail()
    {
        using var test = new TestServer();
        var good = test.Connect();
        good.Enter("阿星");
        good.Join();
        var routes = typeof(ParkServer).Assembly.GetTypes().SelectMany(type => type.GetMethods())
            .Where(method => method.IsDefined(typeof(RouteAttribute)))
            .Select(method => (method.GetCustomAttribute<RouteAttribute>()!.Path, Request: method.GetParameters()[^1].ParameterType))
            .OrderBy(route => route.Path, StringComparer.Ordinal)
            .Select(route => (route.Path, ((IMessage)Activator.CreateInstance(route.Request)!).Descriptor)).ToArray();

        Gen.Int.Sample(
            seed =>
            {
                var random = new Random(seed);
                var bad = test.Connect();
                bad.Enter("坏");
                bad.Join();
                for (var i = 0; i < 50; i++)
                {
                    var (path, request) = routes[random.Next(routes.Length)];
                    bad.Link.Request<CSPing>(path, AnyMessage.Make(request, random), null);
                }
                test.Run(0.1);
                bad.Link.Disconnect();
                Assert.Empty(test.Failures);
            },
            threads: 1);

        Assert.NotEqual(0, good.Ask<SCPing>("gateway.connector.ping", new CSPing()).ServerCurTime);
    }

    [Fact]
    public void A_flood_and_a_long_silence_end_the_connection()
    {
        using var test = new TestServer();
        var (loud, silent) = (test.Connect(), test.Connect());
        silent.Enter("静");
        loud.Enter("闹");
        for (var i = 0; i < 3000; i++) loud.Link.Notify("room.player.update", new CSPlayerUpdate());
        test.Run(1);
        Assert.Equal(Platform.NetworkState.Disconnected, loud.State);
        Assert.Equal(Platform.NetworkState.Connected, silent.State);

        test.Run(70);
        Assert.Equal(Platform.NetworkState.Disconnected, silent.State);
        Assert.Empty(test.Park.Players);
    }

    [Fact]
    public async Task A_client_that_never_reads_is_cut_off_before_it_fills_the_memory()
    {
        using var test = new TestServer();
        var narrow = new PipeOptions(null, PipeScheduler.Inline, PipeScheduler.Inline, 100, 50, useSynchronizationContext: false);
        var (toServer, toClient) = (new Pipe(narrow), new Pipe(narrow));
        var serving = test.Park.Serve(new Line(toServer.Reader, toClient.Writer));
        var reading = test.Connect();
        for (var i = 0; i < 1200; i++)
        {
            FrameCodec.Write(toServer.Writer, new Frame { Route = "gateway.connector.ping", Id = 1 });
            await toServer.Writer.FlushAsync();
            reading.Ask<SCPing>("gateway.connector.ping", new CSPing());
            test.Run(0.02);
        }
        Assert.Equal(Platform.NetworkState.Connected, reading.State);
        Assert.True(serving.IsCompletedSuccessfully);
    }

    private sealed class Line(PipeReader input, PipeWriter output) : IDuplexPipe
    {
        public PipeReader Input => input;

        public PipeWriter Output => output;
    }
}
