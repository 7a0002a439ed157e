using System.Net;
using System.Net.Sockets;
using DefProto;
using Google.Protobuf;
using Platform;

namespace Server.Tests;

/// <summary>Tests the limits for clients that come to an open park from the same network address.</summary>
public class ClientGatewayTests
{
    private const int MostConnections = 500;
    private const int MostClients = 100;

    /// <summary>
    /// The address of this machine in its network, so that a client counts as another computer. Without a network, the local address.
    /// </summary>
    private static readonly string Outside = ParkListenerTests.OuterAddress() ?? "127.0.0.1";

    [Theory]
    [InlineData(true, "fennik")]
    [InlineData(false, "")]
    public async Task Who_comes_through_a_tunnel_is_a_guest(bool isHere, string believed)
    {
        if (!isHere && Outside == "127.0.0.1") return;
        await using var host = await ParkListenerTests.Start(new ParkServerOptions { IsOpen = true, Port = 0 });
        using var tunnel = new BadNetwork(host.Port);
        using var player = await Enter(isHere ? "127.0.0.1" : Outside, tunnel.Port, "阿星");
        Assert.Equal(believed, host.Park.Players.Single().ClientType);
    }

    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(false, false)]
    public async Task A_silent_crowd_keeps_nobody_out(bool isBehindTunnel, bool wantsContent)
    {
        var content = Directory.CreateTempSubdirectory().FullName;
        File.WriteAllText(Path.Combine(content, "Version.txt"), "1");
        await using var host = await ParkListenerTests.Start(new ParkServerOptions { IsOpen = true, Port = 0, ContentFolder = content });
        var address = isBehindTunnel ? "127.0.0.1" : Outside;
        using var friend = await Enter(address, host.Port, "阿星");
        var states = new List<NetworkState>();
        friend.StateChanged += states.Add;

        using var busy = new TcpClient(address, host.ContentPort);
        var crowd = new List<TcpClient>();
        for (var i = 0; i < MostConnections + 20; i++)
        {
            if (i % 100 == 0) await Load(busy);
            crowd.Add(new TcpClient(address, wantsContent ? host.ContentPort : host.Port));
        }
        // The connection that keeps downloading content must not have been closed.
        await Load(busy);
        // Some of the oldest idle connections have been closed. A busy machine may not have accepted them in order, so look at many.
        Assert.True(await Task.WhenAny(crowd.Take(100).Select(HasEnded)).Unwrap().WaitAsync(TimeSpan.FromMinutes(1)));
        Assert.False(HasEnded(crowd[^1]).IsCompleted);

        foreach (var at in new[] { address, "127.0.0.1" })
        {
            using (await Enter(at, host.Port, "小月")) { }
            using var http = new HttpClient();
            Assert.Equal("1", await http.GetStringAsync($"http://{at}:{host.ContentPort}/Version.txt"));
        }
        var time = 0L;
        friend.Request<SCPing>("gateway.connector.ping", new CSPing(), reply => time = reply.ServerCurTime);
        await ParkListenerTests.Until(friend, () => time > 0);
        Assert.Empty(states);
        foreach (var one in crowd) one.Dispose();
    }

    [Fact]
    public async Task Who_finds_no_room_reads_why_and_the_host_still_comes_in()
    {
        if (Outside == "127.0.0.1") return;
        var options = new ParkServerOptions { IsOpen = true, Port = 0, DataFolder = Directory.CreateTempSubdirectory().FullName };
        await using (var yesterday = await ParkListenerTests.Start(options))
            using (await Enter(Outside, yesterday.Port, "老友")) { }
        await using var host = await ParkListenerTests.Start(options);
        var players = await Task.WhenAll(Enumerable.Range(0, MostClients).Select(i => Enter(Outside, host.Port, $"客{i}")));

        using var late = Link();
        var (words, states) = (new List<string>(), new List<NetworkState>());
        late.On<SCGameMsgPush>("game.msg.push", push => words.Add(push.Content));
        late.StateChanged += states.Add;
        late.Connect(Outside, host.Port);
        await ParkListenerTests.Until(late, () => late.IsConnected);
        late.Request<SCLogin>("gateway.connector.login", new CSLogin { Version = 25, Account = "迟到", Password = "secret" }, null);
        await ParkListenerTests.Until(late, () => states.Count == 2);
        Assert.Equal([NetworkState.Connected, NetworkState.Disconnected], states);
        Assert.Contains("人太多", Assert.Single(words));

        using (await Enter("127.0.0.1", host.Port, "主人")) Assert.Equal(MostClients + 1, host.Park.Players.Count);
        // When a returning player needs room, one of the new players has to leave and is told why.
        words.Clear();
        foreach (var player in players) player.On<SCGameMsgPush>("game.msg.push", push => words.Add(push.Content));
        using (await Enter(Outside, host.Port, "老友")) { }
        await ParkListenerTests.Until(players[0], () =>
        {
            foreach (var player in players) player.Deliver();
            return words.Count > 0;
        });
        Assert.Contains("人太多", Assert.Single(words));
        foreach (var player in players) player.Dispose();
    }

    /// <summary>New accounts are limited, because the server keeps every account forever.</summary>
    [Fact]
    public async Task One_address_brings_so_many_new_players_and_those_who_are_known()
    {
        if (Outside == "127.0.0.1") return;
        const int Lines = 45;
        await using var host = await ParkListenerTests.Start(new ParkServerOptions { IsOpen = true, Port = 0 });
        using (await Enter(Outside, host.Port, "阿星")) { }
        var (taken, refused) = (0, 0);
        for (var i = 0; i < Lines; i++)
        {
            using var line = Link();
            line.Connect(Outside, host.Port);
            await ParkListenerTests.Until(line, () => line.IsConnected);
            for (var n = 0; n < 5; n++)
            {
                var login = new CSLogin { Version = 25, Account = $"客{i} {n}", Password = "secret" };
                line.Request<SCLogin>("gateway.connector.login", login, _ => taken++, (_, _) => refused++);
            }
            await ParkListenerTests.Until(line, () => taken + refused == (i + 1) * 5);
        }
        Assert.InRange(taken, 199, 220);
        using (await Enter(Outside, host.Port, "阿星")) { }
    }

    /// <summary>Each client uses less memory than one client may, but together they use too much.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task All_from_one_address_together_fill_only_so_much_of_the_memory(bool reads)
    {
        await using var host = await ParkListenerTests.Start(new ParkServerOptions { IsOpen = true, Port = 0 });
        using var honest = await Enter("127.0.0.1", host.Port, "阿星");
        const int All = 46;
        var crowd = Enumerable.Range(1, All - 1).Select(i => Hoard(host.Port, $"贪{i}", reads)).ToList();
        for (var i = 0; i < 1000 && host.Park.Players.Count < All; i++) await Task.Delay(10);

        var large = new VoiceSound { Sound = ByteString.CopyFrom(new byte[700 << 10]) };
        for (var i = 0; i < 5; i++)
        {
            host.Park.Invoke(() =>
            {
                foreach (var player in host.Park.Players) player.Push("voice.room.sound", large);
            });
            await Task.Delay(100);
            honest.Deliver();
        }
        for (var i = 0; i < 1000 && host.Park.Players.Count == All; i++) await Task.Delay(10);
        Assert.InRange(host.Park.Players.Count, 30, All - 1);
        Assert.Contains(host.Park.Players, player => player.Account.Name == "阿星");
        foreach (var one in crowd) one.Dispose();
    }

    private static GameLink Link() =>
        new(new TcpConnector(new KnownServers(Path.Combine(Directory.CreateTempSubdirectory().FullName, "servers"))), TimeProvider.System);

    private static async Task<GameLink> Enter(string address, int port, string name)
    {
        var link = Link();
        var login = new CSLogin { Version = 25, Account = name, Password = "secret", NickName = name, ClientType = "fennik" };
        var isIn = false;
        link.Connect(address, port);
        await ParkListenerTests.Until(link, () => link.IsConnected);
        link.Request<SCLogin>("gateway.connector.login", login, _ => isIn = true);
        await ParkListenerTests.Until(link, () => isIn);
        return link;
    }

    /// <summary>Downloads a file without an HTTP client, which would hide that the connection has been closed.</summary>
    private static async Task Load(TcpClient line)
    {
        var stream = line.GetStream();
        await stream.WriteAsync("GET /Version.txt HTTP/1.1\r\nHost: park\r\n\r\n"u8.ToArray());
        var (answer, piece) = ("", new byte[1000]);
        while (!answer.EndsWith("\r\n\r\n1", StringComparison.Ordinal))
        {
            var count = await stream.ReadAsync(piece);
            Assert.NotEqual(0, count);
            answer += System.Text.Encoding.ASCII.GetString(piece, 0, count);
        }
    }

    private static async Task<bool> HasEnded(TcpClient line)
    {
        try
        {
            return await line.Client.ReceiveAsync(new byte[1]) == 0;
        }
        catch (SocketException)
        {
            return true;
        }
    }

    /// <summary>Logs in a client that never confirms what it receives, so that the server has to keep the data in memory.</summary>
    private static TcpClient Hoard(int port, string name, bool reads)
    {
        var line = new TcpClient("127.0.0.1", port);
        var stream = line.GetStream();
        var login = FrameCodec.ToBytes(new Frame
        {
            Kind = Frame.Types.Kind.Request, Id = 1, Route = "gateway.connector.login",
            Body = new CSLogin { Version = 25, Account = name, Password = "secret", NickName = name }.ToByteString(),
        });
        stream.Write(new Handshake(Guid.NewGuid(), Handshake.Unknown).ToBytes());
        stream.Write(BitConverter.GetBytes(login.Length));
        stream.Write(login);
        if (reads) _ = stream.CopyToAsync(Stream.Null);
        return line;
    }
}
