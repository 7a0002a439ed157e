using System.Net.Sockets;
using Engine;
using Server;
using Tables;

namespace App;

/// <summary>The player's own park: its server runs inside the program, and others may join it.</summary>
internal sealed class LocalPark : IDisposable
{
    private readonly ParkHost host;

    private LocalPark(ParkHost host) => this.host = host;

    public int Port => host.Port;

    public int ContentPort => host.ContentPort;

    /// <summary>Opens the park; none when one runs on this machine already, which the player then joins.</summary>
    public static LocalPark? Open(Options options)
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
            }, LoadTables(content));
            park.Failed += Console.Error.WriteLine;
            return new LocalPark(ParkHost.Start(park).GetAwaiter().GetResult());
        }
        catch (IOException) when (IsSomebodyThere())
        {
            park?.Dispose();
            return null;
        }
    }

    public void Dispose() => host.DisposeAsync().AsTask().GetAwaiter().GetResult();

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
        foreach (var error in tables.LoadAll(kind => assets.Find<TextAsset>(kind.AssetPath)?.Text)) Console.Error.WriteLine(error);
        return tables;
    }
}
