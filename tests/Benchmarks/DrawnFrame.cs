/*
 * Runs the client, its window and a park server in one process, connected through memory, and
 * measures the processor time of 600 frames. Server and client share one clock that moves by a
 * fixed step per frame, and the server has a fixed random seed. The script is played to its end
 * first, then the warm-up frames run, and only after that are the processor times read. The
 * difference between the two readings is divided by the number of frames.
 */
using System.Diagnostics;
using Client;
using Drawing;
using Engine;
using Gallery;
using Platform;
using Server;
using Tables;

namespace Benchmarks;

/// <summary>Measures the processor time for drawing a frame. Each run draws the same frames, so that builds can be compared.</summary>
internal static class DrawnFrame
{
    /// <summary>Frames to skip at the start, while static objects are still being merged.</summary>
    private const int WarmUpFrames = 400;

    private const int MeasuredFrames = 600;

    public static void MeasureDrawingTime(int quality, string? scriptPath)
    {
        SynchronizationContext.SetSynchronizationContext(null);
        var clock = new QuickClock();
        var tables = new TableSet();
        // The asset paths start with "Assets/", which is cut off because the content folder takes
        // its place.
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(Stage.ContentFolder, kind.AssetPath["Assets/".Length..])));
        using var park = new ParkServer(new ParkServerOptions { Time = clock, RandomSeed = 1, Residents = 12 }, tables);
        var host = new TestHostApp { Start = new StartParameters { account = "guest", token = "secret", nick_name = "guest" } };
        using var stage = new Stage(clock, host, new MemoryConnector(line => _ = park.Serve(line)));
        var settings = new WindowSettings { Size = (1280, 720), Quality = quality };
        // Without the frame rate limit, the loop runs as fast as it can, so the printed frames a
        // second show the real throughput.
        using var window = new GameWindow(stage.World, settings) { LimitsFrameRate = false };
        HostAppInfo.Instance.InitAccountInfo();
        TableManager.Instance.LoadTables();
        GameManager.Instance.InitAndConnectServer();

        string[] scriptLines = ["0 choose 就是我啦", "0 choose 下一页", "0 choose 我知道了", "1 move 640 300"];
        // A script file replaces these default lines entirely.
        if (scriptPath is not null) scriptLines = File.ReadAllLines(scriptPath);
        var player = new ScriptPlayer(scriptLines);
        window.Hands = _ => player.SetNextInput(stage.World);
        while (!player.IsDone)
        {
            RunFrame();
            foreach (var picture in player.Pictures) window.SavePicture(picture);
        }
        if (player.Problem is { } problem) Console.WriteLine(problem);
        for (var i = 0; i < WarmUpFrames; i++) RunFrame();
        var (main, all, start) = (GetMainThreadTime(), Environment.CpuUsage.TotalTime, Stopwatch.GetTimestamp());
        for (var i = 0; i < MeasuredFrames; i++) RunFrame();
        var time = Stopwatch.GetElapsedTime(start);
        (main, all) = (GetMainThreadTime() - main, Environment.CpuUsage.TotalTime - all);
        // The time of all others is the process total minus the main thread. It adds up several
        // threads, so it can exceed the elapsed time.
        Console.WriteLine(
            $"{main.TotalMilliseconds / MeasuredFrames:0.0} ms of the main thread a frame, {(all - main).TotalMilliseconds / MeasuredFrames:0.0} ms of all "
                + $"others, {window.DrawCalls} draw calls; {MeasuredFrames / time.TotalSeconds:0} frames a second");

        // The order matters: the clock moves first, so that the server's timers become due and
        // their messages can reach the client before it draws.
        void RunFrame()
        {
            clock.AdvanceTime(TimeSpan.FromSeconds(Stage.FrameTime));
            park.RunDueTimers();
            window.TryRunFrame();
        }
    }

    /// <summary>Returns the processor time that the main thread has used so far.</summary>
    private static TimeSpan GetMainThreadTime()
    {
        using var process = Process.GetCurrentProcess();
        // This relies on the main thread having the same ID as the process, as on Linux. Where no
        // thread has that ID, Single throws.
        return process.Threads.Cast<ProcessThread>().Single(thread => thread.Id == process.Id).TotalProcessorTime;
    }
}
