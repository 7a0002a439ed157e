using DefProto;
using Google.Protobuf;
using Tables;
using Phase = DefProto.TankBattle.Types.Phase;
using Result = DefProto.TankBattle.Types.Result;
using Side = DefProto.TankBattle.Types.PlayerType;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Server;

/// <summary>
/// One party at the tank battle. Each player's client moves its own tank, and one of them the enemies too; what is hit, who
/// falls and who wins is decided here.
/// </summary>
public sealed partial class TankRoom : RematchRoom
{
    private const int PlainGift = 1;
    private const int SpecialGift = 2;
    private const string GiftGroup = "A";
    private const int MostHelp = 3;

    /// <summary>
    /// The base begins behind iron, so that nobody loses at once: seconds, and as many more for each time that the level
    /// was lost.
    /// </summary>
    private const double IronTime = 30;

    private static readonly TimeSpan Beat = TimeSpan.FromSeconds(0.1);

    /// <summary>What flies when a level is decided may still land.</summary>
    private static readonly TimeSpan Grace = TimeSpan.FromSeconds(1.5);

    private readonly Dictionary<long, int> numbers = [];
    private SCTankBattleInfoPush info = new();
    private TankMap map = null!;
    private DateTimeOffset decided;

    /// <summary>All is lost, but others may have lost more: nothing moves meanwhile.</summary>
    private bool isHalted;
    private DateTimeOffset hostHeard;
    private long lastId;

    /// <summary>How often in a row this level was lost: each time it gets a little easier, up to a point.</summary>
    private int lost;

    private TableTankBattleConfig Rules => Server.Tables.Get<TableTankBattleConfig>()!.Rows[0];

    private List<TableTankBattleTanks> Kinds => Server.Tables.Get<TableTankBattleTanks>()!.Rows;

    private bool IsRunning => info.Phase == Phase.Running && !isHalted;

    protected override (string, IMessage)? Farewell => ("room.tankbattle.again_push", new SCTankBattleAgainPush { Canceled = true });

    private bool CanAct => IsRunning || info.Phase == Phase.Settle && Clock.Now < decided + Grace;

    protected override void Begin()
    {
        foreach (var (seat, player) in Players.Index()) numbers[player.Uid] = seat + 1;
        Every(Beat, Run);
        BeginRound();
    }

    protected override void OnCame(Player player)
    {
        player.Push("room.tankbattle.info_push", info);
        player.Push("room.tankbattle.tank_push", new SCTankBattleTankPush { Tanks = { tanks } });
        player.Push("room.tankbattle.bullet_push", new SCTankBattleBulletPush { Bullets = { bullets } });
    }

    /// <summary>The others play on without them.</summary>
    protected override void OnLeft(Player player)
    {
        if (!HasHumanPlayers || !info.Players.TryGetValue(player.Uid, out var gone)) return;
        gone.Lives = 0;
        foreach (var bullet in bullets.Values.Where(bullet => (int)bullet.PlayerType == gone.Number).ToList())
            Remove(bullet, bullet.Position);
        if (FindTank(player) is { } tank) Destroy(tank, by: 0);
        if (gone.IsHost) ChooseSimulator();
        if (IsRunning) CheckDefeat();
        else if (info.Phase == Phase.Settle) GoOnWithoutThem();
    }

