using DefProto;
using Google.Protobuf;
using Tables;
using Phase = DefProto.TankBattle.Types.Phase;
using Result = DefProto.TankBattle.Types.Result;
using Side = DefProto.TankBattle.Types.PlayerType;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Server;

/// <summary>A tank battle. The clients move the tanks, and the server decides who wins.</summary>
public sealed partial class TankRoom : RematchRoom
{
    private const int PlainGift = 1;
    private const int SpecialGift = 2;
    private const string GiftGroup = "A";
    private const int MaxHelp = 3;

    /// <summary>How long an iron wall protects the base at the start of a level, in seconds. After a defeat, it lasts longer.</summary>
    private const double IronTime = 30;

    private static readonly TimeSpan UpdateInterval = TimeSpan.FromSeconds(0.1);

    /// <summary>How long bullets keep flying after the end of a level.</summary>
    private static readonly TimeSpan LateHitTime = TimeSpan.FromSeconds(1.5);

    private readonly Dictionary<long, int> playerNumbers = [];
    private SCTankBattleInfoPush info = new();
    private TankMap map = null!;
    private DateTimeOffset endTime;

    /// <summary>Whether the battle is over, but the opponents in a ranked match are still playing.</summary>
    private bool isPaused;
    private DateTimeOffset lastSimulatorReport;
    private long lastId;

    /// <summary>How many times in a row the current level has been lost, up to a limit. The level gets a little easier each time.</summary>
    private int lostAttempts;

    private TableTankBattleConfig Rules => Server.Tables.Get<TableTankBattleConfig>()!.Rows[0];

    private List<TableTankBattleTanks> TankRows => Server.Tables.Get<TableTankBattleTanks>()!.Rows;

    private bool IsRunning => info.Phase == Phase.Running && !isPaused;

    protected override (string, IMessage)? ReturnToLobbyPush =>
        ("room.tankbattle.again_push", new SCTankBattleAgainPush { Canceled = true });

    private bool CanAct => IsRunning || info.Phase == Phase.Settle && Clock.Now < endTime + LateHitTime;

    protected override void Begin()
    {
        foreach (var (seat, player) in Players.Index()) playerNumbers[player.Uid] = seat + 1;
        RunEvery(UpdateInterval, UpdateBattle);
        BeginRound();
    }

    protected override void OnJoined(Player player)
    {
        player.Push("room.tankbattle.info_push", info);
        player.Push("room.tankbattle.tank_push", new SCTankBattleTankPush { Tanks = { tanks } });
        player.Push("room.tankbattle.bullet_push", new SCTankBattleBulletPush { Bullets = { bullets } });
    }

    /// <summary>Removes the tank and the bullets of a player who has left. The others continue to play.</summary>
    protected override void OnLeft(Player player)
    {
        if (!HasHumanPlayers || !info.Players.TryGetValue(player.Uid, out var gone)) return;
        gone.Lives = 0;
        foreach (var bullet in bullets.Values.Where(bullet => (int)bullet.PlayerType == gone.Number).ToList())
            RemoveBullet(bullet, bullet.Position);
        if (FindTank(player) is { } tank) DestroyTank(tank, destroyerId: 0);
        if (gone.IsHost) ChooseSimulator();
        if (IsRunning) EndLevelIfDefeated();
        else if (info.Phase == Phase.Settle) OnPlayerLeftAfterRound();
    }

    /// <summary>Starts the next level, or repeats the current one if it was lost.</summary>
    protected override void BeginRound()
    {
        var level = Lobby.Level;
        tanks.Clear();
        bullets.Clear();
        drivers.Clear();
        var last = info;
        var rows = Server.Tables.Get<TableTankBattleLevel>()!.Rows;
        var row = rows[(level - 1) % rows.Count];
        map = TankMap.Read(row.MapFile!);
        isPaused = false;
        info = new SCTankBattleInfoPush { Phase = Phase.Running, Map = map.Record, LevelId = level };
        lostAttempts = last.Result == Result.Rlose && last.LevelId == level ? Math.Min(lostAttempts + 1, MaxHelp) : 0;
        PrepareEnemies(row, levelsPastLast: Math.Max(level - rows.Count, 0));
        foreach (var player in Players)
        {
            var record = player.CreatePlayerMessage();
            info.Players.Add(player.Uid, new TankBattle.Types.Player
            {
                Uid = player.Uid,
                Nickname = record.NickName,
                PhotoUrl = $"avatar:{record.Avatar}",
                Number = playerNumbers[player.Uid],
                Lives = Rules.PlayerLives,
                // Players keep their tank's upgrades if it survived the previous level.
                TankLevel = last.Result == Result.Rwin
                    && last.Players.GetValueOrDefault(player.Uid)?.PlayerTankWhenSettle is { IsDestroyed: false } kept
                    ? kept.Level
                    : 1,
            });
        }
        ChooseSimulator(pushesState: false);
        PushState();
        foreach (var player in Players) SpawnPlayerTank(player);
        for (var i = 0; i < SpawnPointCount; i++) SpawnEnemy();
        KeepSpawningEnemies();
        FortifyBase(IronTime * (1 + lostAttempts));
    }

