using System.Net.Sockets;
using Engine;
using Server;
using Tables;

namespace App;

/// <summary>
/// The player's own park: its server runs inside the program, and others may join it. It opens in the background, and not at
/// all when one runs on this machine already, which the player then joins.
/// </summary>
internal sealed class LocalPark : IDisposable
{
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

    public void Dispose()
    {
        Task.WaitAny(opening);
        if (opening is { IsCompletedSuccessfully: true, Result: { } host }) host.DisposeAsync().AsTask().GetAwaiter().GetResult();
    }

    private static async Task<ParkHost?> Open(Options options, TimeProvider clock)
    {
        var content = Path.Combine(Start.ContentFolder, "server");
        ParkServer? park = null;
        try
        {
            park = new ParkServer(new ParkServerOptions
            {
                DataFolder = Path.Combine(options.DataFolder, "park"),
                ContentFolder = content,
                IsOpen = options.IsOpen,
                Time = clock,
            }, LoadTables(content));
            park.Failed += failure => Console.Error.WriteLine($"Error: {failure}");
            return await ParkHost.Start(park);
        }
        catch (IOException) when (IsSomebodyThere())
        {
            park?.Dispose();
            return null;
        }
    }

    private static bool IsSomebodyThere()
    {
        try
        {
            using var line = new TcpClient("127.0.0.1", new ParkServerOptions().Port);
            return true;
        }
        catch (SocketException)
        {
            return false;
        }
    }

    private static TableSet LoadTables(string content)
    {
        var assets = new Assets();
        assets.Add(Bundle.Open(Directory.EnumerateFiles(content, "table.bdl", SearchOption.AllDirectories).First()));
        var tables = new TableSet();
        foreach (var error in tables.LoadAll(kind => assets.Find<TextAsset>(kind.AssetPath)?.Text)) Console.Error.WriteLine($"Error: {error}");
        return tables;
    }
}
