using System.Diagnostics;
using Client;
using Drawing;
using Engine;
using Gallery;
using Platform;
using Server;
using Tables;

namespace Benchmarks;

/// <summary>
/// Measures what the processor spends on a frame that it draws by itself, with people and windows: a player stands where a script has
/// brought them. Each run shows the same, so that its pictures can be laid beside those of another build. Without a script they stand at
/// the gate.
/// </summary>
internal static class DrawnFrame
{
    /// <summary>Still things are joined by then.</summary>
    private const int Patience = 400;

    private const int Frames = 600;

    public static void Measure(int quality, string? script)
    {
        SynchronizationContext.SetSynchronizationContext(null);
        var clock = new QuickClock();
        var tables = new TableSet();
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(Stage.ContentFolder, kind.AssetPath["Assets/".Length..])));
        using var park = new ParkServer(new ParkServerOptions { Time = clock, RandomSeed = 1, Residents = 12 }, tables);
        var host = new QuietHost { Start = new StartParameters { account = "guest", token = "secret", nick_name = "guest" } };
        using var stage = new Stage(clock, host, new MemoryConnector(line => _ = park.Serve(line)));
        var settings = new WindowSettings { Size = (1280, 720), Quality = quality };
        using var window = new GameWindow(stage.World, settings) { KeepsPace = false };
        HostAppInfo.Instance.InitAccountInfo();
        TableManager.Instance.LoadTables();
        GameManager.Instance.InitAndConnectServer();

        string[] way = ["0 choose 就是我啦", "0 choose 下一页", "0 choose 我知道了", "1 move 640 300"];
        if (script is not null) way = File.ReadAllLines(script);
        var player = new ScriptPlayer(way);
        window.Hands = _ => player.Fill(stage.World);
        while (!player.IsDone)
        {
            Run();
            foreach (var picture in player.Pictures) window.SavePicture(picture);
        }
        if (player.Problem is { } problem) Console.WriteLine(problem);
        for (var i = 0; i < Patience; i++) Run();
        var (main, all, start) = (MainTime(), Environment.CpuUsage.TotalTime, Stopwatch.GetTimestamp());
        for (var i = 0; i < Frames; i++) Run();
        var time = Stopwatch.GetElapsedTime(start);
        (main, all) = (MainTime() - main, Environment.CpuUsage.TotalTime - all);
        Console.WriteLine(
            $"{main.TotalMilliseconds / Frames:0.0} ms of the main thread a frame, {(all - main).TotalMilliseconds / Frames:0.0} ms of all "
                + $"others, {window.DrawCalls} draw calls; {Frames / time.TotalSeconds:0} frames a second");

        void Run()
        {
            clock.Pass(TimeSpan.FromSeconds(Stage.FrameTime));
            park.RunDueTimers();
            window.RunFrame();
        }
    }

    /// <summary>What the thread that draws has had of the processor.</summary>
    private static TimeSpan MainTime()
    {
        using var process = Process.GetCurrentProcess();
        return process.Threads.Cast<ProcessThread>().Single(thread => thread.Id == process.Id).TotalProcessorTime;
    }
}