    /// <summary>Lets a human player's client move the enemies. If possible, it's a different player each time.</summary>
    private void ChooseSimulator(bool pushesState = true)
    {
        var previousUid = info.Players.Values.FirstOrDefault(player => player.IsHost)?.Uid ?? 0;
        var simulator = HumanPlayers.FirstOrDefault(player => player.Uid != previousUid) ?? HumanPlayers.FirstOrDefault();
        foreach (var player in info.Players.Values) player.IsHost = player.Uid == simulator?.Uid;
        lastSimulatorReport = Clock.Now;
        if (pushesState) PushState();
    }

    private void PushState() => Push("room.tankbattle.info_push", info);

    private bool CanControl(Player player, Side side) =>
        info.Players.TryGetValue(player.Uid, out var own)
            && Players.Contains(player)
            && (side == Side.Penemy ? own.IsHost : own.Number == (int)side);

    /// <summary>Runs an action after a number of seconds, unless the level has ended by then.</summary>
    private void RunLaterInLevel(double seconds, Action action)
    {
        var level = info;
        RunAfter(TimeSpan.FromSeconds(seconds), () =>
        {
            if (level == info && IsRunning) action();
        });
    }

    private void EndLevelIfDefeated()
    {
        if (info.Players.Values.All(player => player.Lives == 0 && !tanks.Values.Any(tank => (int)tank.PlayerType == player.Number)))
            EndLevel(Result.Rlose);
    }

    internal override void OnOpponentsWon() => EndLevel(Result.Rlose);

    private void EndLevel(Result result)
    {
        if (info.Phase != Phase.Running) return;
        if (result == Result.Rlose && Lobby.Game.TryPostponeDefeat(Lobby))
        {
            isPaused = true;
            info.Buff.Add(new TankBattle.Types.Buff { Type = Frozen });
            PushState();
            return;
        }
        endTime = Clock.Now;
        if (result == Result.Rwin) Lobby.AdvanceLevel();
        (info.Phase, info.Result) = (Phase.Settle, result);
        foreach (var player in info.Players.Values)
        {
            player.PlayerTankWhenSettle = tanks.Values.FirstOrDefault(tank => (int)tank.PlayerType == player.Number)?.Clone()
                ?? CreateDestroyedTank(player);
            player.Award = CalculateScore(player) / Rules.ScoreForOneAward;
            (player.NormalGift, player.ExpensiveGift) = (FindGiftOffer(player, PlainGift), FindGiftOffer(player, SpecialGift));
        }
        PushState();
        ShowResults(info.Players.Values.Select(player => new GameResult(player.Uid, Score: CalculateScore(player), Award: player.Award)));
        DecideRankedMatch(isWon: result == Result.Rwin);
    }

    /// <summary>Calculates a player's score from the tanks they have destroyed and the lives they have left.</summary>
    private static int CalculateScore(TankBattle.Types.Player player)
    {
        var own = player.PlayerTankWhenSettle;
        return player.DestroyTanks.Values.Sum(tank => tank.Score) + own.Score * (player.Lives + (own.IsDestroyed ? 0 : 1));
    }

    /// <summary>Returns a gift that a player can buy for their teammate, or null if none is offered at this level.</summary>
    private GiftGoods? FindGiftOffer(TankBattle.Types.Player player, int giftType) =>
        Server.Tables.Get<TableTankBattleGift>()?.Rows
            .Find(row => row.GiftType == giftType && row.Group == GiftGroup && info.LevelId >= row.GiftCondition) is { } row
            ? CreateThankYouOffer(player.Uid, row.GiftID, row.Discount, isSpecial: giftType == SpecialGift)
            : null;

    private Tank CreateDestroyedTank(TankBattle.Types.Player player)
    {
        var tank = CreateTank(FindTankRow(player), (Side)player.Number, map.Record.Player1BornPos);
        tank.IsDestroyed = true;
        return tank;
    }

    /// <summary>Updates the battle ten times a second.</summary>
    private void UpdateBattle()
    {
        if (!CanAct) return;
        if (IsRunning) UpdateResidentTanks();
        AdvanceBullets();
        // If the client that moves the enemies stops responding, choose another one. Otherwise, the enemies would stand still.
        if (IsRunning
            && !IsFrozen
            && HasEnemies
            && Clock.Now > lastSimulatorReport + TimeSpan.FromSeconds(Rules.SwitchRoomOwnerDuration)
            && Players.Count(player => player is not Resident) > 1)
            ChooseSimulator();
    }
}
