using DefProto;
using Platform;
using Type = DefProto.Type;

namespace Server.Tests;

/// <summary>
/// Tests with players who keep buying things while their network fails again and again. Five seconds of a test stand for a minute in the
/// game.
/// </summary>
public class BadNetworkTests
{
    private const int Price = 99;
    private const int Wealth = 1_000_000;
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(0.5);
    private static readonly TimeSpan Minute = TimeSpan.FromSeconds(5);

    private static readonly (Action<BadNetwork> Begin, Action<BadNetwork> End)[] Gaps =
    [
        (road => road.IsSilent = true, road => road.IsSilent = false),
        (road => road.IsSilent = true, road =>
        {
            road.Cut(resets: true);
            road.IsSilent = false;
        }),
        (road => road.TurnsAway = true, road => road.TurnsAway = false),
        (road => road.Cut(), _ => { }),
        (road => road.Cut(resets: true), _ => { }),
        (road => road.Cut(far: false), _ => { }),
        (road => road.Cut(near: false), _ => { }),
        (road => road.Cut(resets: true, far: false), _ => { }),
        (road => road.Cut(resets: true, near: false), _ => { }),
    ];

    [Fact]
    public async Task Nobody_is_thrown_out_and_each_purchase_is_made_once()
    {
        await using var host = await ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = 0, Residents = 0 }, TestServer.LoadTables()));
        await Task.WhenAll(Enumerable.Range(0, 12).Select(PlayOnBadRoad).Append(PlayOnSlowRoad()));

        async Task PlayOnBadRoad(int number)
        {
            using var road = new BadNetwork(host.Port);
            await Play(host, road, $"玩家{number}", () => Spoil(road, new Random(number)));
        }

        // The first attempt to reconnect is so slow that the second one succeeds before it.
        async Task PlayOnSlowRoad()
        {
            using var road = new BadNetwork(host.Port) { Lateness = number => TimeSpan.FromSeconds(number == 2 ? 4 : 0) };
            await Play(host, road, "阿星", () => Fall(road));
        }
    }

    [Fact]
    public async Task Whoever_waits_for_the_way_to_open_tries_it_less_and_less_often()
    {
        await using var host = await ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = 0, Residents = 0 }, TestServer.LoadTables()));
        using var road = new BadNetwork(host.Port);
        using var link = new GameLink(new TcpConnector(new KnownServers("")) { Patience = Patience }, TimeProvider.System);
        link.Connect("127.0.0.1", road.Port);
        for (; !link.IsConnected || !road.IsOpen; link.Deliver()) await Task.Delay(10);

        road.TurnsAway = true;
        road.Cut();
        await Task.Delay(5000);
        Assert.InRange(road.Connections, 1, 50);
        // On a busy machine, even a few attempts can take longer.
        for (var i = 0; i < 3000 && road.Connections < 5; i++) await Task.Delay(10);
        Assert.InRange(road.Connections, 5, 50);
    }

    private static async Task Fall(BadNetwork road)
    {
        road.IsSilent = true;
        await Task.Delay(2000);
        road.IsSilent = false;
        await Task.Delay(5000);
    }

    private static async Task Spoil(BadNetwork road, Random random)
    {
        for (var end = DateTime.UtcNow + Minute; DateTime.UtcNow < end;)
        {
            await Task.Delay(random.Next(100, 500));
            var (begin, stop) = Gaps[random.Next(Gaps.Length)];
            begin(road);
            // In addition to the current problem, new connections are sometimes rejected.
            road.TurnsAway |= random.Next(2) == 0;
            await Task.Delay(random.Next(20, 1000));
            stop(road);
            road.TurnsAway = false;
        }
    }

    /// <summary>Buys things until the network problems are over, and checks that each purchase was made exactly once.</summary>
    private static async Task Play(ParkListener host, BadNetwork road, string name, Func<Task> begin)
    {
        using var link = new GameLink(new TcpConnector(new KnownServers("")) { Patience = Patience }, TimeProvider.System);
        var (states, answers) = (new List<NetworkState>(), new List<int>());
        link.StateChanged += states.Add;
        link.Connect("127.0.0.1", road.Port);
        await Until(() => link.IsConnected);
        var trouble = begin();
        var uid = 0L;
        link.Request<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = 25, Account = name, Password = "secret", NickName = name },
            login => uid = login.User.Uid);
        await Until(() => uid != 0);
        var player = host.Park.Find(uid)!;
        host.Park.Invoke(() => host.Park.Accounts.Change(player.Account, user => user.AddMoney(Money.Types.Type.GoldCoin, Wealth)));
        var gold = player.Account.Gold;

        var asked = 0;
        while (!trouble.IsCompleted)
        {
            var number = asked++;
            link.Request<SCGoodsBuy>(
                "room.goods.buy", new CSGoodsBuy { Type = Type.Erole, Id = 300005, Amount = 1 }, _ => answers.Add(number));
            await Task.Delay(20);
            link.Deliver();
        }
        await trouble;
        await Until(() => answers.Count >= asked || states.Count > 1);
        Assert.Equal([NetworkState.Connected], states);
        Assert.Equal(Enumerable.Range(0, asked), answers);
        Assert.Equal(gold - (long)asked * Price, player.Account.Gold);
        Assert.Same(player, host.Park.Find(uid));

        async Task Until(Func<bool> condition)
        {
            for (var i = 0; i < 3000 && !condition(); i++)
            {
                await Task.Delay(10);
                link.Deliver();
            }
            Assert.True(condition());
        }
    }
}
