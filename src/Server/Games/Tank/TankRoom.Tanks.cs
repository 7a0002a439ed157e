using DefProto;
using Tables;
using Buff = DefProto.TankBattle.Types.Buff;
using FaceTo = DefProto.TankBattle.Types.FaceTo;
using Result = DefProto.TankBattle.Types.Result;
using Side = DefProto.TankBattle.Types.PlayerType;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Server;

/// <summary>The tanks on the field and those to come.</summary>
public sealed partial class TankRoom
{
    private const int BirthPlaces = 3;
    private const int FewestEnemies = 2;
    private const int Protected = 3;
    private const int Frozen = 5;
    private const int Dizzy = 6;
    private const double DizzyTime = 3;

    /// <summary>A tank appears, but can't do anything yet.</summary>
    private const double BirthTime = 1;

    private readonly Dictionary<long, Tank> tanks = [];
    private readonly Queue<TableTankBattleTanks> coming = new();

    /// <summary>How many come in this level altogether.</summary>
    private int enemies;
    private int mostEnemies;
    private int sent;
    private (float Speed, float Least, float Most) harder;

    private RateLimit<long> Knocks => field ??= new RateLimit<long>(Clock, TimeSpan.FromSeconds(DizzyTime * 2), atOnce: 1);

    private bool IsFrozen => info.Buff.Any(buff => buff.Type == Frozen);

    private bool HasEnemies => tanks.Values.Any(tank => tank.PlayerType == Side.Penemy);

    /// <summary>Takes over where a client has moved its tanks.</summary>
    internal void Move(Player player, IEnumerable<Tank> moved)
    {
        var news = new SCTankBattleTankPush();
        foreach (var to in moved)
        {
            if (!tanks.TryGetValue(to.Id, out var tank) || !Controls(player, tank.PlayerType) || !IsNearField(to.Position)) continue;
            (tank.Position, tank.FaceTo, tank.Speed) = (to.Position, to.FaceTo, to.Speed);
            news.Tanks[tank.Id] = tank;
            if (tank.PlayerType == Side.Penemy) hostHeard = Clock.Now;
        }
        if (news.Tanks.Count > 0) Push("room.tankbattle.tank_push", news, except: player);
    }

    private static bool IsNearField(Vector2? place, float beyond = 0) =>
        place is not null && IsNear(place.X, beyond) && IsNear(place.Y, beyond);

    private static bool IsNear(float coordinate, float beyond) => coordinate > -4 - beyond && coordinate < TankMap.Size + 5 + beyond;

    private Tank? FindTank(Player player) =>
        tanks.Values.FirstOrDefault(tank => (int)tank.PlayerType == numbers.GetValueOrDefault(player.Uid));

    private Tank Make(TableTankBattleTanks row, Side side, Vector2 place) => new()
    {
        Id = ++lastId,
        PlayerType = side,
        TankType = row.TankType,
        Level = row.Level,
        Hp = row.Hp,
        BulletLimit = row.BulletCount,
        MaxSpeed = row.MoveSpeed,
        Score = row.Score,
        AttackIntervalMin = row.AttackIntervalMin,
        AttackIntervalMax = row.AttackIntervalMax,
        Position = place.Clone(),
        Speed = new Vector2(),
        FaceTo = side == Side.Penemy ? FaceTo.Ftdown : FaceTo.Ftup,
    };

    private TableTankBattleTanks FindKind(int type, int level) => Kinds.Find(row => row.TankType == type && row.Level == level)!;

    private TableTankBattleTanks FindKind(TankBattle.Types.Player player) =>
        FindKind(player.Number == 1 ? Rules.Player1TankType : Rules.Player2TankType, player.TankLevel);

    private void PushState(Tank tank) => Push("room.tankbattle.tank_push", new SCTankBattleTankPush { Tanks = { [tank.Id] = tank } });

    private void PrepareEnemies(TableTankBattleLevel row, int beyond)
    {
        coming.Clear();
        sent = 0;
        mostEnemies = Math.Max(row.EnemyTankAliveCount - lost, FewestEnemies);
        harder = (
            row.MoveSpeedDelta + beyond * Rules.UnlimitedEnemyTankMoveSpeedDelta,
            row.AttackIntervalMinDelta + beyond * Rules.UnlimitedEnemyTankAttackIntervalMinDelta,
            row.AttackIntervalMaxDelta + beyond * Rules.UnlimitedEnemyTankAttackIntervalMaxDelta);
        var order = row.EnemyTank!.SelectMany(pair => Enumerable.Repeat(pair[0], pair[1])).ToList();
        // Past the last level all kinds come, in any order.
        if (beyond > 0) order = order.ConvertAll(_ => Draw(Rules.UnlimitedEnemyTankIDList!));
        foreach (var id in order) coming.Enqueue(Kinds.Find(kind => kind.ID == id)!);
        enemies = coming.Count;
        info.LeftEnemyType.Add(coming.Select(kind => kind.TankType));
        foreach (var kind in coming.Distinct()
            .Concat(Kinds.Where(kind => kind.TankType == Rules.Player1TankType || kind.TankType == Rules.Player2TankType)))
            info.ConfigTanks.Add(Make(kind, Side.Pidle, new Vector2()));
    }

