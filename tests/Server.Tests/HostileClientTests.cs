using System.Buffers.Binary;
using System.IO.Pipelines;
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

    private sealed class Line(PipeReader input, PipeWriter output) : IDuplexPipe
    {
        public PipeReader Input => input;

        public PipeWriter Output => output;
    }
}
