using System.Diagnostics;
using System.Net.Sockets;
using Engine;
using Microsoft.AspNetCore.Connections;
using Server;
using Tables;

namespace App;

/// <summary>
/// The player's own park: its server runs inside the program, and others may join it. It opens in the background, and not at
/// all when one runs on this machine already, which the player then joins.
/// </summary>
internal sealed class LocalPark : IDisposable
{
    private static readonly TimeSpan LongestGoodbye = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan LongestOpening = TimeSpan.FromSeconds(2);
    private static readonly ParkServerOptions Usual = new();

    private readonly Task<ParkHost?> opening;

    /// <param name="clock">The player's own: a park that ran faster than its player would play without them.</param>
    public LocalPark(Options options, TimeProvider clock) => opening = Task.Run(() => Open(options, clock));

    /// <summary>Over once there is a park to join.</summary>
    public Task Opening => opening;

    /// <summary>Tells why the park can't open, by an exception.</summary>
    public void Check()
    {
        if (opening.IsFaulted) opening.GetAwaiter().GetResult();
    }

    /// <summary>The names of all players who are here, but for one.</summary>
    public IReadOnlyList<string> GuestsBeside(string account) => opening is { IsCompletedSuccessfully: true, Result: { } host } ? host.Park.NamesBeside(account) : [];

    /// <summary>Lets the others go who are here, with a word.</summary>
    public void SayGoodbye(string account)
    {
        if (GuestsBeside(account).Count == 0) return;
        opening.Result!.Park.SayGoodbye(account);
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < LongestGoodbye && GuestsBeside(account).Count > 0;) Thread.Sleep(10);
    }

    public void Dispose()
    {
        Task.WaitAny(opening);
        if (opening is { IsCompletedSuccessfully: true, Result: { } host }) host.DisposeAsync().AsTask().GetAwaiter().GetResult();
    }

    private static async Task<ParkHost?> Open(Options options, TimeProvider clock)
    {
        ParkServer? park = null;
        try
        {
            PackedContent.CheckPark();
            park = new ParkServer(new ParkServerOptions
            {
                DataFolder = Path.Combine(options.DataFolder, "park"),
                ContentFolder = PackedContent.OfPark,
                IsOpen = options.IsOpen,
                Time = clock,
            }, LoadTables());
            park.Failed += failure => Console.Error.WriteLine($"Error: {failure}");
            var host = await ParkHost.Start(park);
            if (options.IsOpen) Console.WriteLine(ParkAddresses.Describe(host.Port, host.ContentPort));
            return host;
        }
        catch (Exception problem) when (problem is IOException { InnerException: AddressInUseException } or SocketException)
        {
            park?.Dispose();
            if (!await IsParkThere()) throw new InvalidOperationException($"乐园打不开：端口 {Usual.Port} 或 {Usual.ContentPort} 被别的程序占用了。请先关掉那个程序。", problem);
            if (options.IsOpen && !ParkAddresses.Find().Any(address => IsSomebodyThere(address.ToString(), Usual.Port)))
                throw new InvalidOperationException("这台电脑上已经有一座乐园，但它没有对外开放。请先关掉那个窗口，再运行 ./play --open。");
            return null;
        }
    }

    /// <summary>Whether a park is open on this machine, or just opening: another program seldom has both ports.</summary>
    private static async Task<bool> IsParkThere()
    {
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < LongestOpening; await Task.Delay(100))
            if (IsSomebodyThere("127.0.0.1", Usual.ContentPort) && IsSomebodyThere("127.0.0.1", Usual.Port)) return true;
        return false;
    }

    private static bool IsSomebodyThere(string address, int port)
    {
        try
        {
            using var line = new TcpClient(address, port);
            return true;
        }
        catch (SocketException)
        {
            return false;
        }
    }

    private static TableSet LoadTables()
    {
        var assets = new Assets();
        assets.Add(PackedContent.OpenBundle("table.bdl"));
        var tables = new TableSet();
        foreach (var error in tables.LoadAll(kind => assets.Find<TextAsset>(kind.AssetPath)?.Text)) Console.Error.WriteLine($"Error: {error}");
        return tables;
    }
}
