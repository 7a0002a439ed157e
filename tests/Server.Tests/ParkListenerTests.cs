/*
 * Starts park servers on ports of this machine and reaches them with raw sockets, HTTP clients,
 * TLS streams and the game's GameLink, to check downloads, rules of entry, certificates and
 * recovery from network failures. StartListener builds the server for a test, TryConnect makes one
 * complete connection attempt and returns its outcome, and WaitUntil drives a link that a test
 * holds itself. Both of these call DeliverMessages again and again, because a test has to drive
 * its link while it waits for answers. Tests that restart a park dispose the first listener before
 * they use its data or port again.
 */
using System.Diagnostics;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Security;
using System.Net.Sockets;
using DefProto;
using Platform;

namespace Server.Tests;

/// <summary>Tests connections to a park server over real ports of this machine.</summary>
public class ParkListenerTests
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so each row of a theory starts
    /// with an empty folder and shares no certificate or database with another.
    /// </summary>
    private readonly string folder = Directory.CreateTempSubdirectory().FullName;

    [Fact]
    public async Task Only_files_in_the_content_folder_can_be_downloaded()
    {
        var content = Directory.CreateDirectory(Path.Combine(folder, "content")).FullName;
        File.WriteAllText(Path.Combine(content, "Version.txt"), "1");
        // This file lies beside the content folder, one level up, where "../secret.txt" would lead
        // if the server followed it.
        File.WriteAllText(Path.Combine(folder, "secret.txt"), "secret");
        await using var host = await StartListener(new ParkServerOptions { ContentFolder = content, Port = 0 });
        using var http = new HttpClient();
        // The second port is for earlier versions of the game.
        foreach (var port in new[] { host.Port, host.ContentPort })
            Assert.Equal("1", await http.GetStringAsync($"http://127.0.0.1:{port}/Version.txt"));

        // The same step upwards is written in four ways: plainly, with encoded dots, with an
        // encoded slash, and with encoded backslashes. The last decodes to x/..\..\secret.txt,
        // which leaves the content folder only where a backslash separates folders, as on Windows.
        foreach (var path in new[] { "../secret.txt", "%2e%2e/secret.txt", "..%2fsecret.txt", "x/..%5c..%5csecret.txt" })
        {
            // Send the request without an HTTP client, which would correct the path.
            using var line = new TcpClient();
            await line.ConnectAsync(IPAddress.Loopback, host.ContentPort);
            var stream = line.GetStream();
            await stream.WriteAsync(
                System.Text.Encoding.ASCII.GetBytes($"GET /{path} HTTP/1.1\r\nHost: park\r\nConnection: close\r\n\r\n"));
            // Reading to the end works because the request asks the server to close the connection
            // after its answer.
            var answer = await new StreamReader(stream).ReadToEndAsync();
            // The prefix accepts any status from 400 to 409, so the server may call the path
            // either malformed or not found.
            Assert.StartsWith("HTTP/1.1 40", answer);
        }
    }

    [Fact]
    public async Task Downloads_leave_most_of_the_hosts_upload_free()
    {
        var content = new byte[300_000];
        Random.Shared.NextBytes(content);
        File.WriteAllBytes(Path.Combine(folder, "park.bdl"), content);
        await using var host = await StartListener(new ParkServerOptions { ContentFolder = folder, Port = 0 });
        using var http = new HttpClient();
        var watch = Stopwatch.StartNew();
        // Both downloads run at the same time and carry 600,000 bytes together. Taking more than
        // 0.45 seconds means that their combined rate stays below about 1.33 million bytes a
        // second. Without a limit, a loopback connection would be far quicker.
        var downloads = await Task.WhenAll(
            Enumerable.Range(0, 2).Select(_ => http.GetByteArrayAsync($"http://127.0.0.1:{host.Port}/park.bdl")));
        Assert.All(downloads, download => Assert.Equal(content, download));
        Assert.True(watch.Elapsed.TotalSeconds > 0.45, $"{watch.Elapsed}");
    }

    [Fact]
    public async Task Visitor_gets_the_list_of_content_at_once_while_many_others_download_large_files()
    {
        File.WriteAllBytes(Path.Combine(folder, "park.bdl"), new byte[10_000_000]);
        File.WriteAllText(Path.Combine(folder, "Version.txt"), "1");
        await using var host = await StartListener(new ParkServerOptions { ContentFolder = folder, Port = 0 });
        var others = new List<TcpClient>();
        for (var i = 1; i <= 100; i++)
        {
            others.Add(new TcpClient(new IPEndPoint(IPAddress.Parse($"127.0.1.{i}"), 0)));
            await others[^1].ConnectAsync(IPAddress.Loopback, host.Port);
            // The answers are never read, so these downloads stay unfinished while the small file
            // is requested.
            await others[^1].GetStream().WriteAsync("GET /park.bdl HTTP/1.1\r\nHost: park\r\n\r\n"u8.ToArray());
        }
        // The timeout is the actual check of speed: a slower answer makes GetStringAsync throw,
        // which fails the test.
        using var http = new HttpClient { Timeout = TimeSpan.FromSeconds(1) };
        Assert.Equal("1", await http.GetStringAsync($"http://127.0.0.1:{host.Port}/Version.txt"));
        others.ForEach(other => other.Dispose());
    }

    [Fact]
    public async Task Player_can_reach_a_park_on_their_own_machine_by_any_local_address()
    {
        await using var host = await StartListener(new ParkServerOptions { IsOpen = true, Port = 0 });
        // Many systems use the second address for the machine's own name.
        foreach (var address in new[] { "127.0.0.1", "127.0.1.1" })
            Assert.Equal(("Connected", ""), await TryConnect(new KnownServers(""), address, host.Port));
    }

    /// <summary>Guests who come through a tunnel seem to be on the park's own machine, but must not enter a closed park.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Guest_can_enter_through_a_tunnel_only_when_the_park_is_open(bool isOpen)
    {
        await using var host = await StartListener(new ParkServerOptions { IsOpen = isOpen, Port = 0 });
        // The key is read from the running park, so the test can send it whole, damaged or not at
        // all.
        var key = host.Park.Get<ParkOwner>().ComputerKey;
        foreach (var isEncrypted in new[] { false, true })
        {
            var connector = new TcpConnector(new KnownServers("")) { ChecksLocalServers = () => isEncrypted };
            // The second guest sends the key without its first character, so a nearly correct key
            // must count no more than none. In a closed park only the third, with the whole key,
            // may enter.
            foreach (var (name, sentKey, canEnter) in new[] { ("客人", "", isOpen), ("骗子", key[1..], isOpen), ("室友", key, true) })
            {
                using var link = new GameLink(connector, TimeProvider.System);
                var answer = "";
                link.Connect("127.0.0.1", host.Port);
                // Even a guest who will be refused gets a connection first. The refusal comes as
                // the error code of the login request.
                await WaitUntil(link, () => link.IsConnected);
                link.Request<SCLogin>(
                    "gateway.connector.login",
                    new CSLogin { Version = 25, Account = name, Password = "secret", ClientType = "fennik", ComputerKey = sentKey },
                    _ => answer = "welcome", (code, _) => answer = code);
                await WaitUntil(link, () => answer.Length > 0);
                Assert.Equal(canEnter ? "welcome" : "OBE-015", answer);
                // The host app's type counts only for players on this machine.
                if (!canEnter) continue;
                // The second round logs in with the same names again, and Single fails if that
                // leaves two players with one name.
                var player = host.Park.Players.Single(player => player.Account.Name == name);
                Assert.Equal(sentKey == key ? "fennik" : "", player.ClientType);
            }
            // The fingerprint must match in the closed park as well as in the open one.
            if (isEncrypted) Assert.Equal(KnownServers.GetFingerprint(host.Certificate!), connector.CertificateFingerprint);
        }

        // This is an ordinary TLS client that accepts any certificate. Its handshake must succeed
        // in an open park and fail in a closed one, so a recorded exception is expected exactly
        // when isOpen is false.
        using var tunnel = new TcpClient("127.0.0.1", host.Port);
        await using var guest = new SslStream(tunnel.GetStream(), false, (_, _, _, _) => true);
        var entry = await Record.ExceptionAsync(() => guest.AuthenticateAsClientAsync("park.example"));
        Assert.Equal(isOpen, entry is null);
    }

    /// <summary>A friend's park may be a copy of the player's own, with the same certificate.</summary>
    [Fact]
    public async Task Parks_with_the_same_certificate_are_told_apart()
    {
        var (own, copy) = (Directory.CreateDirectory(Path.Combine(folder, "own")), Directory.CreateDirectory(Path.Combine(folder, "copy")));
        // Opening and disposing the park once leaves a park.db with its certificate in the folder.
        // It is copied before either park runs, so both then start from the same data.
        await (await Open(own)).DisposeAsync();
        File.Copy(Path.Combine(own.FullName, "park.db"), Path.Combine(copy.FullName, "park.db"));
        await using var home = await Open(own);
        await using var friend = await Open(copy);
        Assert.Equal(home.Certificate, friend.Certificate);

        // Each park is reached in turn. As the certificates are equal, only the test key can show
        // which one is at the other end: the park that was reached reports it, and the other must
        // not.
        foreach (var (reached, other) in new[] { (home, friend), (friend, home) })
        {
            using var tunnel = new TcpClient("127.0.0.1", reached.Port);
            await using var line = new SslStream(tunnel.GetStream(), false, (_, _, _, _) => true);
            await line.AuthenticateAsClientAsync("park.example");
            var key = await TcpConnector.SendTestKey(line, default);
            Assert.Equal((true, false), (reached.HasReceivedUnknownKey(key), other.HasReceivedUnknownKey(key)));
        }

        static Task<ParkListener> Open(DirectoryInfo data) =>
            StartListener(new ParkServerOptions { IsOpen = true, Port = 0, DataFolder = data.FullName });
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Player_from_another_machine_connects_only_to_a_known_server(bool canWrite)
    {
        // Skip this test on a machine without a network, because it has no external address.
        if (GetExternalAddress() is not { } address) return;
        // A file in place of the folder makes it impossible to save the list of servers. The
        // expectations below are the same for both rows, so one KnownServers object must also
        // remember a certificate that it can't write to disk.
        if (!canWrite) File.WriteAllText(Path.Combine(folder, "known"), "no folder");
        var servers = new KnownServers(Path.Combine(folder, "known", "servers"));
        var port = 0;
        var certificate = Path.Combine(folder, "park", "server.pfx");
        // The first round creates the park and the second restarts it with the same data. The
        // third starts with a damaged certificate file, and the fourth checks what that left
        // behind. The player must get in each time without being asked to trust a new server.
        for (var round = 0; round < 4; round++)
        {
            if (round == 2) File.WriteAllText(certificate, "damaged");
            if (round == 3) Assert.Single(Directory.GetFiles(Path.GetDirectoryName(certificate)!, "server.pfx.*"));
            await using var host = await StartListener(
                new ParkServerOptions { IsOpen = true, Port = port, DataFolder = Path.Combine(folder, "park") });
            // The first round lets the system choose a port. Later rounds reuse it, because the
            // player has to find the park at the same address.
            port = host.Port;
            Assert.Equal(("Connected", ""), await TryConnect(servers, address, port));
            // The owner is told when the server has replaced a damaged certificate.
            Assert.Equal(round == 2, host.Park.Accounts.StorageReport is not null);
        }

        // From now on, another server answers at the same address.
        await using var other = await StartListener(new ParkServerOptions { IsOpen = true, Port = port });
        // This server has no data folder in common with the first, so it shows a different
        // certificate at a known address and must be refused.
        var (state, failure) = await TryConnect(servers, address, port);
        Assert.Equal("FailToConnect", state);
        Assert.Contains("certificate has changed", failure);
        Assert.Equal(("Connected", ""), await TryConnect(servers, address, port, trustNewServer: true));
        // Trust given once has to last: this attempt no longer passes trustNewServer.
        Assert.Equal(("Connected", ""), await TryConnect(servers, address, port));
    }

    [Fact]
    public async Task Saved_certificate_is_kept_when_it_cannot_be_read()
    {
        var options = new ParkServerOptions { IsOpen = true, Port = 0, DataFolder = folder };
        await (await StartListener(options)).DisposeAsync();
        byte[] unreadable = [1, 2, 3];
        // The block disposes this park before the listener opens the same data folder again. It
        // replaces the saved certificate with three bytes that can't be read as one.
        using (var park = new ParkServer(options, TestServer.LoadTables()))
            park.Invoke(() => park.Accounts.Save(AccountStore.ParkUid, "certificate", new { Bytes = unreadable }));
        // The expected text is the Chinese word for certificate.
        Assert.Contains("证书", (await Assert.ThrowsAsync<InvalidOperationException>(() => StartListener(options))).Message);

        // The owner can still play in the closed park.
        await using var closed = await StartListener(options with { IsOpen = false });
        Assert.Null(closed.Certificate);
        // Opening still fails here, which shows that neither start has put a new certificate in
        // place of the unreadable one.
        await Assert.ThrowsAsync<InvalidOperationException>(closed.OpenToOtherComputers);
    }

    [Fact]
    public async Task Connection_fails_when_the_server_hangs_up_without_an_answer()
    {
        using var other = new TcpListener(IPAddress.Loopback, 0);
        other.Start();
        // The task isn't awaited, because it accepts guests until the listener is disposed at the
        // end of the test.
        _ = HangUp();
        var (state, failure) = await TryConnect(new KnownServers(""), "127.0.0.1", ((IPEndPoint)other.LocalEndpoint).Port);
        Assert.Equal("FailToConnect", state);
        Assert.Contains("doesn't answer", failure);

        async Task HangUp()
        {
            while (true)
            {
                using var guest = await other.AcceptTcpClientAsync();
                // Waiting for the guest's first bytes means the connection is closed after the
                // client has begun to speak, not before.
                _ = await guest.GetStream().ReadAsync(new byte[4]);
            }
        }
    }

    [Fact]
    public async Task Player_stays_connected_when_the_park_is_opened_to_friends()
    {
        await using var host = await StartListener(new ParkServerOptions { Port = 0 });
        var servers = new KnownServers(Path.Combine(folder, "servers"));
        using var link = new GameLink(new TcpConnector(servers), TimeProvider.System);
        var (states, answers) = (new List<NetworkState>(), 0);
        link.StateChanged += states.Add;
        link.Connect("127.0.0.1", host.Port);
        await Ping();
        Assert.Null(host.Park.OpenPort);
        // Without a network the loopback address stands in, and the check that a closed park can't
        // be reached from outside is left out.
        var outside = GetExternalAddress() ?? "127.0.0.1";
        if (outside != "127.0.0.1") Assert.Equal("FailToConnect", (await TryConnect(servers, outside, host.Port)).State);

        await host.OpenToOtherComputers();
        await Ping();
        // A single entry in the list shows that the link never reported a break while the park was
        // being opened, and the second ping shows that it still carries messages.
        Assert.Equal([NetworkState.Connected], states);
        Assert.Equal(host.Port, host.Park.OpenPort);
        foreach (var address in new[] { "127.0.0.1", outside })
            Assert.Equal(("Connected", ""), await TryConnect(servers, address, host.Port));

        async Task Ping()
        {
            // The count is taken before the request, so the wait ends only with an answer that
            // arrives after this call began.
            var before = answers;
            await WaitUntil(link, () => link.IsConnected);
            link.Request<SCPing>("gateway.connector.ping", new CSPing(), _ => answers++);
            await WaitUntil(link, () => answers > before);
        }
    }

    [Fact]
    public async Task No_message_is_lost_when_the_network_fails_for_a_moment()
    {
        await using var host = await StartListener(new ParkServerOptions { IsOpen = true, Port = 0 });
        using var network = new TcpListener(IPAddress.Loopback, 0);
        network.Start();
        // The gap stands for the state of the network: a completed task means that it works, and
        // an uncompleted one that it has failed. Each new object also marks a new period, by which
        // ForwardData recognizes connections from before the failure.
        var gap = new TaskCompletionSource();
        gap.SetResult();
        _ = AcceptConnections();

        // The five pings below are spread over about a second, more than three times this limit on
        // silence, so the failure lasts long enough for the link to give up its old connection.
        using var link = new GameLink(
            new TcpConnector(new KnownServers("")) { MaxSilence = TimeSpan.FromSeconds(0.3) }, TimeProvider.System);
        var (states, answers) = (new List<NetworkState>(), new List<int>());
        link.StateChanged += states.Add;
        link.Connect("127.0.0.1", ((IPEndPoint)network.LocalEndpoint).Port);
        await WaitUntil(link, () => link.IsConnected);
        link.Request<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = 25, Account = "阿星", Password = "secret", NickName = "阿星" },
            _ => answers.Add(0));
        await WaitUntil(link, () => answers.Count == 1);
        var player = host.Park.Players.Single();

        // From here on, forwarding on the existing connection stops with the next data it reads,
        // and new connections wait in AcceptConnections until the gap is completed.
        gap = new TaskCompletionSource();
        for (var i = 1; i <= 5; i++)
        {
            // The callbacks run later and need their own copy. A for loop has one variable for all
            // its rounds, so capturing i would add 6 five times.
            var number = i;
            link.Request<SCPing>("gateway.connector.ping", new CSPing(), _ => answers.Add(number));
            await Task.Delay(200);
        }
        Assert.Equal([0], answers);
        gap.SetResult();
        await WaitUntil(link, () => answers.Count == 6);
        // Each ping must be answered once and in the order sent, although all were sent while
        // nothing was forwarded.
        Assert.Equal([0, 1, 2, 3, 4, 5], answers);
        Assert.Equal([NetworkState.Connected], states);
        // Being the same object, the player has kept their session and wasn't logged in anew.
        Assert.Same(player, host.Park.Players.Single());

        // Forwards connections to the park. When the network fails, data in transit is lost.
        async Task AcceptConnections()
        {
            while (true)
            {
                var near = await network.AcceptTcpClientAsync();
                // A connection made during the failure is accepted but gets no data through until
                // the network is back.
                await gap.Task;
                var far = new TcpClient();
                await far.ConnectAsync(IPAddress.Loopback, host.Port);
                _ = ForwardData(near.GetStream(), far.GetStream(), gap);
                _ = ForwardData(far.GetStream(), near.GetStream(), gap);
            }
        }

        async Task ForwardData(Stream from, Stream to, TaskCompletionSource before)
        {
            // The gap is compared after the read, so data that arrives once the failure has begun
            // is dropped instead of passed on. The loop also ends when the sender closes its side,
            // as the read then returns 0.
            var bytes = new byte[4096];
            while (await from.ReadAsync(bytes) is > 0 and var count && gap == before) await to.WriteAsync(bytes.AsMemory(0, count));
        }
    }

    /// <summary>
    /// Polls up to 1000 times with pauses of 10 ms, so a condition that never holds fails the test
    /// after ten seconds or a little more. The condition is tested before each pause, so one that
    /// already holds delivers no messages.
    /// </summary>
    internal static async Task WaitUntil(GameLink link, Func<bool> condition)
    {
        for (var i = 0; i < 1000 && !condition(); i++)
        {
            await Task.Delay(10);
            link.DeliverMessages();
        }
        Assert.True(condition());
    }

    /// <summary>
    /// Sets the content port to 0 so that the system picks a free one, which lets several parks run
    /// side by side. The main port stays as the caller chose it, since some tests need the same one
    /// again.
    /// </summary>
    internal static Task<ParkListener> StartListener(ParkServerOptions options) =>
        ParkListener.Start(new ParkServer(options with { ContentPort = 0, Port = options.Port }, TestServer.LoadTables()));

    /// <summary>Returns this machine's address on its network, or null if it has none.</summary>
    internal static string? GetExternalAddress() => NetworkInterface.GetAllNetworkInterfaces()
        .SelectMany(network => network.GetIPProperties().UnicastAddresses)
        .Select(unicast => unicast.Address)
        .FirstOrDefault(address => address.AddressFamily == AddressFamily.InterNetwork && !IPAddress.IsLoopback(address))?.ToString();

    /// <summary>
    /// Connects once and returns the last state reported, with the text of the connection problem
    /// or an empty text. With trustNewServer, a changed certificate is accepted and the connection
    /// tried a second time.
    /// </summary>
    internal static async Task<(string State, string Failure)> TryConnect(
        KnownServers servers, string host, int port, bool trustNewServer = false)
    {
        var connector = new TcpConnector(servers);
        using var link = new GameLink(connector, TimeProvider.System);
        var (state, time) = ("", 0L);
        link.StateChanged += now =>
        {
            // Clearing the flag limits this to one retry. Returning before the state is stored
            // keeps it empty, so the loop below goes on waiting for the second attempt instead of
            // taking the first refusal as the result.
            if (trustNewServer && link.ConnectionProblem is ServerChangedException changed)
            {
                trustNewServer = false;
                changed.TrustNewCertificate();
                link.Connect(host, port);
                return;
            }
            state = now.ToString();
            link.Request<SCPing>("gateway.connector.ping", new CSPing(), reply => time = reply.ServerCurTime);
        };
        link.Connect(host, port);
        // The pattern covers both texts, so the loop runs while the state is empty or Connected
        // and no server time has arrived. It ends early on any other state, such as FailToConnect,
        // or on the answer to the ping.
        for (var i = 0; i < 1000 && time == 0 && state is "" or "Connected" && time == 0; i++)
        {
            await Task.Delay(10);
            link.DeliverMessages();
        }
        if (state != "Connected") return (state, link.ConnectionProblem?.Message ?? "");
        // A park on this machine counts as the same server, whichever address the player has entered.
        Assert.Equal($"127.0.0.1:{port}", connector.ServerIdentity);
        return (state, "");
    }
}
