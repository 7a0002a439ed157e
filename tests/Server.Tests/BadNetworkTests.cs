/*
 * Runs a park server in the test process and lets each GameLink client reach it through its own
 * BadNetwork, so that a failure hits one client's traffic without touching the others. One test
 * makes clients buy while a second task disturbs their network, then compares answers and gold
 * with the number of purchases. The other cuts a client off and counts its connection attempts.
 * Loops that wait for a reply have to keep calling DeliverMessages, because the callbacks depend
 * on it.
 */
using DefProto;
using Platform;
using Type = DefProto.Type;

namespace Server.Tests;

/// <summary>
/// Tests how clients cope when their network fails again and again. To save time, they reconnect twelve times faster than in the game.
/// </summary>
public class BadNetworkTests
{
    /// <summary>
    /// Has to match what item 300005 costs in the loaded tables, or the final gold check fails.
    /// </summary>
    private const int Price = 99;
    /// <summary>
    /// Enough for 10,101 purchases at 99 coins, far beyond the few hundred that fit in at one per
    /// 20 ms.
    /// </summary>
    private const int StartingCoins = 1_000_000;
    private static readonly TimeSpan ReconnectTimeout = TimeSpan.FromSeconds(0.5);
    private static readonly TimeSpan ProblemDuration = TimeSpan.FromSeconds(5);

    /// <summary>
    /// Each pair starts a problem and ends it. Cuts have nothing to undo, because a closed
    /// connection stays closed and the client must make a new one.
    /// </summary>
    private static readonly (Action<BadNetwork> Begin, Action<BadNetwork> End)[] NetworkProblems =
    [
        (road => road.IsSilent = true, road => road.IsSilent = false),
        (road => road.IsSilent = true, road =>
        {
            // Cutting before the silence ends keeps pieces held in ForwardData from slipping
            // through afterwards.
            road.CutConnections(withReset: true);
            road.IsSilent = false;
        }),
        (road => road.RejectsConnections = true, road => road.RejectsConnections = false),
        (road => road.CutConnections(), _ => { }),
        (road => road.CutConnections(withReset: true), _ => { }),
        (road => road.CutConnections(serverSide: false), _ => { }),
        (road => road.CutConnections(clientSide: false), _ => { }),
        (road => road.CutConnections(withReset: true, serverSide: false), _ => { }),
        (road => road.CutConnections(withReset: true, clientSide: false), _ => { }),
    ];

    private static readonly ParkServerOptions OpenPark =
        new() { IsOpen = true, Port = 0, ContentPort = 0, Residents = 0, StrangersPerAddress = int.MaxValue };

    [Fact]
    public async Task Players_stay_connected_and_pay_once_per_purchase_on_a_bad_network()
    {
        await using var host = await ParkListener.Start(new ParkServer(OpenPark, TestServer.LoadTables()));
        await Task.WhenAll(Enumerable.Range(0, 12).Select(PlayOnBadNetwork).Append(PlayOnSlowNetwork()));

        async Task PlayOnBadNetwork(int number)
        {
            using var network = new BadNetwork(host.Port);
            await BuyDuringProblems(host, network, $"玩家{number}", () => CauseProblems(network, new Random(number)));
        }

        // The first attempt to reconnect is so slow that the second one succeeds first.
        async Task PlayOnSlowNetwork()
        {
            using var network = new BadNetwork(host.Port) { GetFirstDelay = number => TimeSpan.FromSeconds(number == 2 ? 4 : 0) };
            await BuyDuringProblems(host, network, "阿星", () => InterruptOnce(network));
        }
    }

