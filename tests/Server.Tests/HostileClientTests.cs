/*
 * Sends a park server floods, random bytes, random but well-formed requests and oversized
 * messages, and checks that other players are still served. Most tests start a TestServer, connect
 * players to it, misuse one connection, and let the game's time pass with test.Run before looking
 * at the results. Two tests bypass the normal client and hand a DuplexPipe to Park.Serve, because
 * they need control over the raw bytes or over when the output is read. The tests with random
 * requests take their routes from FindAllRoutes, and judge the server by test.Failures.
 */
using System.Buffers.Binary;
using System.IO.Pipelines;
using System.Reflection;
using CsCheck;
using DefProto;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Tables;
using Operation = DefProto.ChessboardState.Types.Operation;

namespace Server.Tests;

public class HostileClientTests
{
    [Fact]
    public void Strangers_from_one_address_can_flood_the_chat_only_while_nobody_else_writes()
    {
        // Ten strangers each write once a second for 20 seconds. Alone they get all 10 * 20 = 200
        // messages through; once the friend has written, only 20 to 80 of the same 200 may be
        // accepted.
        using var test = new TestServer();
        var friend = test.Connect();
        friend.LogIn("阿星");
        friend.JoinScene();
        var crowd = Enumerable.Range(0, 10).Select(i => test.Connect(isOwn: false, address: "school")).ToList();
        foreach (var (i, player) in crowd.Index())
        {
            player.LogIn($"客{i}");
            player.JoinScene();
        }
        Assert.Equal(200, CountMessages());
        friend.SendRequest<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "一起去坐摩天轮吧" });
        Assert.InRange(CountMessages(), 20, 80);

        // Counts the messages that the server accepts, which are those with an empty error. The
        // server runs for one second after each round, so the rate is one message per second and
        // player.
        int CountMessages()
        {
            var count = 0;
            for (var second = 0; second < 20; second++)
            {
                count += crowd.Count(
                    player => player.GetRequestError<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "买金币找我" }) == "");
                test.Run(1);
            }
            return count;
        }
    }

    [Fact]
    public void Invalid_data_never_closes_other_connections()
    {
        using var test = new TestServer();
        var good = test.Connect();
        good.LogIn("阿星");
        good.JoinScene();

        // An unknown route and an empty one are mixed with the real ones, so that the route lookup
        // is tested as well as the handlers.
        string[] known = [.. test.Park.Routes, "room.nowhere", ""];
        var routes = Gen.Int[0, known.Length - 1].Select(index => known[index]);
        var framed = Gen.Select(routes, Gen.Byte.Array[0, 60], Gen.Int[0, 6], (route, body, kind) =>
            FrameCodec.ToBytes(new Frame { Kind = (Frame.Types.Kind)kind, Route = route, Id = 1, Body = ByteString.CopyFrom(body) }));
        var raw = Gen.Byte.Array[0, 200];
        // The first four bytes hold a random length that has nothing to do with the body. A packet
        // may announce a million bytes, for example, and contain ten.
        var lying = Gen.Select(Gen.UInt, raw, (length, body) =>
        {
            var bytes = new byte[4 + body.Length];
            BinaryPrimitives.WriteUInt32LittleEndian(bytes, length);
            body.CopyTo(bytes, 4);
            return bytes;
        });

        // Each sample sends 1 to 20 packets through one new connection, so that a packet also
        // meets whatever the previous ones left behind. The samples share the server, which is why
        // they run on a single thread.
        Gen.OneOf(framed, raw, lying).Array[1, 20].Sample(
            packets =>
            {
                var toServer = new Pipe();
                // Replies go to Stream.Null, so the server never has to wait for somebody to read
                // them.
                var serving = test.Park.Serve(new DuplexPipe(toServer.Reader, PipeWriter.Create(Stream.Null)));
                foreach (var packet in packets) toServer.Writer.WriteAsync(packet).AsTask().Wait();
                // Ending the input lets Serve finish even if it is still waiting for the rest of a
                // packet. The wait below fails if Serve hangs, and throws if it ended with an
                // exception.
                toServer.Writer.Complete();
                Assert.True(serving.Wait(TimeSpan.FromSeconds(10)));
            },
            threads: 1);

        // The connection that was opened before the samples must still get an answer after them.
        Assert.NotEqual(0, good.SendRequest<SCPing>("gateway.connector.ping", new CSPing()).ServerCurTime);
    }

    /// <summary>Requests that are added to the game later are tested automatically.</summary>
    [Fact]
    public void Random_request_never_causes_a_server_error()
    {
        // The server and the good player are shared by the samples, while each sample connects its
        // own bad player. Damage done by one sample can therefore also show up in a later one.
        using var test = new TestServer();
        var good = test.Connect();
        good.LogIn("阿星");
        good.JoinScene();
        var routes = FindAllRoutes();

        Gen.Int.Sample(
            seed =>
            {
                // The seed decides both the routes and the contents of the messages, so a failing
                // seed reported by CsCheck repeats the same requests.
                var random = new Random(seed);
                var bad = test.Connect();
                bad.LogIn("坏");
                bad.JoinScene();
                for (var i = 0; i < 50; i++)
                {
                    var (path, request) = routes[random.Next(routes.Length)];
                    // The type of the reply doesn't matter here, because no callback reads it.
                    // Refusing a request is fine; only an entry in test.Failures counts as an
                    // error.
                    bad.Link.Request<CSPing>(path, RandomMessage.Create(request, random), null);
                }
                test.Run(1);
                bad.Link.Disconnect();
                Assert.Empty(test.Failures);
                Assert.NotEqual(0, good.SendRequest<SCPing>("gateway.connector.ping", new CSPing()).ServerCurTime);
            },
            threads: 1);
    }

    /// <summary>
    /// Makes one test case for each row of the game table, so a game that is added to the table is
    /// covered without a change here.
    /// </summary>
    public static TheoryData<long> GameIds => [.. TestServer.LoadTables().Get<TableSubGame>()!.Rows.Select(row => row.GameID)];

    [Theory, MemberData(nameof(GameIds))]
    public void Random_request_in_a_mini_game_never_causes_a_server_error(long game)
    {
        using var test = new TestServer();
        // Login routes are left out, so the random requests go to the handlers that matter to
        // players who are already in a game.
        var routes = FindAllRoutes()
            .Where(route => !route.Path.StartsWith("login.", StringComparison.Ordinal) && route.Path != "gateway.connector.login")
            .ToArray();
        Gen.Int.Sample(
            seed =>
            {
                var random = new Random(seed);
                TestPlayer[] players = [test.Connect(), test.Connect()];
                // Recording starts before the players join, because the last update is needed
                // below to find the game's scene.
                var lobbies = players.Select(player => player.RecordPushes<SCHouseGameUpdate>("house.game.update")).ToArray();
                foreach (var (index, player) in players.Index())
                {
                    player.LogIn($"坏{index}");
                    player.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = game });
                    player.Link.Request<SCHouseGameReady>("house.game.ready", new CSHouseGameReady(), null);
                }
                test.Run(5);
                foreach (var player in players) player.Link.Request<SCHouseGameStart>("house.game.start", new CSHouseGameStart(), null);
                // Next(2) is 0 or 1, so the requests start either 0.1 or 6.1 seconds after the
                // start of the game, and meet it at different stages.
                test.Run(random.Next(2) * 6 + 0.1);
                foreach (var (index, player) in players.Index())
                {
                    // The scene is taken from the latest lobby update. If no update had arrived,
                    // the index would throw and the test would fail here.
                    var lobby = lobbies[index][^1].GameData;
                    player.Link.Request<SCRoomSceneJoin>(
                        "game.scene.join", new CSRoomSceneJoin { SceneType = lobby.SceneType, SceneUid = lobby.SceneUid }, null);
                    for (var i = 0; i < 150; i++)
                    {
                        var (path, request) = routes[random.Next(routes.Length)];
                        player.Link.Request<CSPing>(path, RandomMessage.Create(request, random), null);
                        // Time passes at i = 0, 50 and 100, by less than 3 seconds each, so that
                        // requests also arrive while the game is progressing.
                        if (i % 50 == 0) test.Run(random.NextDouble() * 3);
                    }
                }
                // Both players leave before the check, so errors while a game is being abandoned
                // are found too.
                foreach (var player in players) player.Link.Disconnect();
                test.Run(2);
                Assert.Empty(test.Failures);
            },
            threads: 1,
            iter: 5);
    }

    /// <summary>An empty message takes two bytes in the request, but much more in the server's memory.</summary>
    [Theory]
    [InlineData(500, "")]
    [InlineData(501, "OBE-002")]
    public void Request_with_a_very_long_list_is_refused(int count, string error)
    {
        using var test = new TestServer();
        var guest = test.Connect();
        guest.LogIn("客");
        guest.JoinScene();
        // 500 empty rows take 1000 bytes and 501 take 1002, so the two cases differ in the number
        // of elements and hardly in size.
        var rows = Enumerable.Range(0, count).Select(_ => new MatchThree.Types.Row());
        var request = new CSMatchThreeOperationEnd { OperationEnd = new() { Board = { rows } } };
        Assert.Equal(error, guest.GetRequestError<SCMatchThreeOperationEnd>("room.matchthree.operationEnd", request));
    }

    [Fact]
    public void Client_with_too_many_requests_has_to_wait_without_delaying_others()
    {
        using var test = new TestServer();
        var (greedy, modest) = (test.Connect(), test.Connect());
        var answered = 0;
        // 100 requests of 200 KB make about 20 MB. They are counted by the error callback, since
        // the route doesn't exist.
        var large = new CSLogin { Account = new string('x', 200_000) };
        for (var i = 0; i < 100; i++) greedy.Link.Request<SCPing>("room.nowhere", large, null, (_, _) => answered++);
        test.Run(0.1);
        // Some requests must be answered at once, but at most half of them. The modest player's
        // ping is sent while the others are still waiting, and after 10 more seconds all 100 must
        // be answered: they are delayed, not dropped.
        Assert.InRange(answered, 1, 50);
        modest.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
        test.Run(10);
        Assert.Equal(100, answered);
    }

    /// <summary>
    /// The guests have the same address, as behind a tunnel. A full chessboard is the largest message that they can cause.
    /// </summary>
    [Fact]
    public void Guest_cannot_flood_other_players_or_use_up_the_quota_of_guests_with_the_same_address()
    {
        const int BoardId = 13001;
        const int Seconds = 20;
        using var test = new TestServer();
        var (owner, stranger) = (test.Connect(), test.Connect(isOwn: false, "tunnel"));
        foreach (var player in new[] { owner, stranger })
        {
            player.LogIn(player == owner ? "阿星" : "小屿");
            player.JoinScene();
        }
        // Adds up the bytes of the state messages that reach the owner, whichever of the bad
        // guest's connections caused them.
        var received = 0;
        owner.Link.SetHandler<SCFacilityStatePush>("room.facility.state_push", push => received += push.CalculateSize());
        for (var second = 0; second < Seconds; second++)
        {
            // Waiting can't be avoided by connecting again.
            var bad = test.Connect(isOwn: false, "tunnel");
            bad.LogIn("坏");
            bad.Link.Notify("game.scene.join", new CSRoomSceneJoin { SceneType = "park" });
            bad.Link.Notify("room.facility.start", new CSFacilityStart { Type = FacilityType.Tchessboard, Id = BoardId });
            for (var i = 0; i < 400; i++)
            {
                Move(new() { Operation = Operation.ONew, PieceType = ChessboardState.Types.PieceType.PtWhite });
                // Walks over the board row by row: i = 20 gives X = 1 - 9 = -8 and Y = 1 - 9 = -8.
                // The first 361 moves fill 19 x 19 points; from i = 361 on, Y is 10 or more and
                // lies beyond them.
                Move(new() { Operation = Operation.OPutDown, Pos = new Vector3 { X = i % 19 - 9, Y = i / 19 - 9 } });
            }
            test.Run(1);
            // The stranger has the same address as the bad guest, and writes right after each
            // flood of 800 moves.
            stranger.SendRequest<SCSceneChat>(
                "room.chat.text", new CSSceneChat { Text = $"{second}", Type = CSSceneChat.Types.Type.Scene });

            void Move(CSFacilityAction.Types.Chessboard move) => bad.Link.Notify(
                "room.facility.action", new CSFacilityAction { Type = FacilityType.Tchessboard, Id = BoardId, Chessboard = move });
        }
        // The upper limit is 500,000 + 20 * 64,000 = 1,780,000 bytes. The lower one makes sure
        // that the moves reached the owner at all; otherwise the test would pass without testing
        // anything.
        Assert.InRange(received, 100_000, 500_000 + Seconds * 64_000);
    }

    [Fact]
    public void Unknown_fields_of_a_message_are_not_forwarded_to_other_players()
    {
        using var test = new TestServer();
        var (bad, good) = (test.Connect(), test.Connect());
        foreach (var player in new[] { bad, good })
        {
            player.LogIn(player == bad ? "坏" : "阿星");
            player.JoinScene();
        }
        test.Run(0.2);
        var frames = good.RecordPushes<SCSceneUpdate>("room.scene.update");
        var pose = new PlayerTransform { Position = new Vector3 { X = 3 } };
        var bytes = new MemoryStream();
        // The stream buffers its output, so the block has to end before the bytes are read.
        // ToArray still works after the MemoryStream has been closed.
        using (var output = new CodedOutputStream(bytes))
        {
            output.WriteTag(99, WireFormat.WireType.LengthDelimited);
            output.WriteBytes(ByteString.CopyFrom(new byte[9000]));
        }
        // Protobuf keeps fields that it doesn't know when it parses a message, and writes them
        // again. The pose therefore carries 9000 additional bytes when it is sent.
        pose.MergeFrom(bytes.ToArray());
        bad.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = pose });
        test.Run(0.2);
        // The new position shows that this update was really forwarded, so the small size below
        // can't come from an older frame.
        Assert.Equal(3, frames[^1].Frame.Players[0].Transform.Position.X);
        Assert.True(frames[^1].CalculateSize() < 1000);
    }

    [Fact]
    public void Connection_is_closed_after_too_many_messages_or_a_long_silence()
    {
        using var test = new TestServer();
        var (loud, silent) = (test.Connect(), test.Connect());
        silent.LogIn("静");
        loud.LogIn("闹");
        // 3000 messages at once are too many, while the 1800 in the next test must be tolerated. A
        // changed limit has to stay between the two.
        for (var i = 0; i < 3000; i++) loud.Link.Notify("room.player.update", new CSPlayerUpdate());
        test.Run(1);
        Assert.Equal(Platform.NetworkState.Disconnected, loud.State);
        Assert.Equal(Platform.NetworkState.Connected, silent.State);

        // The silent player has now sent nothing for about 96 seconds. The empty player list shows
        // that closed connections also leave the park.
        test.Run(95);
        Assert.Equal(Platform.NetworkState.Disconnected, silent.State);
        Assert.Empty(test.Park.Players);
    }

    /// <summary>A client can send 60 messages a second, for example while the player is dragging something.</summary>
    [Fact]
    public void Client_can_send_half_a_minute_of_messages_at_once_after_a_network_failure()
    {
        using var test = new TestServer();
        var player = test.Connect();
        player.LogIn("阿星");
        // These are 30 * 60 = 1800 messages, sent without any time passing between them.
        for (var i = 0; i < 30 * 60; i++) player.Link.Notify("room.player.update", new CSPlayerUpdate());
        test.Run(1);
        Assert.Equal(Platform.NetworkState.Connected, player.State);
    }

    [Fact]
    public async Task Client_that_never_reads_is_disconnected_before_it_fills_the_memory()
    {
        using var test = new TestServer();
        // With these limits a flush stays pending once 100 bytes are waiting, until the reader has
        // brought them down to 50. As nobody reads toClient, the server soon gets stuck with its
        // output.
        var narrow = new PipeOptions(null, PipeScheduler.Inline, PipeScheduler.Inline, 100, 50, useSynchronizationContext: false);
        var (toServer, toClient) = (new Pipe(narrow), new Pipe(narrow));
        var serving = test.Park.Serve(new DuplexPipe(toServer.Reader, toClient.Writer));
        // This client connects but doesn't log in, so Players.Single() below finds the one that
        // never reads.
        var reading = test.Connect();
        var login = new CSLogin { Version = 25, Account = "坏人", Password = "secret" };
        FrameCodec.Write(toServer.Writer, new Frame { Route = "gateway.connector.login", Id = 1, Body = login.ToByteString() });
        await toServer.Writer.FlushAsync();
        var sound = new VoiceSound { Sound = ByteString.CopyFrom(new byte[1000]) };
        // At most 10,000 sounds of 1000 bytes are pushed, about 10 MB. The loop stops as soon as
        // the server gives up the connection; if it never does, the last assertion fails.
        for (var i = 0; i < 10_000 && !serving.IsCompleted; i++)
            test.Park.Invoke(() => test.Park.Players.Single().Push("voice.room.sound", sound));
        test.Run(0.02);
        Assert.Equal(Platform.NetworkState.Connected, reading.State);
        Assert.True(serving.IsCompletedSuccessfully);
    }

    /// <summary>
    /// Finds public methods with a RouteAttribute by reflection and takes the type of their last
    /// parameter as the request, which must be a Protobuf message with a parameterless constructor.
    /// The result is sorted because the tests pick routes by index: without a fixed order, the same
    /// seed could choose other routes.
    /// </summary>
    internal static (string Path, MessageDescriptor Request)[] FindAllRoutes() => [.. typeof(ParkServer).Assembly.GetTypes()
        .SelectMany(type => type.GetMethods())
        .Where(method => method.IsDefined(typeof(RouteAttribute)))
        .Select(method => (method.GetCustomAttribute<RouteAttribute>()!.Path, Request: method.GetParameters()[^1].ParameterType))
        .OrderBy(route => route.Path, StringComparer.Ordinal)
        .Select(route => (route.Path, ((IMessage)Activator.CreateInstance(route.Request)!).Descriptor))];

    /// <summary>
    /// Joins a reader and a writer from different pipes into one connection for Park.Serve, without
    /// a network.
    /// </summary>
    private sealed class DuplexPipe(PipeReader input, PipeWriter output) : IDuplexPipe
    {
        public PipeReader Input => input;

        public PipeWriter Output => output;
    }
}