    private int Draw(int[][] weighted)
    {
        var at = Random.Next(weighted.Sum(pair => pair[1]));
        foreach (var pair in weighted)
            if ((at -= pair[1]) < 0) return pair[0];
        return weighted[0][0];
    }

    private void SendEnemies() => Later(Rules.EnemyFlushDelay, () =>
    {
        if (tanks.Values.Count(tank => tank.PlayerType == Side.Penemy) < mostEnemies) SendEnemy();
        SendEnemies();
    });

    private void SendEnemy()
    {
        if (coming.Count == 0 || FindBirthPlace() is not { } place) return;
        sent++;
        info.LeftEnemyType.RemoveAt(0);
        var tank = Make(coming.Dequeue(), Side.Penemy, place);
        tank.MaxSpeed += harder.Speed;
        tank.AttackIntervalMin = Math.Max(tank.AttackIntervalMin + harder.Least, 0.3f);
        tank.AttackIntervalMax = Math.Max(tank.AttackIntervalMax + harder.Most, tank.AttackIntervalMin);
        tank.WithProps = Rules.EnemyWithPropsIndex?.Contains(sent) == true;
        tanks.Add(tank.Id, tank);
        PushState(tank);
        PushState();
    }

    /// <summary>The next place where enemies appear, unless somebody stands there.</summary>
    private Vector2? FindBirthPlace()
    {
        Vector2[] places = [map.Record.Enemy2BornPos, map.Record.Enemy1BornPos, map.Record.Enemy3BornPos];
        return Enumerable.Range(sent, places.Length).Select(turn => places[turn % places.Length])
            .FirstOrDefault(
                place => !tanks.Values.Any(tank => MathF.Abs(tank.Position.X - place.X) < 1 && MathF.Abs(tank.Position.Y - place.Y) < 1));
    }

    private void Enter(Player player)
    {
        var own = info.Players[player.Uid];
        var tank = Make(FindKind(own), (Side)own.Number, own.Number == 1 ? map.Record.Player1BornPos : map.Record.Player2BornPos);
        tanks.Add(tank.Id, tank);
        if (player is Resident) drivers[tank.Id] = new Driver();
        Give(tank, Protected, BirthTime + Rules.ProtectTankBornBuffDuration);
    }

    /// <summary>Gives a tank a buff for some time, and tells of the tank.</summary>
    private void Give(Tank tank, int type, double seconds)
    {
        foreach (var old in tank.Buff.Where(buff => buff.Type == type).ToList()) tank.Buff.Remove(old);
        // Two that begin at the same moment would be alike.
        var given = new Buff { Type = type, StartTime = Clock.Milliseconds, Duration = (long)(seconds * 1000) };
        tank.Buff.Add(given);
        PushState(tank);
        Later(seconds, () =>
        {
            if (!tanks.ContainsKey(tank.Id) || !tank.Buff.Any(buff => ReferenceEquals(buff, given))) return;
            tank.Buff.Remove(given);
            PushState(tank);
        });
    }

    private static bool Has(Tank tank, int buff) => tank.Buff.Any(one => one.Type == buff);

    private void Strike(Tank tank, TankBattle.Types.Bullet bullet)
    {
        if (Has(tank, Protected)) return;
        if (tank.PlayerType != Side.Penemy && bullet.PlayerType != Side.Penemy)
        {
            // Nobody keeps their mate from playing.
            if (Knocks.TryTake(tank.Id)) Give(tank, Dizzy, DizzyTime);
            return;
        }
        tank.Hp -= Math.Max(bullet.Power, 1);
        if (tank.Hp > 0) PushState(tank);
        else Destroy(tank, bullet.OwnTankId, info.Players.Values.FirstOrDefault(player => player.Number == (int)bullet.PlayerType));
    }

    /// <param name="by">The tank that has done it, 0 for none.</param>
    /// <param name="winner">The player whose it is.</param>
    private void Destroy(Tank tank, long by, TankBattle.Types.Player? winner = null)
    {
        (tank.IsDestroyed, tank.DestroyerTankId, tank.Hp) = (true, by, 0);
        tanks.Remove(tank.Id);
        drivers.Remove(tank.Id);
        PushState(tank);
        // What lands after the end changes nothing any more.
        if (!IsRunning) return;
        if (tank.PlayerType != Side.Penemy)
        {
            LoseLife((int)tank.PlayerType);
            return;
        }
        winner?.DestroyTanks.Add(tank.Id, tank);
        if (tank.WithProps) DropProp();
        ShowProgress(1 - (coming.Count + tanks.Values.Count(other => other.PlayerType == Side.Penemy)) / (float)enemies);
        if (coming.Count == 0 && !HasEnemies) Finish(Result.Rwin);
    }

    private void LoseLife(int number)
    {
        if (Players.FirstOrDefault(player => numbers[player.Uid] == number) is not { } player) return;
        var own = info.Players[player.Uid];
        own.TankLevel = 1;
        if (own.Lives == 0)
        {
            CheckDefeat();
            return;
        }
        Later(BirthTime, () =>
        {
            if (!Players.Contains(player)) return;
            // Until then it is theirs: nobody has lost who waits for their last one.
            own.Lives--;
            PushState();
            Enter(player);
        });
    }
}
