/*
 * Fills a park server in the test process with idle connections, guests, new accounts or
 * unconfirmed data, and checks who is turned away and who still gets in. LogIn and CreateLink
 * supply full game clients, while plain TcpClients stand for connections that send nothing or do
 * not confirm what they get. IsEventuallyClosed turns a close by the server into a finished task,
 * so tests can race it against a delay or check that it is still pending. Several tests keep a
 * regular client and use it at the end to show that the limits spare it.
 */
using System.Net;
using System.Net.Sockets;
using DefProto;
using Google.Protobuf;
using Platform;

namespace Server.Tests;

/// <summary>Tests the limits for clients that come to an open park from the same network address.</summary>
public class ClientGatewayTests
{
    /// <summary>
    /// Opening 20 more than this must make the server close some of the oldest ones.
    /// </summary>
    private const int MaxConnections = 500;
    private const int MaxClients = 100;

    private static readonly ParkServerOptions OpenPark = new() { IsOpen = true, Port = 0, StrangersPerAddress = int.MaxValue };

    /// <summary>This machine's address on its network. Clients that connect to it count as coming from other computers.</summary>
    private static readonly string ExternalAddress = ParkListenerTests.GetExternalAddress() ?? "127.0.0.1";

    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(false, false)]
    public async Task Players_can_still_enter_when_there_are_many_idle_connections(bool isBehindTunnel, bool wantsContent)
    {
        var content = Directory.CreateTempSubdirectory().FullName;
        // DownloadFile recognises the end of an answer by this single 1, so the two must match.
        File.WriteAllText(Path.Combine(content, "Version.txt"), "1");
        await using var host = await ParkListenerTests.StartListener(
            OpenPark with { ContentFolder = content });
        var address = isBehindTunnel ? "127.0.0.1" : ExternalAddress;
        using var friend = await LogIn(address, host.Port, "阿星");
        var states = new List<NetworkState>();
        friend.StateChanged += states.Add;

        using var download = new TcpClient(address, host.ContentPort);
        var idleConnections = new List<TcpClient>();
        for (var i = 0; i < MaxConnections + 20; i++)
        {
            // Runs at 0, 100 and so on up to 500, which keeps the old download connection in use.
            if (i % 100 == 0) await DownloadFile(download);
            // New connections are only closed after two seconds.
            if (i == MaxConnections - 20) await Task.Delay(TimeSpan.FromSeconds(2.1));
            idleConnections.Add(new TcpClient(address, wantsContent ? host.ContentPort : host.Port));
        }
        // Only idle connections may be closed, so this download must still work.
        await DownloadFile(download);
        // Check many of the oldest connections, because a busy server may not have accepted them in order.
        Assert.True(await Task.WhenAny(idleConnections.Take(100).Select(IsEventuallyClosed)).Unwrap().WaitAsync(TimeSpan.FromMinutes(1)));
        Assert.False(IsEventuallyClosed(idleConnections[^1]).IsCompleted);

        foreach (var at in new[] { address, "127.0.0.1" })
        {
            using (await LogIn(at, host.Port, "小月")) { }
            using var http = new HttpClient();
            Assert.Equal("1", await http.GetStringAsync($"http://{at}:{host.ContentPort}/Version.txt"));
        }
        var time = 0L;
        friend.Request<SCPing>("gateway.connector.ping", new CSPing(), reply => time = reply.ServerCurTime);
        await ParkListenerTests.WaitUntil(friend, () => time > 0);
        // The ping reply proves that the friend's connection works, and the empty list that no
        // state change was reported since login.
        Assert.Empty(states);
        foreach (var connection in idleConnections) connection.Dispose();
    }

    [Fact]
    public async Task New_connections_replace_the_oldest_ones_when_each_comes_from_another_address()
    {
        await using var host = await ParkListenerTests.StartListener(OpenPark with { MaxClients = 20 });
        var connections = new List<TcpClient>();
        for (var i = 0; i < 32; i++)
        {
            // Binding the local end gives each connection its own loopback source address; port 0
            // lets the system pick a free port.
            connections.Add(new TcpClient(new IPEndPoint(IPAddress.Parse($"127.0.1.{1 + i}"), 0)));
            await connections[i].ConnectAsync(IPAddress.Loopback, host.Port);
            // A busy server may not accept them in order.
            await Task.Delay(10);
        }
        // Task.WhenAny returns the task that finished first: one with a bool result if the server
        // closed the connection, or the plain delay if it stayed open for a second.
        var closed = await Task.WhenAll(connections.Select(
            connection => Task.WhenAny(IsEventuallyClosed(connection), Task.Delay(1000)))).WaitAsync(TimeSpan.FromMinutes(1));
        // 30 of the 32 connections stay open, and the two closed ones must be those made first.
        Assert.Equal([0, 1], closed.Index().Where(one => one.Item is Task<bool>).Select(one => one.Index));
        connections.ForEach(connection => connection.Dispose());
    }

    [Fact]
    public async Task Guest_is_told_that_the_park_is_full_while_the_owner_can_still_enter()
    {
        var options = OpenPark with { DataFolder = Directory.CreateTempSubdirectory().FullName };
        // The first server must be disposed before the second starts on the same folder, so that
        // 老友 has a saved account and counts as returning.
        await using (var yesterday = await ParkListenerTests.StartListener(options))
            using (await LogIn("127.0.0.1", yesterday.Port, "老友")) { }
        await using var host = await ParkListenerTests.StartListener(options);
        var players = await Task.WhenAll(Enumerable.Range(0, MaxClients).Select(i => LogIn("127.0.0.1", host.Port, $"客{i}")));

        using var latecomer = CreateLink();
        var (messages, states) = (new List<string>(), new List<NetworkState>());
        latecomer.SetHandler<SCGameMsgPush>("game.msg.push", push => messages.Add(push.Content));
        latecomer.StateChanged += states.Add;
        latecomer.Connect("127.0.0.1", host.Port);
        await ParkListenerTests.WaitUntil(latecomer, () => latecomer.IsConnected);
        // No reply handler, because the refusal arrives as a pushed message followed by a
        // disconnect.
        latecomer.Request<SCLogin>("gateway.connector.login", new CSLogin { Version = 25, Account = "迟到", Password = "secret" }, null);
        await ParkListenerTests.WaitUntil(latecomer, () => states.Count == 2);
        Assert.Equal([NetworkState.Connected, NetworkState.Disconnected], states);
        Assert.Contains("人太多", Assert.Single(messages));

        using (await LogIn("127.0.0.1", host.Port, "主人", host.Park.Get<ParkOwner>().ComputerKey))
            Assert.Equal(MaxClients + 1, host.Park.Players.Count);
        // In a full park, a returning player takes the place of a new one.
        messages.Clear();
        // Any of the guests may have to give way, so they all share one list, in which exactly one
        // message must turn up.
        foreach (var player in players) player.SetHandler<SCGameMsgPush>("game.msg.push", push => messages.Add(push.Content));
        using (await LogIn("127.0.0.1", host.Port, "老友")) { }
        // WaitUntil gets just one link, so the condition delivers the messages of all guests
        // itself.
        await ParkListenerTests.WaitUntil(players[0], () =>
        {
            foreach (var player in players) player.DeliverMessages();
            return messages.Count > 0;
        });
        Assert.Contains("人太多", Assert.Single(messages));
        foreach (var player in players) player.Dispose();
    }

    [Fact]
    public async Task Number_of_new_accounts_from_one_address_is_limited()
    {
        // Local clients do not count as coming from other computers, so the limit needs an
        // external address.
        if (ExternalAddress == "127.0.0.1") return;
        const int Lines = 70;
        await using var host = await ParkListenerTests.StartListener(OpenPark);
        using (await LogIn(ExternalAddress, host.Port, "阿星")) { }
        var (taken, refused) = (0, 0);
        for (var i = 0; i < Lines; i++)
        {
            using var line = CreateLink();
            line.Connect(ExternalAddress, host.Port);
            await ParkListenerTests.WaitUntil(line, () => line.IsConnected);
            // Five is as many accounts as one client may create, so refusals here come from the
            // limit for the address.
            for (var n = 0; n < 5; n++)
            {
                var login = new CSLogin { Version = 25, Account = $"客{i} {n}", Password = "secret" };
                line.Request<SCLogin>("gateway.connector.login", login, _ => taken++, (_, _) => refused++);
            }
            await ParkListenerTests.WaitUntil(line, () => taken + refused == (i + 1) * 5);
        }
        // Of 350 requests, at least 50 must be refused. 阿星 has taken one account before the count
        // starts.
        Assert.InRange(taken, 199, 300);
        using (await LogIn(ExternalAddress, host.Port, "阿星")) { }
    }

    [Fact]
    public async Task Client_keeps_its_slot_while_it_waits_for_a_new_account()
    {
        await using var host = await ParkListenerTests.StartListener(OpenPark);
        using var friend = await LogIn("127.0.0.1", host.Port, "阿星");
        // After these accounts, the server refuses to create another one for this client.
        for (var i = 0; i < 5; i++) await AskForAccount($"{i}");
        // From here on the client is connected without a player, like those that follow.
        friend.Request<SCLogin>("login.user.logout", new CSLogout(), null);
        var others = new List<GameLink>();
        for (var i = 0; i < MaxClients + 10; i++)
        {
            // Asking at every 20th connection keeps showing that the client is there, although
            // each request is refused.
            if (i % 20 == 0) Assert.Equal("OBE-011", await AskForAccount("小月"));
            var other = CreateLink();
            others.Add(other);
            other.Connect("127.0.0.1", host.Port);
            await ParkListenerTests.WaitUntil(other, () => other.IsConnected);
        }
        Assert.Equal("OBE-011", await AskForAccount("小月"));
        foreach (var other in others) other.Dispose();

        // Returns the error code of a refusal or an empty text on success; null means that no
        // answer has come yet.
        async Task<string> AskForAccount(string name)
        {
            string? error = null;
            friend.Request<SCLogin>(
                "gateway.connector.login", new CSLogin { Version = 25, Account = name, Password = "secret" }, _ => error = "",
                (code, _) => error = code);
            await ParkListenerTests.WaitUntil(friend, () => error is not null);
            return error!;
        }
    }

    [Fact]
    public async Task Players_wait_until_the_park_knows_its_owner()
    {
        var ownerIdentified = new TaskCompletionSource();
        await using var host = await ParkListenerTests.StartListener(OpenPark with { OwnerIdentified = ownerIdentified.Task });
        var login = LogIn("127.0.0.1", host.Port, "阿星");
        await Task.WhenAny(login, Task.Delay(300));
        Assert.False(login.IsCompleted);
        ownerIdentified.SetResult();
        (await login).Dispose();
    }

    /// <summary>Each client stays below its own memory limit, but together they use too much.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Memory_used_by_all_clients_from_one_address_is_limited(bool readsData)
    {
        await using var host = await ParkListenerTests.StartListener(OpenPark);
        using var honest = await LogIn("127.0.0.1", host.Port, "阿星");
        const int All = 46;
        // ToList makes the 45 logins happen now; the query would otherwise run only when crowd is
        // disposed.
        var crowd = Enumerable.Range(1, All - 1).Select(i => LogInWithoutConfirmingData(host.Port, $"贪{i}", readsData)).ToList();
        for (var i = 0; i < 1000 && host.Park.Players.Count < All; i++) await Task.Delay(10);

        // Five sounds of 716,800 bytes are about 3.6 MB per client, and about 165 MB for all 46.
        var large = new VoiceSound { Sound = ByteString.CopyFrom(new byte[700 << 10]) };
        for (var i = 0; i < 5; i++)
        {
            host.Park.Invoke(() =>
            {
                foreach (var player in host.Park.Players) player.Push("voice.room.sound", large);
            });
            await Task.Delay(100);
            honest.DeliverMessages();
        }
        for (var i = 0; i < 1000 && host.Park.Players.Count == All; i++) await Task.Delay(10);
        Assert.InRange(host.Park.Players.Count, 30, All - 1);
        Assert.Contains(host.Park.Players, player => player.Account.Name == "阿星");
        foreach (var client in crowd) client.Dispose();
    }

    /// <summary>
    /// A new folder per link gives each its own servers file, so that links share none.
    /// </summary>
    private static GameLink CreateLink() =>
        new(new TcpConnector(new KnownServers(Path.Combine(Directory.CreateTempSubdirectory().FullName, "servers"))), TimeProvider.System);

    /// <summary>
    /// The caller must dispose the returned link, which is connected and logged in.
    /// </summary>
    private static async Task<GameLink> LogIn(string address, int port, string name, string computerKey = "")
    {
        var link = CreateLink();
        var login = new CSLogin { Version = 25, Account = name, Password = "secret", NickName = name, ComputerKey = computerKey };
        var isIn = false;
        link.Connect(address, port);
        await ParkListenerTests.WaitUntil(link, () => link.IsConnected);
        link.Request<SCLogin>("gateway.connector.login", login, _ => isIn = true);
        await ParkListenerTests.WaitUntil(link, () => isIn);
        return link;
    }

    /// <summary>Downloads a file without an HTTP client, which would hide that the connection has been closed.</summary>
    private static async Task DownloadFile(TcpClient connection)
    {
        var stream = connection.GetStream();
        await stream.WriteAsync("GET /Version.txt HTTP/1.1\r\nHost: park\r\n\r\n"u8.ToArray());
        var (answer, piece) = ("", new byte[1000]);
        // TCP may split the answer, so pieces are added up until the blank line and the 1 are
        // there. A count of 0 means that the connection was closed, and fails the test rather than
        // looping for ever.
        while (!answer.EndsWith("\r\n\r\n1", StringComparison.Ordinal))
        {
            var count = await stream.ReadAsync(piece);
            Assert.NotEqual(0, count);
            answer += System.Text.Encoding.ASCII.GetString(piece, 0, count);
        }
    }

    /// <summary>
    /// Receiving 0 bytes is a normal close and a SocketException a reset. While the connection is
    /// open and silent the task stays pending, so callers that await it need their own time limit.
    /// </summary>
    private static async Task<bool> IsEventuallyClosed(TcpClient connection)
    {
        try
        {
            return await connection.Client.ReceiveAsync(new byte[1]) == 0;
        }
        catch (SocketException)
        {
            return true;
        }
    }

    /// <summary>Logs in a client that never confirms what it receives, so that the server has to keep the data in memory.</summary>
    private static TcpClient LogInWithoutConfirmingData(int port, string name, bool readsData)
    {
        var connection = new TcpClient("127.0.0.1", port);
        var stream = connection.GetStream();
        var login = FrameCodec.ToBytes(new Frame
        {
            Kind = Frame.Types.Kind.Request, Id = 1, Route = "gateway.connector.login",
            Body = new CSLogin { Version = 25, Account = name, Password = "secret", NickName = name }.ToByteString(),
        });
        // The server expects the handshake first, then the length of the frame in four bytes, then
        // the frame.
        stream.Write(new Handshake(Guid.NewGuid(), Handshake.Unknown).ToBytes());
        stream.Write(BitConverter.GetBytes(login.Length));
        stream.Write(login);
        // Reading empties the socket but confirms nothing in the game's protocol. Without it,
        // received data also piles up in the socket buffers until the server can send no more.
        if (readsData) _ = stream.CopyToAsync(Stream.Null);
        return connection;
    }
}
