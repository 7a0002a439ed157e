/*
 * Runs the arena from setup through repeated rounds, moving info.Phase from Init to Running to
 * Settle. Begin fills the seats, sends info, starts the timers and schedules BeginRound, which
 * clears the last round and fills the arena. UpdateRound then ticks until the end time has passed,
 * and EndRound ranks the teams, updates the ratings and shows the results. The info message is
 * shared state that methods change in place and push whole, so changes must come before the push.
 */
using DefProto;
using Google.Protobuf;
using Tables;
using Contestant = DefProto.FishIO.Types.Player;
using Phase = DefProto.FishIO.Types.Phase;

namespace Server;

/// <summary>A game in the fish arena. The players of a lobby fight teams of residents for as many rounds as they like.</summary>
public sealed partial class FishRoom : RematchRoom
{
    private const int TeamSize = 2;

    private static readonly TimeSpan SetupTime = TimeSpan.FromSeconds(2);
    private static readonly TimeSpan TickTime = TimeSpan.FromMilliseconds(100);

    private readonly SCFishIOInfoPush info = new();
    /// <summary>
    /// Everyone who takes part, including the residents without a lobby seat, whom Players leaves
    /// out.
    /// </summary>
    private readonly List<Player> contestants = [];
    /// <summary>
    /// BeginRound doesn't reset this, so a late request with an id from an earlier round can't
    /// match a new prop.
    /// </summary>
    private long lastId;
    private int round;

    /// <summary>The player whose client moves all fish that no player steers.</summary>
    private Player? simulator;
    private long simulatorLastSeen;

    private bool IsRunning => info.Phase == Phase.Running;

    private TableFishIO_Config Rules => Server.Tables.Get<TableFishIO_Config>()!.Rows[0];

    protected override (string, IMessage)? ReturnToLobbyPush => ("room.fishio.again_push", new SCFishIOAgainPush { HouseId = Lobby.Uid });

    protected override void PushVotes(IEnumerable<long> players) =>
        Push("room.fishio.again_push", new SCFishIOAgainPush { SelectedUids = { players } });

    protected override void Begin()
    {
        (info.Phase, info.MapWidth, info.MapHeight) = (Phase.Init, Rules.MapSizeWidth, Rules.MapSizeHeight);
        contestants.AddRange(Players);
        while (contestants.Count < Rules.ScenePlayerCount) contestants.Add(AddExtraResident(contestants));
        // The lobby's players come first in the list, so they are teamed up before the added
        // residents: positions 0 and 1 get team 1, 2 and 3 get team 2.
        foreach (var (number, player) in contestants.Index()) info.Players.Add(player.Uid, CreateContestant(player, number / TeamSize + 1));
        // This marks the host in info.Players, so it must come after the loop that fills it and
        // before info is sent.
        SetSimulator(HumanPlayers.FirstOrDefault());
        Push("room.fishio.info_push", info);
        // The repeating timers run on across rounds, so BeginRound must not start them again.
        RunEvery(TickTime, UpdateRound);
        RunEvery(TimeSpan.FromSeconds(Rules.NpcRefreshInterval), AddWildFish);
        RunEvery(TimeSpan.FromSeconds(Rules.EnergyPointRefreshInterval), () => AddEnergyProps(Rules.EnergyPointBatchCount));
        RunEvery(TimeSpan.FromSeconds(Rules.PropRefreshInterval), AddPowerUps);
        RunAfter(SetupTime, BeginRound);
    }

    protected override void OnJoined(Player player)
    {
        player.Push("room.fishio.info_push", info);
        if (!IsRunning) return;
        player.Push(
            "room.fishio.fish_push", new SCFishIOFishPush { Fishes = { fish.ToDictionary(one => one.Key, one => one.Value.Record) } });
        player.Push("room.fishio.prop_push", new SCFishIOPropPush { Props = { props.Values } });
        player.Push("room.fishio.rank_push", new SCFishIORankPush { Ranks = { info.Ranks } });
        player.Push("room.fishio.boss_push", new SCFishIOBossPush { RefreshTime = bossTime });
    }

    /// <summary>Lets a resident take the place of a player who has left.</summary>
    protected override void OnLeft(Player player)
    {
        // RemovePlayer has already taken the player out of Players, so HumanPlayers can't return
        // them here.
        if (simulator == player) SetSimulator(HumanPlayers.FirstOrDefault());
        var resident = AddExtraResident(contestants);
        contestants[contestants.IndexOf(player)] = resident;
        var left = info.Players[player.Uid];
        info.Players.Remove(player.Uid);
        info.Players.Add(resident.Uid, CreateContestant(resident, left.TeamId));
        info.Players[resident.Uid].Score = left.Score;
        // Don't send an update while players read the result, because it must still show the player who has left.
        if (info.Phase is Phase.Settle)
        {
            OnPlayerLeftAfterRound();
            return;
        }
        // The old ranks still list the uid of the player who left.
        RankTeams();
        Push("room.fishio.info_push", info);
        // Before the first round there are no fish to replace, and BeginRound spawns the resident
        // with the other contestants.
        if (!IsRunning) return;
        foreach (var orphan in fish.Values.Where(one => one.Record.PlayerId == player.Uid).ToList()) RemoveFish(orphan, null);
        SpawnContestant(resident);
    }