    [Fact]
    public async Task Client_tries_to_reconnect_less_and_less_often()
    {
        await using var host = await ParkListener.Start(new ParkServer(OpenPark, TestServer.LoadTables()));
        using var network = new BadNetwork(host.Port);
        using var link = new GameLink(new TcpConnector(new KnownServers("")) { MaxSilence = ReconnectTimeout }, TimeProvider.System);
        link.Connect("127.0.0.1", network.Port);
        // BadNetwork lists a connection only after reaching the server, and CutConnections misses
        // one that is not listed yet.
        for (; !link.IsConnected || !network.IsOpen; link.DeliverMessages()) await Task.Delay(10);

        // Rejecting first leaves no gap in which the client could reconnect for good.
        network.RejectsConnections = true;
        network.CutConnections();
        await Task.Delay(5000);
        Assert.InRange(network.ConnectionCount, 1, 50);
        // Wait for the fifth connection attempt, which may come late on a busy machine.
        for (var i = 0; i < 3000 && network.ConnectionCount < 5; i++) await Task.Delay(10);
        Assert.InRange(network.ConnectionCount, 5, 50);
    }

    private static async Task InterruptOnce(BadNetwork network)
    {
        network.IsSilent = true;
        await Task.Delay(2000);
        network.IsSilent = false;
        // Data of connection 2 held during the silence goes out 4 s after it ends, which leaves
        // about 1 s of purchases after the late arrival.
        await Task.Delay(5000);
    }

    private static async Task CauseProblems(BadNetwork network, Random random)
    {
        for (var end = DateTime.UtcNow + ProblemDuration; DateTime.UtcNow < end;)
        {
            await Task.Delay(random.Next(100, 500));
            var (begin, stop) = NetworkProblems[random.Next(NetworkProblems.Length)];
            begin(network);
            // Half the time, reconnecting fails as well until the problem ends. The |= keeps a
            // rejection that begin has set.
            network.RejectsConnections |= random.Next(2) == 0;
            await Task.Delay(random.Next(20, 1000));
            stop(network);
            network.RejectsConnections = false;
        }
    }

    /// <summary>Buys things until the network problems are over, and checks that each purchase was made exactly once.</summary>
    private static async Task BuyDuringProblems(ParkListener listener, BadNetwork network, string playerName, Func<Task> causeProblems)
    {
        using var link = new GameLink(new TcpConnector(new KnownServers("")) { MaxSilence = ReconnectTimeout }, TimeProvider.System);
        var (states, answers) = (new List<NetworkState>(), new List<int>());
        link.StateChanged += states.Add;
        link.Connect("127.0.0.1", network.Port);
        await WaitUntil(() => link.IsConnected);
        // Not awaited, so that login and purchases already run into the problems.
        var problems = causeProblems();
        var uid = 0L;
        link.Request<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = 25, Account = playerName, Password = "secret", NickName = playerName },
            login => uid = login.User.Uid);
        await WaitUntil(() => uid != 0);
        var player = listener.Park.Find(uid)!;
        listener.Park.Invoke(
            () => listener.Park.Accounts.Change(player.Account, user => user.AddMoney(Money.Types.Type.GoldCoin, StartingCoins)));
        var gold = player.Account.Gold;

        var purchases = 0;
        while (!problems.IsCompleted)
        {
            // A copy per round, because the callback would otherwise see the later value of
            // purchases.
            var number = purchases++;
            link.Request<SCGoodsBuy>(
                "room.goods.buy", new CSGoodsBuy { Type = Type.Erole, Id = 300005, Amount = 1 }, _ => answers.Add(number));
            await Task.Delay(20);
            link.DeliverMessages();
        }
        await problems;
        // A second state means the connection was lost, so stop waiting and let the next check
        // report it.
        await WaitUntil(() => answers.Count >= purchases || states.Count > 1);
        Assert.Equal([NetworkState.Connected], states);
        // Finds lost, repeated and reordered answers: three purchases must give exactly 0, 1, 2.
        Assert.Equal(Enumerable.Range(0, purchases), answers);
        // Answers alone would not reveal a double charge. 200 purchases must cost 19,800.
        Assert.Equal(gold - (long)purchases * Price, player.Account.Gold);
        Assert.Same(player, listener.Park.Find(uid));

        async Task WaitUntil(Func<bool> condition)
        {
            for (var i = 0; i < 3000 && !condition(); i++)
            {
                await Task.Delay(10);
                link.DeliverMessages();
            }
            Assert.True(condition());
        }
    }
}
