using System.Net;
using System.Net.Sockets;

namespace Server.Tests;

/// <summary>An unreliable network between a client and a park server. Tests can delay, interrupt or cut its connections.</summary>
internal sealed class BadNetwork : IDisposable
{
    private readonly TcpListener listener = new(IPAddress.Any, 0);
    private readonly List<(Socket Near, Socket Far)> openConnections = [];
    private readonly int parkPort;
    private volatile bool isSilent;
    private volatile bool rejectsConnections;

    public BadNetwork(int parkPort)
    {
        this.parkPort = parkPort;
        listener.Start();
        _ = AcceptConnections();
    }

    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    /// <summary>Whether no data gets through at the moment.</summary>
    public bool IsSilent { get => isSilent; set => isSilent = value; }

    /// <summary>Whether new connections are closed as soon as they are made.</summary>
    public bool RejectsConnections { get => rejectsConnections; set => rejectsConnections = value; }

    public int ConnectionCount { get; private set; }

    /// <summary>Whether there is a connection that can be cut.</summary>
    public bool IsOpen
    {
        get
        {
            lock (openConnections) return openConnections.Count > 0;
        }
    }

    /// <summary>Returns how long to delay the first data of a connection. Connections are numbered from 1.</summary>
    public Func<int, TimeSpan> GetFirstDelay { get; init; } = _ => TimeSpan.Zero;

    /// <summary>Closes all connections, either normally or with a reset.</summary>
    public void CutConnections(bool withReset = false, bool clientSide = true, bool serverSide = true)
    {
        lock (openConnections)
        {
            foreach (var (client, server) in openConnections)
            {
                if (clientSide) CloseSocket(client, withReset);
                if (serverSide) CloseSocket(server, withReset);
            }
            openConnections.Clear();
        }
    }

    public void Dispose()
    {
        listener.Stop();
        CutConnections();
    }

    private static void CloseSocket(Socket socket, bool withReset)
    {
        try
        {
            if (withReset) socket.Close(0);
            else socket.Shutdown(SocketShutdown.Send);
        }
        catch (Exception failure) when (failure is SocketException or ObjectDisposedException)
        {
            // Ignore this error, because the connection is already closed.
        }
    }

    private async Task AcceptConnections()
    {
        for (var number = 1; ; number++)
        {
            var near = await listener.AcceptSocketAsync();
            ConnectionCount = number;
            if (rejectsConnections)
            {
                near.Close();
                continue;
            }
            var far = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
            await far.ConnectAsync(IPAddress.Loopback, parkPort);
            lock (openConnections) openConnections.Add((near, far));
            _ = ForwardData(near, far, GetFirstDelay(number));
            _ = ForwardData(far, near, TimeSpan.Zero);
        }
    }

    /// <summary>Forwards data in small pieces, so that a connection can be cut in the middle of a message.</summary>
    private async Task ForwardData(Socket sender, Socket receiver, TimeSpan firstDelay)
    {
        var bytes = new byte[100];
        try
        {
            while (await sender.ReceiveAsync(bytes) is > 0 and var count)
            {
                while (isSilent) await Task.Delay(5);
                await Task.Delay(firstDelay);
                firstDelay = TimeSpan.Zero;
                await receiver.SendAsync(bytes.AsMemory(0, count));
            }
            receiver.Shutdown(SocketShutdown.Send);
        }
        catch (Exception failure) when (failure is SocketException or ObjectDisposedException)
        {
            sender.Dispose();
            receiver.Dispose();
        }
    }
}
