using DefProto;
using Google.Protobuf;
using Tables;
using Contestant = DefProto.FishIO.Types.Player;
using Phase = DefProto.FishIO.Types.Phase;

namespace Server;

/// <summary>One party in the fish arena: the players of a lobby against teams of residents, round after round.</summary>
public sealed partial class FishRoom : RematchRoom
{
    private const int TeamSize = 2;

    private static readonly TimeSpan SetupTime = TimeSpan.FromSeconds(2);
    private static readonly TimeSpan TickTime = TimeSpan.FromMilliseconds(100);

    private readonly SCFishIOInfoPush info = new();
    private readonly List<Player> contestants = [];
    private long lastId;
    private int round;

    /// <summary>Whose client moves all fish that no player steers, and when it last did.</summary>
    private Player? host;
    private long hostSeen;

    private bool IsRunning => info.Phase == Phase.Running;

    private TableFishIO_Config Rules => Server.Tables.Get<TableFishIO_Config>()!.Rows[0];

    private IEnumerable<Player> HumanPlayers => Players.Where(player => player is not Resident);

    protected override (string, IMessage)? Farewell => ("room.fishio.again_push", new SCFishIOAgainPush { HouseId = Lobby.Uid });

    protected override void TellAgreed(IEnumerable<long> players) =>
        Push("room.fishio.again_push", new SCFishIOAgainPush { SelectedUids = { players } });

    protected override void Begin()
    {
        (info.Phase, info.MapWidth, info.MapHeight) = (Phase.Init, Rules.MapSizeWidth, Rules.MapSizeHeight);
        contestants.AddRange(Players);
        while (contestants.Count < Rules.ScenePlayerCount) contestants.Add(Invite(contestants));
        foreach (var (number, player) in contestants.Index()) info.Players.Add(player.Uid, Enlist(player, number / TeamSize + 1));
        ChooseSimulator(HumanPlayers.FirstOrDefault());
        Push("room.fishio.info_push", info);
        Every(TickTime, Tick);
        Every(TimeSpan.FromSeconds(Rules.NpcRefreshInterval), AddNpcs);
        Every(TimeSpan.FromSeconds(Rules.EnergyPointRefreshInterval), () => AddEnergy(Rules.EnergyPointBatchCount));
        Every(TimeSpan.FromSeconds(Rules.PropRefreshInterval), AddTreats);
        After(SetupTime, BeginRound);
    }

    protected override void OnCame(Player player)
    {
        player.Push("room.fishio.info_push", info);
        if (!IsRunning) return;
        player.Push(
            "room.fishio.fish_push", new SCFishIOFishPush { Fishes = { fish.ToDictionary(one => one.Key, one => one.Value.Record) } });
        player.Push("room.fishio.prop_push", new SCFishIOPropPush { Props = { props.Values } });
        player.Push("room.fishio.rank_push", new SCFishIORankPush { Ranks = { info.Ranks } });
        player.Push("room.fishio.boss_push", new SCFishIOBossPush { RefreshTime = bossTime });
    }

    /// <summary>A resident swims on in the place of who has left.</summary>
    protected override void OnLeft(Player player)
    {
        if (host == player) ChooseSimulator(HumanPlayers.FirstOrDefault());
        var other = Invite(contestants);
        contestants[contestants.IndexOf(player)] = other;
        var left = info.Players[player.Uid];
        info.Players.Remove(player.Uid);
        info.Players.Add(other.Uid, Enlist(other, left.TeamId));
        info.Players[other.Uid].Score = left.Score;
        // The result still names who has won it.
        if (info.Phase is Phase.Settle)
        {
            GoOnWithoutThem();
            return;
        }
        Rank();
        Push("room.fishio.info_push", info);
        if (!IsRunning) return;
        foreach (var orphan in fish.Values.Where(one => one.Record.PlayerId == player.Uid).ToList()) Remove(orphan, null);
        Hatch(other);
    }

    private Contestant Enlist(Player player, long team)
    {
        var record = player.Describe();
        return new Contestant
        {
            Uid = player.Uid,
            Nickname = record.NickName,
            PhotoUrl = $"avatar:{record.Avatar}",
            TeamId = team,
            // Who watches came to see those of the lobby, not their rivals.
            HouseId = Players.Contains(player) ? Lobby.Uid : 0,
        };
    }

    private void ChooseSimulator(Player? chosen)
    {
        host = chosen;
        hostSeen = Clock.Milliseconds;
        foreach (var player in info.Players.Values) player.IsHost = player.Uid == chosen?.Uid;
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
        hostSeen = Clock.Milliseconds;
        Rank();
        // The clients clear the arena when they hear that it begins; fish and props come after that.
        Push("room.fishio.info_push", info);
        PushRanks();
        Furnish();
        foreach (var player in contestants) Hatch(player);
        AddNpcs();
        TellChanges();
        ExpectBoss(TimeSpan.FromSeconds(Rules.BossFirstRefreshInterval));
    }

    /// <summary>Does something later in this round, if it still runs then.</summary>
    private void Later(TimeSpan delay, Action action)
    {
        var began = round;
        After(delay, () =>
        {
            if (round == began && IsRunning) action();
        });
    }

    private void Tick()
    {
        if (!IsRunning) return;
        if (Clock.Milliseconds >= info.EndTime)
        {
            Finish();
            return;
        }
        EndBuffs();
        DropSpoiled();
        ReplaceSilentHost();
        TellChanges();
    }

    /// <summary>Without a host nothing but the players moves.</summary>
    private void ReplaceSilentHost()
    {
        if (Clock.Milliseconds - hostSeen < Rules.SwitchHostDuration * 1000L
            || HumanPlayers.FirstOrDefault(player => player != host) is not { } other)
            return;
        ChooseSimulator(other);
        Push("room.fishio.info_push", info);
    }

    private void Finish()
    {
        TellChanges();
        Rank();
        info.Phase = Phase.Settle;
        var best = info.Ranks.Take(info.Ranks.Count / 2).SelectMany(team => team.PlayerIds).ToHashSet();
        Server.Get<FishArena>().Strengths.Learn(contestants, player => best.Contains(player.Uid));
        OfferGifts();
        Push("room.fishio.info_push", info);
        var rewards = Server.Tables.Get<TableFishIO_reward>()?.Rows ?? [];
        Settle(info.Ranks.Index().SelectMany(rank => rank.Item.PlayerIds.Select(uid =>
            new GameResult(uid, rank.Index + 1, info.Players[uid].Score, rewards.ElementAtOrDefault(rank.Index)?.Reward ?? 0))).ToList());
    }
}
