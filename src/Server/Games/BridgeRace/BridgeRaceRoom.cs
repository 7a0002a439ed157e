using DefProto;
using Google.Protobuf;
using Tables;
using Bridge = DefProto.BridgeRace.Types.Bridge;
using Phase = DefProto.BridgeRace.Types.Phase;
using Record = DefProto.BridgeRace.Types.Player;

namespace Server;

/// <summary>One bridge race, from the start to the way back into the lobby.</summary>
public sealed partial class BridgeRaceRoom : GameRoom
{
    private const int TeamSize = 2;
    private const int BridgeLevels = 2;

    /// <summary>The height that one brick adds to a bridge.</summary>
    private const float BrickRise = 0.19f;

    private static readonly TimeSpan LongestRace = TimeSpan.FromMinutes(6);
    private static readonly TimeSpan LongestGoodbye = TimeSpan.FromSeconds(20);

    private readonly Dictionary<long, Racer> racers = [];
    private readonly List<BridgeTeam> teams = [];
    private readonly Dictionary<long, Bridge> bridges = [];
    private readonly HashSet<long> done = [];
    private Phase phase = Phase.Init;
    private Player? host;
    private long beginDeadline;
    private long endDeadline;
    private SCBridgeRaceEnd? result;

    private TableBridgeRace_Config Rules => Server.Tables.Get<TableBridgeRace_Config>()!.Rows[0];

    private IEnumerable<Player> HumanPlayers => Players.Where(player => player is not Resident);

    private bool IsRunning =>
        phase == Phase.Running && Clock.Milliseconds >= beginDeadline && (endDeadline == 0 || Clock.Milliseconds < endDeadline);

    protected override (string, IMessage)? Farewell => ("room.bridgerace.again_push", new SCBridgeRaceAgainPush { HouseId = -1 });

    internal void PutAtStart(Player player)
    {
        var number = racers.ContainsKey(player.Uid) ? racers.Keys.ToList().IndexOf(player.Uid) : Players.ToList().IndexOf(player);
        if (number < 0) return;
        var (from, to) = (Rules.SpawnZone![0], Rules.SpawnZone[1]);
        var share = (number + 0.5f) / Rules.ScenePlayerCount;
        player.Transform = new PlayerTransform
        {
            Position = new DefProto.Vector3 { X = from[0] + (to[0] - from[0]) * share, Z = (from[1] + to[1]) / 2 }
        };
        player.Scene?.Move(player);
    }

    /// <summary>Whoever has seen enough goes back; together, when nobody else is still looking.</summary>
    internal void Vote(Player player, bool wantsMore)
    {
        if (result is null || !Players.Contains(player)) return;
        if (done.Count == 0) After(LongestGoodbye, () => End());
        done.Add(player.Uid);
        if (HumanPlayers.All(guest => done.Contains(guest.Uid))) End();
    }

    /// <summary>The residents go on under the care of somebody whose line is better.</summary>
    internal void HandOver(Player silent)
    {
        if (host != silent || result is not null || HumanPlayers.All(guest => guest == silent)) return;
        ChooseSimulator(silent);
        Push("room.bridgerace.update_push", News());
    }

    protected override void Begin()
    {
        foreach (var player in Players) Enlist(player);
        while (racers.Count < Rules.ScenePlayerCount)
        {
            var other = Invite(racers.Values.Select(racer => racer.Person));
            Enlist(other);
            // The host's client takes them over at once, where it first sees them.
            PutAtStart(other);
            Server.Get<Scenes>().Enter(Scene, other);
        }
        ChooseSimulator();
        for (var level = 1; level <= BridgeLevels; level++)
            for (var number = 1; number <= Rules.BridgeAmountPerScene; number++)
                bridges.Add(
                    level * 10 + number,
                    new Bridge { Id = level * 10 + number, LevelId = level, NeedBricks = Rules.BuildBridgeWithBricksAmount });
        phase = Phase.Running;
        beginDeadline = Clock.Milliseconds + Rules.StartCountDown * 1000L;
        Furnish();
        Push("room.bridgerace.update_push", DescribeAll());
        TellRanks();
        After(LongestRace, Settle);
    }

    protected override void OnCame(Player player)
    {
        player.Push("room.bridgerace.update_push", DescribeAll());
        player.Push("room.bridgerace.rank_push", new SCBridgeRaceRankUpdate { Ranks = { Rank() } });
        if (result is not null) player.Push("room.bridgerace.end_push", result);
    }

    /// <summary>The team runs on with one less; the bots go on under somebody else's care.</summary>
    protected override void OnLeft(Player player)
    {
        var racer = racers.GetValueOrDefault(player.Uid);
        racer?.Record.IsOnline = 0;
        if (result is not null)
        {
            if (HumanPlayers.Any() && HumanPlayers.All(guest => done.Contains(guest.Uid))) End();
            return;
        }
        if (host == player) ChooseSimulator();
        var news = News();
        if (racer is not null) news.Players.Add(racer.Record);
        Push("room.bridgerace.update_push", news);
    }

    private void Enlist(Player player)
    {
        var team = racers.Count / TeamSize + 1;
        if (teams.Count < team) teams.Add(new BridgeTeam(team));
        var person = player.Describe();
        racers.Add(player.Uid, new Racer(player, new Record
        {
            Id = player.Uid,
            TeamId = team,
            Nickname = person.NickName,
            AvatarUrl = $"avatar:{person.Avatar}",
            IsAi = player is Resident ? 1 : 0,
            IsOnline = 1,
        }));
    }

    private void ChooseSimulator(Player? except = null)
    {
        host = HumanPlayers.FirstOrDefault(guest => guest != except);
        foreach (var racer in racers.Values)
            if (racer.Person is Resident) racer.Person.Keeper = host;
    }

    /// <summary>The racer, if the player's client is the one that moves them.</summary>
    private Racer? FindControlled(Player player, long racer) =>
        racers.GetValueOrDefault(racer) is { } found && (found.Person == player || found.Person.Keeper == player) ? found : null;

    /// <summary>How the race stands; what is new is added by the caller.</summary>
    private SCBridgeRaceUpdate News() =>
        new() { Phase = phase, HostPlayerUid = host?.Uid ?? 0, BeginDeadline = beginDeadline, EndDeadline = endDeadline };

    private SCBridgeRaceUpdate DescribeAll()
    {
        var all = News();
        all.Players.Add(racers.Values.Select(racer => racer.Record));
        all.Bridges.Add(bridges.Values);
        all.Bricks.Add(bricks.Values);
        all.Props.Add(doors.Values);
        all.Machines.Add(machines.Values.Where(machine => machine.Deadline < 0 || machine.Deadline > Clock.Milliseconds));
        return all;
    }
}
