using System.Diagnostics;
using Server;
using Tables;

namespace Load;

/// <summary>
/// Measures how a park server copes with many walking clients: <c>dotnet run -c Release --project tests/Load -- [clients] [seconds]</c>.
/// The server runs in a process of its own.
/// </summary>
public static class Program
{
    private const string ServerMode = "serve";
    private const string PingMode = "ask";

    /// <summary>The clients are divided into this many groups, which move one after the other.</summary>
    private const int WalkerGroups = 10;
    private static readonly TimeSpan TimePerGroup = TimeSpan.FromMilliseconds(10);

    public static async Task<int> Main(string[] arguments)
    {
        if (arguments is [ServerMode]) return await RunServer();
        if (arguments is [PingMode, var at, var time])
        {
            foreach (var answer in await Pinger.MeasureResponseTimes(int.Parse(at), TimeSpan.FromSeconds(double.Parse(time))))
                Console.WriteLine(answer);
            return 0;
        }
        var clients = arguments.Length > 0 ? int.Parse(arguments[0]) : 1000;
        var seconds = arguments.Length > 1 ? int.Parse(arguments[1]) : 15;

        using var server = StartProcess(ServerMode);
        try
        {
            var port = int.Parse((await server.StandardOutput.ReadLineAsync())!);
            var computerKey = (await server.StandardOutput.ReadLineAsync())!;
            return await PassesLoadTest(server, port, computerKey, clients, TimeSpan.FromSeconds(seconds)) ? 0 : 1;
        }
        finally
        {
            server.Kill();
        }
    }

    private static Process StartProcess(params string[] arguments) =>
        Process.Start(
            new ProcessStartInfo(Environment.ProcessPath!, arguments) { RedirectStandardInput = true, RedirectStandardOutput = true })!;

    private static async Task<int> RunServer()
    {
        var tables = new TableSet();
        tables.LoadAll(kind => File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Table", kind.Name + ".json")));
        var park = new ParkServer(new ParkServerOptions { Port = 0, ContentPort = 0, MaxClients = 100_000 }, tables);
        park.Failed += Console.Error.WriteLine;
        await using var host = await ParkListener.Start(park);
        Console.WriteLine(host.Port);
        Console.WriteLine(park.Get<ParkOwner>().ComputerKey);
        await Console.In.ReadToEndAsync();
        return 0;
    }

    private static void MoveWalkers(Walker[] walkers)
    {
        for (var turn = 0; ; turn++)
        {
            var began = Stopwatch.GetTimestamp();
            for (var i = turn % WalkerGroups; i < walkers.Length; i += WalkerGroups) walkers[i].HandleMessagesAndMove();
            if (TimePerGroup - Stopwatch.GetElapsedTime(began) is var rest && rest > TimeSpan.Zero) Thread.Sleep(rest);
        }
    }

    private static async Task<bool> PassesLoadTest(
        Process server, int port, string computerKey, int clientCount, TimeSpan duration)
    {
        var watch = Stopwatch.StartNew();
        var walkers = Enumerable.Range(0, clientCount).Select(number => new Walker($"walker {number}", computerKey)).ToArray();
        // Use separate threads, because the thread pool is busy with the network connections.
        for (var i = 0; i < Environment.ProcessorCount; i++)
        {
            var own = walkers.Where((_, number) => number % Environment.ProcessorCount == i).ToArray();
            new Thread(() => MoveWalkers(own)) { IsBackground = true }.Start();
        }
        for (var i = 0; i < clientCount; i++)
        {
            walkers[i].Connect(port);
            // Pause between groups of clients, so that they don't all connect at once.
            if (i % 10 == 9) await Task.Delay(10);
        }
        while (!Array.TrueForAll(walkers, walker => walker.IsWalking) && watch.Elapsed < TimeSpan.FromMinutes(1)) await Task.Delay(100);
        Console.WriteLine(
            $"{walkers.Count(walker => walker.IsWalking)} of {clientCount} clients walk after {watch.Elapsed.TotalSeconds:0.0} s");

        foreach (var walker in walkers) walker.ResetSceneUpdateCount();
        server.Refresh();
        var (spent, began) = (server.TotalProcessorTime, watch.Elapsed);
        using var pinger = StartProcess(PingMode, $"{port}", $"{duration.TotalSeconds}");
        // Read on this thread, because the thread pool is busy with the walking clients.
        var pings = pinger.StandardOutput.ReadToEnd()
            .Split('\n', StringSplitOptions.RemoveEmptyEntries)
            .Select(double.Parse)
            .ToArray();
        server.Refresh();
        var passed = watch.Elapsed - began;
        var cores = (server.TotalProcessorTime - spent) / passed;
        var frames = walkers.Select(walker => walker.SceneUpdateCount / passed.TotalSeconds).Order().ToArray();
        var memory = server.WorkingSet64 >> 20;

        Console.WriteLine($"server: {cores:0.00} cores, {memory} MB");
        Console.WriteLine($"scene frames a second for each client: {frames[0]:0.0} at least, {frames.Average():0.0} on average");
        if (pings.Length == 0)
        {
            Console.WriteLine("not one ping was answered");
            return false;
        }
        var slowest = pings[pings.Length * 99 / 100];
        Console.WriteLine($"answer to a ping: {pings[pings.Length / 2]:0.0} ms in the middle, 99 of 100 within {slowest:0.0} ms");
        return frames[0] > 9 && slowest < 100;
    }
}
