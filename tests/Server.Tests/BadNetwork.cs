using System.Net;
using System.Net.Sockets;

namespace Server.Tests;

/// <summary>An unreliable network between a client and a park server. Tests can delay, interrupt or cut its connections.</summary>
internal sealed class BadNetwork : IDisposable
{
    private readonly TcpListener listener = new(IPAddress.Any, 0);
    private readonly List<(Socket Near, Socket Far)> ends = [];
    private readonly int park;
    private volatile bool isSilent;
    private volatile bool turnsAway;

    public BadNetwork(int park)
    {
        this.park = park;
        listener.Start();
        _ = Lead();
    }

    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    /// <summary>Whether no data gets through at the moment.</summary>
    public bool IsSilent { get => isSilent; set => isSilent = value; }

    /// <summary>Whether new connections are closed as soon as they are made.</summary>
    public bool TurnsAway { get => turnsAway; set => turnsAway = value; }

    /// <summary>The number of connections so far.</summary>
    public int Connections { get; private set; }

    /// <summary>Whether a connection exists that can be cut. The client knows of its connection a moment earlier.</summary>
    public bool IsOpen
    {
        get
        {
            lock (ends) return ends.Count > 0;
        }
    }

    /// <summary>Returns how long the first data of a connection is delayed. The first connection has the number 1.</summary>
    public Func<int, TimeSpan> Lateness { get; init; } = _ => TimeSpan.Zero;

    /// <summary>Closes all connections, either normally or with a reset.</summary>
    public void Cut(bool resets = false, bool near = true, bool far = true)
    {
        lock (ends)
        {
            foreach (var (client, server) in ends)
            {
                if (near) Close(client, resets);
                if (far) Close(server, resets);
            }
            ends.Clear();
        }
    }

    public void Dispose()
    {
        listener.Stop();
        Cut();
    }

    private static void Close(Socket socket, bool resets)
    {
        try
        {
            if (resets) socket.Close(0);
            else socket.Shutdown(SocketShutdown.Send);
        }
        catch (Exception failure) when (failure is SocketException or ObjectDisposedException)
        {
            // The connection is closed already.
        }
    }

    private async Task Lead()
    {
        for (var number = 1; ; number++)
        {
            var near = await listener.AcceptSocketAsync();
            Connections = number;
            if (turnsAway)
            {
                near.Close();
                continue;
            }
            var far = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
            await far.ConnectAsync(IPAddress.Loopback, park);
            lock (ends) ends.Add((near, far));
            _ = Carry(near, far, Lateness(number));
            _ = Carry(far, near, TimeSpan.Zero);
        }
    }

    /// <summary>Forwards data in small pieces, so that a connection can be cut in the middle of a message.</summary>
    private async Task Carry(Socket from, Socket to, TimeSpan late)
    {
        var bytes = new byte[100];
        try
        {
            while (await from.ReceiveAsync(bytes) is > 0 and var count)
            {
                while (isSilent) await Task.Delay(5);
                await Task.Delay(late);
                late = TimeSpan.Zero;
                await to.SendAsync(bytes.AsMemory(0, count));
            }
            to.Shutdown(SocketShutdown.Send);
        }
        catch (Exception failure) when (failure is SocketException or ObjectDisposedException)
        {
            from.Dispose();
            to.Dispose();
        }
    }
}
