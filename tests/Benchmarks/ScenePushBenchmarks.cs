/*
 * Records what one client receives during a second in a park full of walkers, then measures how
 * fast a client reads those bytes. The recording uses a real server with a fake clock, and happens
 * once per walker count in the setup. The measured client has no server: the benchmark itself
 * writes the recorded bytes into the other end of its connection.
 */
using System.Buffers;
using System.IO.Pipelines;
using BenchmarkDotNet.Attributes;
using DefProto;
using Google.Protobuf;
using Microsoft.Extensions.Time.Testing;
using Platform;
using Server;
using Tables;

namespace Benchmarks;

/// <summary>Measures how long a client needs to process one second of position updates in a crowded park.</summary>
[MemoryDiagnoser]
public class ScenePushBenchmarks
{
    private byte[] recordedUpdates = [];
    private GameLink link = null!;
    private PipeWriter server = null!;
    private int moves;

    [Params(10, 50)]
    public int WalkerCount { get; set; }

    [GlobalSetup]
    public void SetUp()
    {
        recordedUpdates = RecordUpdates(WalkerCount);
        Console.WriteLine($"// {WalkerCount} who walk: {recordedUpdates.Length} bytes a second");
        // The connector hands over the server's end of the line, whose output is kept so that the
        // benchmark can write to it. Connecting must therefore come before the first write.
        link = new GameLink(new MemoryConnector(line => server = line.Output), TimeProvider.System);
        link.SetHandler<SCSceneUpdate>("room.scene.update", push => moves += push.Frame.Players.Count);
        link.Connect("", 0);
        link.DeliverMessages();
    }

    [Benchmark]
    public int ReadUpdates()
    {
        server.Write(recordedUpdates);
        _ = server.FlushAsync();
        link.DeliverMessages();
        // The sum grows over all calls; returning it keeps the handler's work in use.
        return moves;
    }

    private static byte[] RecordUpdates(int walkerCount)
    {
        var clock = new FakeTimeProvider();
        var tables = new TableSet();
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(Gallery.Stage.ContentFolder, kind.AssetPath["Assets/".Length..])));
        using var park = new ParkServer(
            new ParkServerOptions { Time = clock, RandomSeed = 1, Residents = 0, SceneSize = walkerCount + 1 }, tables);
        var frames = new MemoryStream();
        var links = Enumerable.Range(0, walkerCount)
            .Select(number => new GameLink(new MemoryConnector(line => _ = park.Serve(line)), clock))
            .ToList();
        foreach (var (number, walker) in links.Index())
        {
            walker.Connect("", 0);
            walker.DeliverMessages();
            var login = new CSLogin { Version = 25, Account = $"{number}", Password = "secret", NickName = "walker" };
            walker.Request<SCLogin>("gateway.connector.login", login, null);
            walker.Request<SCRoomSceneJoin>("game.scene.join", new CSRoomSceneJoin { SceneType = "park" }, null);
        }
        // Only the first walker's pushes are recorded, since one client's view is what gets
        // measured. Each is packed into a frame again, because the handler receives the decoded
        // message but the benchmark needs the bytes of the connection.
        links[0].SetHandler<SCSceneUpdate>("room.scene.update", push =>
            frames.Write(
                FrameCodec.ToBytes(new Frame { Kind = Frame.Types.Kind.Push, Route = "room.scene.update", Body = push.ToByteString() })));
        // Ten steps of 0.1 seconds make up the one second that is recorded.
        for (var step = 0; step < 10; step++)
        {
            foreach (var (number, walker) in links.Index())
            {
                // Everyone walks on a circle of radius 10, at an angle of their number plus 0.05
                // per step, so each step covers about 0.5 units. Walker 3 is at 3.1 radians in
                // step 2.
                var (sin, cos) = MathF.SinCos(number + step * 0.05f);
                var place = new Vector3 { X = sin * 10, Y = 0.1f, Z = cos * 10 };
                walker.Notify(
                    "room.player.update",
                    new CSPlayerUpdate { Transform = new PlayerTransform { Position = place, Rotation = step, Speed = 3 } });
            }
            // The positions are sent first; then the clock moves, the server's due timers run, and
            // the first walker receives the updates.
            clock.Advance(TimeSpan.FromSeconds(0.1));
            park.RunDueTimers();
            links[0].DeliverMessages();
        }
        return frames.ToArray();
    }
}
