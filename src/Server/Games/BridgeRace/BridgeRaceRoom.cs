using DefProto;
using Google.Protobuf;
using Tables;
using Bridge = DefProto.BridgeRace.Types.Bridge;
using Phase = DefProto.BridgeRace.Types.Phase;
using Record = DefProto.BridgeRace.Types.Player;

namespace Server;

/// <summary>One round of the bridge race, from the countdown until the players return to the lobby.</summary>
public sealed partial class BridgeRaceRoom : GameRoom
{
    private const int TeamSize = 2;
    private const int BridgeLevels = 2;

    /// <summary>Height that each brick adds to a bridge, in units.</summary>
    private const float BrickRise = 0.19f;

    private static readonly TimeSpan LongestRace = TimeSpan.FromMinutes(6);
    private static readonly TimeSpan LongestGoodbye = TimeSpan.FromSeconds(20);

    private readonly Dictionary<long, Racer> racers = [];
    private readonly List<BridgeTeam> teams = [];
    private readonly Dictionary<long, Bridge> bridges = [];
    private readonly HashSet<long> playersDone = [];
    private Phase phase = Phase.Init;
    private Player? simulator;
    private long beginDeadline;
    private long endDeadline;
    private SCBridgeRaceEnd? result;

    private TableBridgeRace_Config Rules => Server.Tables.Get<TableBridgeRace_Config>()!.Rows[0];

    private bool IsRunning =>
        phase == Phase.Running && Clock.Milliseconds >= beginDeadline && (endDeadline == 0 || Clock.Milliseconds < endDeadline);

    protected override (string, IMessage)? ReturnToLobbyPush => ("room.bridgerace.again_push", new SCBridgeRaceAgainPush { HouseId = -1 });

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
        player.Scene?.MarkMoved(player);
    }

    /// <summary>Records that a player has closed the result window. When all have done so, everyone returns to the lobby.</summary>
    internal void OnResultClosed(Player player, bool wantsRematch)
    {
        if (result is null || !Players.Contains(player)) return;
        if (playersDone.Count == 0) RunAfter(LongestGoodbye, () => End());
        playersDone.Add(player.Uid);
        if (HumanPlayers.All(human => playersDone.Contains(human.Uid))) End();
    }

    /// <summary>Lets another player's client move the residents if the current one doesn't respond.</summary>
    internal void ReplaceSimulator(Player silentPlayer)
    {
        if (simulator != silentPlayer || result is not null || HumanPlayers.All(human => human == silentPlayer)) return;
        ChooseSimulator(silentPlayer);
        Push("room.bridgerace.update_push", CreateUpdate());
    }

    protected override void Begin()
    {
        foreach (var player in Players) AddRacer(player);
        while (racers.Count < Rules.ScenePlayerCount)
        {
            var resident = AddExtraResident(racers.Values.Select(racer => racer.Person));
            AddRacer(resident);
            // Place the resident before they enter the scene, because a player's client starts to move them as soon as they appear.
            PutAtStart(resident);
            Server.Get<Scenes>().Enter(Scene, resident);
        }
        ChooseSimulator();
        for (var level = 1; level <= BridgeLevels; level++)
            for (var number = 1; number <= Rules.BridgeAmountPerScene; number++)
                bridges.Add(
                    level * 10 + number,
                    new Bridge { Id = level * 10 + number, LevelId = level, NeedBricks = Rules.BuildBridgeWithBricksAmount });
        phase = Phase.Running;
        beginDeadline = Clock.Milliseconds + Rules.StartCountDown * 1000L;
        SetUpCourse();
        Push("room.bridgerace.update_push", CreateFullUpdate());
        PushRanks();
        RunAfter(LongestRace, EndRace);
    }

    protected override void OnJoined(Player player)
    {
        player.Push("room.bridgerace.update_push", CreateFullUpdate());
        player.Push("room.bridgerace.rank_push", new SCBridgeRaceRankUpdate { Ranks = { RankTeams() } });
        if (result is not null) player.Push("room.bridgerace.end_push", result);
    }

    /// <summary>Marks a leaving racer as offline. If their client moved the residents, another one takes over.</summary>
    protected override void OnLeft(Player player)
    {
        var racer = racers.GetValueOrDefault(player.Uid);
        racer?.Record.IsOnline = 0;
        if (result is not null)
        {
            if (HumanPlayers.Any() && HumanPlayers.All(human => playersDone.Contains(human.Uid))) End();
            return;
        }
        if (simulator == player) ChooseSimulator();
        var update = CreateUpdate();
        if (racer is not null) update.Players.Add(racer.Record);
        Push("room.bridgerace.update_push", update);
    }

    private void AddRacer(Player player)
    {
        var team = racers.Count / TeamSize + 1;
        if (teams.Count < team) teams.Add(new BridgeTeam(team));
        var person = player.CreatePlayerMessage();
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
        simulator = HumanPlayers.FirstOrDefault(human => human != except);
        foreach (var racer in racers.Values)
            if (racer.Person is Resident) racer.Person.Simulator = simulator;
    }

    /// <summary>Returns the racer with this id, or null if the player's client doesn't control them.</summary>
    private Racer? FindControlledRacer(Player player, long racerId) =>
        racers.GetValueOrDefault(racerId) is { } found && (found.Person == player || found.Person.Simulator == player) ? found : null;

    /// <summary>Creates an update with the times and the phase of the race. The caller adds the objects that have changed.</summary>
    private SCBridgeRaceUpdate CreateUpdate() =>
        new() { Phase = phase, HostPlayerUid = simulator?.Uid ?? 0, BeginDeadline = beginDeadline, EndDeadline = endDeadline };

    private SCBridgeRaceUpdate CreateFullUpdate()
    {
        var update = CreateUpdate();
        update.Players.Add(racers.Values.Select(racer => racer.Record));
        update.Bridges.Add(bridges.Values);
        update.Bricks.Add(bricks.Values);
        update.Props.Add(doors.Values);
        update.Machines.Add(traps.Values.Where(machine => machine.Deadline < 0 || machine.Deadline > Clock.Milliseconds));
        return update;
    }
}