    private Contestant CreateContestant(Player player, long teamId)
    {
        var record = player.CreatePlayerMessage();
        return new Contestant
        {
            Uid = player.Uid,
            Nickname = record.NickName,
            PhotoUrl = $"avatar:{record.Avatar}",
            TeamId = teamId,
            // Leave out the lobby's ID for opponents, because spectators can watch everyone who has it.
            HouseId = Players.Contains(player) ? Lobby.Uid : 0,
        };
    }

    /// <summary>
    /// With null, nobody is marked as host. This sends nothing, so callers must push info
    /// themselves.
    /// </summary>
    private void SetSimulator(Player? newSimulator)
    {
        simulator = newSimulator;
        simulatorLastSeen = Clock.Milliseconds;
        foreach (var player in info.Players.Values) player.IsHost = player.Uid == newSimulator?.Uid;
    }

    protected override void BeginRound()
    {
        round++;
        fish.Clear();
        props.Clear();
        changed.Clear();
        removed.Clear();
        foreach (var player in info.Players.Values) (player.Score, player.Gift) = (0, null);
        info.Phase = Phase.Running;
        info.EndTime = Clock.Milliseconds + Rules.GameTime * 1000L;
        // Time spent reading results must not count as silence of the simulator.
        simulatorLastSeen = Clock.Milliseconds;
        RankTeams();
        // Send this message before the fish and props, because clients empty the arena when a round begins.
        Push("room.fishio.info_push", info);
        PushRanks();
        SetUpArena();
        foreach (var player in contestants) SpawnContestant(player);
        AddWildFish();
        PushFishChanges();
        ScheduleBoss(TimeSpan.FromSeconds(Rules.BossFirstRefreshInterval));
    }

    /// <summary>Runs an action after a delay, unless the round has ended by then.</summary>
    private void RunLaterInRound(TimeSpan delay, Action action)
    {
        // A new round makes the captured number outdated. The number stays the same while results
        // are shown, so IsRunning is needed for that time.
        var startRound = round;
        RunAfter(delay, () =>
        {
            if (round == startRound && IsRunning) action();
        });
    }

    private void UpdateRound()
    {
        if (!IsRunning) return;
        if (Clock.Milliseconds >= info.EndTime)
        {
            EndRound();
            return;
        }
        RemoveExpiredBuffs();
        RemoveExpiredProps();
        ReplaceSilentSimulator();
        PushFishChanges();
    }

    /// <summary>Lets another client move the computer-controlled fish if the current one has stopped responding.</summary>
    private void ReplaceSilentSimulator()
    {
        // If there is no other human, the silent one keeps the job, and the check repeats on each
        // tick. SetSimulator restarts the clock, so a new one gets the full period.
        if (Clock.Milliseconds - simulatorLastSeen < Rules.SwitchHostDuration * 1000L
            || HumanPlayers.FirstOrDefault(player => player != simulator) is not { } other)
            return;
        SetSimulator(other);
        Push("room.fishio.info_push", info);
    }

    private void EndRound()
    {
        PushFishChanges();
        RankTeams();
        info.Phase = Phase.Settle;
        // Integer division: of 5 teams, the best 2 count as winners, and a single team has none.
        // Teams with equal scores are ordered by TeamId.
        var best = info.Ranks.Take(info.Ranks.Count / 2).SelectMany(team => team.PlayerIds).ToHashSet();
        Server.Get<FishArena>().Strengths.UpdateRatings(contestants, player => best.Contains(player.Uid));
        // Gifts depend on the scores and are stored in info, so this comes before the push.
        OfferGiftsForTeammates();
        Push("room.fishio.info_push", info);
        var rewards = Server.Tables.Get<TableFishIO_reward>()?.Rows ?? [];
        // Everyone in a team gets its rank and reward, but their own score. The list is built at
        // once, because OnLeft removes players from info.Players, and a later lookup of their uid
        // would fail.
        ShowResults(info.Ranks.Index().SelectMany(rank => rank.Item.PlayerIds.Select(uid =>
            new GameResult(uid, rank.Index + 1, info.Players[uid].Score, rewards.ElementAtOrDefault(rank.Index)?.Reward ?? 0))).ToList());
    }
}
