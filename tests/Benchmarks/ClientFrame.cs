/*
 * Runs a park server and a client in one process, connected through memory, and prints the median
 * and the 99th percentile of the client's frame times. Both use the same simulated clock, which
 * the loop moves by a sixtieth of a second per frame, however long the frame really takes.
 */
using System.Diagnostics;
using Client;
using Gallery;
using GameServer;
using Platform;
using Server;
using Tables;

namespace Benchmarks;

/// <summary>Measures how long a client takes for one frame in a crowded park, without drawing.</summary>
internal static class ClientFrame
{
    private const int MeasuredFrames = 6000;

    public static void MeasureFrameTime(int residentCount)
    {
        SynchronizationContext.SetSynchronizationContext(null);
        var clock = new QuickClock();
        var tables = new TableSet();
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(Stage.ContentFolder, kind.AssetPath["Assets/".Length..])));
        using var park = new ParkServer(
            new ParkServerOptions { Time = clock, RandomSeed = 1, Residents = residentCount, SceneSize = residentCount + 1 }, tables);
        var host = new TestHostApp { Start = new StartParameters { account = "guest", token = "secret", nick_name = "guest" } };
        using var stage = new Stage(clock, host, new MemoryConnector(line => _ = park.Serve(line)));
        HostAppInfo.Instance.InitAccountInfo();
        TableManager.Instance.LoadTables();
        GameManager.Instance.InitAndConnectServer();

        var costs = new List<double>();
        for (var i = 0; i < MeasuredFrames * 2; i++)
        {
            clock.AdvanceTime(TimeSpan.FromSeconds(1 / 60.0));
            park.RunDueTimers();
            // The timing starts after the server's timers have run, so their cost isn't included.
            var start = Stopwatch.GetTimestamp();
            stage.World.RunFrame();
            // The first 6000 frames only warm up the client and aren't recorded.
            if (i >= MeasuredFrames) costs.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        costs.Sort();
        // With 6000 sorted values, index 3000 is the median and index 5940 the 99th percentile.
        Console.WriteLine(
            $"{GameManager.Instance.OtherPlayers.Count} others: {costs[MeasuredFrames / 2]:0.000} ms a frame, "
                + $"{costs[MeasuredFrames * 99 / 100]:0.000} ms in the worst of a hundred");
    }
}