    /// <summary>The next level, or the lost one again.</summary>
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
        isHalted = false;
        info = new SCTankBattleInfoPush { Phase = Phase.Running, Map = map.Record, LevelId = level };
        lost = last.Result == Result.Rlose && last.LevelId == level ? Math.Min(lost + 1, MostHelp) : 0;
        PrepareEnemies(row, beyond: Math.Max(level - rows.Count, 0));
        foreach (var player in Players)
        {
            var record = player.Describe();
            info.Players.Add(player.Uid, new TankBattle.Types.Player
            {
                Uid = player.Uid,
                Nickname = record.NickName,
                PhotoUrl = $"avatar:{record.Avatar}",
                Number = numbers[player.Uid],
                Lives = Rules.PlayerLives,
                // Who comes through a level alive keeps what their tank has gained.
                TankLevel = last.Result == Result.Rwin
                    && last.Players.GetValueOrDefault(player.Uid)?.PlayerTankWhenSettle is { IsDestroyed: false } kept
                    ? kept.Level
                    : 1,
            });
        }
        ChooseSimulator(isTold: false);
        PushState();
        foreach (var player in Players) Enter(player);
        for (var i = 0; i < BirthPlaces; i++) SendEnemy();
        SendEnemies();
        GuardBase(IronTime * (1 + lost));
    }

    /// <summary>Somebody who is no resident moves the enemies: another than before, if there is one.</summary>
    private void ChooseSimulator(bool isTold = true)
    {
        var before = info.Players.Values.FirstOrDefault(player => player.IsHost)?.Uid ?? 0;
        var guests = Players.Where(player => player is not Resident).ToList();
        var host = guests.Find(player => player.Uid != before) ?? guests.FirstOrDefault();
        foreach (var player in info.Players.Values) player.IsHost = player.Uid == host?.Uid;
        hostHeard = Clock.Now;
        if (isTold) PushState();
    }

    private void PushState() => Push("room.tankbattle.info_push", info);

    private bool Controls(Player player, Side side) =>
        info.Players.TryGetValue(player.Uid, out var own)
            && Players.Contains(player)
            && (side == Side.Penemy ? own.IsHost : own.Number == (int)side);

    /// <summary>Does something later in this level; not after its end.</summary>
    private void Later(double seconds, Action action)
    {
        var level = info;
        After(TimeSpan.FromSeconds(seconds), () =>
        {
            if (level == info && IsRunning) action();
        });
    }

    private void CheckDefeat()
    {
        if (info.Players.Values.All(player => player.Lives == 0 && !tanks.Values.Any(tank => (int)tank.PlayerType == player.Number)))
            Finish(Result.Rlose);
    }

    internal override void Lose() => Finish(Result.Rlose);

    private void Finish(Result result)
    {
        if (info.Phase != Phase.Running) return;
        if (result == Result.Rlose && Lobby.Game.TryWait(Lobby))
        {
            isHalted = true;
            info.Buff.Add(new TankBattle.Types.Buff { Type = Frozen });
            PushState();
            return;
        }
        decided = Clock.Now;
        if (result == Result.Rwin) Lobby.WinLevel();
        (info.Phase, info.Result) = (Phase.Settle, result);
        foreach (var player in info.Players.Values)
        {
            player.PlayerTankWhenSettle = tanks.Values.FirstOrDefault(tank => (int)tank.PlayerType == player.Number)?.Clone()
                ?? MakeFallen(player);
            player.Award = Count(player) / Rules.ScoreForOneAward;
            (player.NormalGift, player.ExpensiveGift) = (OfferTo(player, PlainGift), OfferTo(player, SpecialGift));
        }
        PushState();
        Settle(info.Players.Values.Select(player => new GameResult(player.Uid, Score: Count(player), Award: player.Award)));
        Decide(isWon: result == Result.Rwin);
    }

    /// <summary>What a player's tanks have shot, and what is left of their own.</summary>
    private static int Count(TankBattle.Types.Player player)
    {
        var own = player.PlayerTankWhenSettle;
        return player.DestroyTanks.Values.Sum(tank => tank.Score) + own.Score * (player.Lives + (own.IsDestroyed ? 0 : 1));
    }

    /// <summary>A present for the other player; dear ones are offered only to those who have come far.</summary>
    private GiftGoods? OfferTo(TankBattle.Types.Player player, int kind) =>
        Server.Tables.Get<TableTankBattleGift>()?.Rows
            .Find(row => row.GiftType == kind && row.Group == GiftGroup && info.LevelId >= row.GiftCondition) is { } row
            ? OfferThanks(player.Uid, row.GiftID, row.Discount, isSpecial: kind == SpecialGift)
            : null;

    private Tank MakeFallen(TankBattle.Types.Player player)
    {
        var tank = Make(FindKind(player), (Side)player.Number, map.Record.Player1BornPos);
        tank.IsDestroyed = true;
        return tank;
    }

    /// <summary>Ten times a second.</summary>
    private void Run()
    {
        if (!CanAct) return;
        if (IsRunning) DriveResidents();
        FlyOn();
        // A host whose window hangs must not stop the battle for the other.
        if (IsRunning
            && !IsFrozen
            && HasEnemies
            && Clock.Now > hostHeard + TimeSpan.FromSeconds(Rules.SwitchRoomOwnerDuration)
            && Players.Count(player => player is not Resident) > 1)
            ChooseSimulator();
    }
}
