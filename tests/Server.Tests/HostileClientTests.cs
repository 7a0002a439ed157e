using System.Buffers.Binary;
using System.IO.Pipelines;
using System.Reflection;
using CsCheck;
using DefProto;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Tables;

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

    /// <summary>All routes are included automatically, so a new handler fails here if it doesn't check its request.</summary>
    [Fact]
    public void No_request_of_a_player_makes_the_server_fail()
    {
        using var test = new TestServer();
        var good = test.Connect();
        good.Enter("阿星");
        good.Join();
        var routes = Routes();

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
                    bad.Link.Request<CSPing>(path, RandomMessage.Make(request, random), null);
                }
                test.Run(1);
                bad.Link.Disconnect();
                Assert.Empty(test.Failures);
                Assert.NotEqual(0, good.Ask<SCPing>("gateway.connector.ping", new CSPing()).ServerCurTime);
            },
            threads: 1);
    }

    public static TheoryData<long> Games => [.. TestServer.LoadTables().Get<TableSubGame>()!.Rows.Select(row => row.GameID)];

    /// <summary>Sends random requests in each mini-game, both before and after all players have arrived.</summary>
    [Theory, MemberData(nameof(Games))]
    public void No_request_within_a_game_makes_the_server_fail(long game)
    {
        using var test = new TestServer();
        var routes = Routes()
            .Where(route => !route.Path.StartsWith("login.", StringComparison.Ordinal) && route.Path != "gateway.connector.login")
            .ToArray();
        Gen.Int.Sample(
            seed =>
            {
                var random = new Random(seed);
                TestPlayer[] players = [test.Connect(), test.Connect()];
                var lobbies = players.Select(player => player.Hear<SCHouseGameUpdate>("house.game.update")).ToArray();
                foreach (var (index, player) in players.Index())
                {
                    player.Enter($"坏{index}");
                    player.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = game });
                    player.Link.Request<SCHouseGameReady>("house.game.ready", new CSHouseGameReady(), null);
                }
                test.Run(5);
                foreach (var player in players) player.Link.Request<SCHouseGameStart>("house.game.start", new CSHouseGameStart(), null);
                test.Run(random.Next(2) * 6 + 0.1);
                foreach (var (index, player) in players.Index())
                {
                    var lobby = lobbies[index][^1].GameData;
                    player.Link.Request<SCRoomSceneJoin>(
                        "game.scene.join", new CSRoomSceneJoin { SceneType = lobby.SceneType, SceneUid = lobby.SceneUid }, null);
                    for (var i = 0; i < 150; i++)
                    {
                        var (path, request) = routes[random.Next(routes.Length)];
                        player.Link.Request<CSPing>(path, RandomMessage.Make(request, random), null);
                        if (i % 50 == 0) test.Run(random.NextDouble() * 3);
                    }
                }
                foreach (var player in players) player.Link.Disconnect();
                test.Run(2);
                Assert.Empty(test.Failures);
            },
            threads: 1,
            iter: 5);
    }

    [Fact]
    public void Who_asks_for_more_than_their_share_waits_and_the_others_do_not()
    {
        using var test = new TestServer();
        var (greedy, modest) = (test.Connect(), test.Connect());
        var answered = 0;
        var large = new CSLogin { Account = new string('x', 200_000) };
        for (var i = 0; i < 100; i++) greedy.Link.Request<SCPing>("room.nowhere", large, null, (_, _) => answered++);
        test.Run(0.1);
        Assert.InRange(answered, 1, 50);
        modest.Ask<SCPing>("gateway.connector.ping", new CSPing());
        test.Run(10);
        Assert.Equal(100, answered);
    }

    [Fact]
    public void What_no_message_knows_reaches_nobody()
    {
        using var test = new TestServer();
        var (bad, good) = (test.Connect(), test.Connect());
        foreach (var player in new[] { bad, good })
        {
            player.Enter(player == bad ? "坏" : "阿星");
            player.Join();
        }
        test.Run(0.2);
        var frames = good.Hear<SCSceneUpdate>("room.scene.update");
        var pose = new PlayerTransform { Position = new Vector3 { X = 3 } };
        var bytes = new MemoryStream();
        using (var output = new CodedOutputStream(bytes))
        {
            output.WriteTag(99, WireFormat.WireType.LengthDelimited);
            output.WriteBytes(ByteString.CopyFrom(new byte[9000]));
        }
        pose.MergeFrom(bytes.ToArray());
        bad.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = pose });
        test.Run(0.2);
        Assert.Equal(3, frames[^1].Frame.Players[0].Transform.Position.X);
        Assert.True(frames[^1].CalculateSize() < 1000);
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

        test.Run(95);
        Assert.Equal(Platform.NetworkState.Disconnected, silent.State);
        Assert.Empty(test.Park.Players);
    }

    /// <summary>A client that drags something reports its position in every frame.</summary>
    [Fact]
    public void All_that_was_said_in_half_a_minute_without_a_network_may_come_at_once()
    {
        using var test = new TestServer();
        var player = test.Connect();
        player.Enter("阿星");
        for (var i = 0; i < 30 * 60; i++) player.Link.Notify("room.player.update", new CSPlayerUpdate());
        test.Run(1);
        Assert.Equal(Platform.NetworkState.Connected, player.State);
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

    internal static (string Path, MessageDescriptor Request)[] Routes() => [.. typeof(ParkServer).Assembly.GetTypes()
        .SelectMany(type => type.GetMethods())
        .Where(method => method.IsDefined(typeof(RouteAttribute)))
        .Select(method => (method.GetCustomAttribute<RouteAttribute>()!.Path, Request: method.GetParameters()[^1].ParameterType))
        .OrderBy(route => route.Path, StringComparer.Ordinal)
        .Select(route => (route.Path, ((IMessage)Activator.CreateInstance(route.Request)!).Descriptor))];

    private sealed class Line(PipeReader input, PipeWriter output) : IDuplexPipe
    {
        public PipeReader Input => input;

        public PipeWriter Output => output;
    }
}
