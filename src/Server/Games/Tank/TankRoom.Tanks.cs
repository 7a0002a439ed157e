/*
 * Runs the life of each tank in a battle, from creation to destruction. PrepareEnemies queues a
 * level's enemies, and SpawnEnemy moves them one at a time into the shared tanks dictionary, first
 * when the round begins and then on a repeating timer. Clients report movement through MoveTanks,
 * while hit points, buffs and levels change only on the server. ApplyHit passes a tank without hit
 * points to DestroyTank, which either ends the level or leaves a player's tank to
 * OnPlayerTankDestroyed, where it may respawn. PrepareEnemies needs the new round's info to exist,
 * because it appends to its lists.
 */
using DefProto;
using Tables;
using Buff = DefProto.TankBattle.Types.Buff;
using FaceTo = DefProto.TankBattle.Types.FaceTo;
using Result = DefProto.TankBattle.Types.Result;
using Side = DefProto.TankBattle.Types.PlayerType;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Server;

/// <summary>Creates, moves and destroys the tanks in a battle.</summary>
public sealed partial class TankRoom
{
    /// <summary>
    /// BeginRound calls SpawnEnemy this many times without checking maxEnemies, so a level can open
    /// with three enemies even if the limit is 2.
    /// </summary>
    private const int SpawnPointCount = 3;
    private const int MinEnemies = 2;
    private const int Protected = 3;
    private const int Frozen = 5;
    private const int Dizzy = 6;
    private const double DizzyTime = 3;

    /// <summary>How long a new tank takes to appear, in seconds. It can't move until then.</summary>
    private const double SpawnTime = 1;

    /// <summary>
    /// Holds only tanks that are still in play, by Id. Win and defeat checks rely on destroyed
    /// tanks being gone from here.
    /// </summary>
    private readonly Dictionary<long, Tank> tanks = [];
    /// <summary>
    /// Enemies yet to appear. info.LeftEnemyType lists their types in the same order, so both must
    /// lose their first entry together.
    /// </summary>
    private readonly Queue<TableTankBattleTanks> comingEnemies = new();

    /// <summary>Number of enemies in the current level.</summary>
    private int enemyCount;
    private int maxEnemies;
    private int spawnedEnemyCount;
    /// <summary>
    /// Added to the table values of each enemy when it spawns.
    /// </summary>
    private (float Speed, float Least, float Most) difficulty;

    /// <summary>
    /// One stun per tank every 6 seconds, each lasting 3, leaves at least 3 seconds to play in
    /// between. It's created on first use because an initializer can't read the instance's Clock.
    /// </summary>
    private RateLimit<long> StunLimit => field ??= new RateLimit<long>(Clock, TimeSpan.FromSeconds(DizzyTime * 2), atOnce: 1);

    private bool IsFrozen => info.Buff.Any(buff => buff.Type == Frozen);

    private bool HasEnemies => tanks.Values.Any(tank => tank.PlayerType == Side.Penemy);

    /// <summary>Updates the positions of tanks that a player's client moves.</summary>
    internal void MoveTanks(Player player, IEnumerable<Tank> movedTanks)
    {
        var news = new SCTankBattleTankPush();
        foreach (var report in movedTanks)
        {
            // Skips reports for tanks that are already destroyed, that this player doesn't
            // control, or that lie outside the field. The rest of the batch still counts.
            if (!tanks.TryGetValue(report.Id, out var tank) || !CanControl(player, tank.PlayerType) || !IsNearField(report.Position))
                continue;
            (tank.Position, tank.FaceTo, tank.Speed) = (report.Position, report.FaceTo, report.Speed);
            // The indexer lets a tank occur twice in one batch, where Add would throw.
            news.Tanks[tank.Id] = tank;
            // UpdateBattle chooses another simulator if this time gets too old.
            if (tank.PlayerType == Side.Penemy) lastSimulatorReport = Clock.Now;
        }
        if (news.Tanks.Count > 0) Push("room.tankbattle.tank_push", news, except: player);
    }

    private static bool IsNearField(Vector2? place, float tolerance = 0) =>
        place is not null && IsCoordinateNearField(place.X, tolerance) && IsCoordinateNearField(place.Y, tolerance);

    /// <summary>
    /// Both bounds are exclusive. NaN fails the comparisons, so it's rejected too.
    /// </summary>
    private static bool IsCoordinateNearField(float coordinate, float tolerance) =>
        coordinate > -4 - tolerance && coordinate < TankMap.Size + 5 + tolerance;

    private Tank? FindTank(Player player) =>
        tanks.Values.FirstOrDefault(tank => (int)tank.PlayerType == playerNumbers.GetValueOrDefault(player.Uid));

    /// <summary>
    /// Only builds the tank. The caller must add it to the dictionary and push it. The position is
    /// cloned so that the tank doesn't share an object with the map's spawn point.
    /// </summary>
    private Tank CreateTank(TableTankBattleTanks row, Side side, Vector2 place) => new()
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

    private TableTankBattleTanks FindTankRow(int type, int level) => TankRows.Find(row => row.TankType == type && row.Level == level)!;

    private TableTankBattleTanks FindTankRow(TankBattle.Types.Player player) =>
        FindTankRow(player.Number == 1 ? Rules.Player1TankType : Rules.Player2TankType, player.TankLevel);

    private void PushState(Tank tank) => Push("room.tankbattle.tank_push", new SCTankBattleTankPush { Tanks = { [tank.Id] = tank } });

    private void PrepareEnemies(TableTankBattleLevel row, int levelsPastLast)
    {
        comingEnemies.Clear();
        spawnedEnemyCount = 0;
        // With 5 enemies in the table and 2 lost attempts, 3 may be alive at once.
        maxEnemies = Math.Max(row.EnemyTankAliveCount - lostAttempts, MinEnemies);
        difficulty = (
            row.MoveSpeedDelta + levelsPastLast * Rules.UnlimitedEnemyTankMoveSpeedDelta,
            row.AttackIntervalMinDelta + levelsPastLast * Rules.UnlimitedEnemyTankAttackIntervalMinDelta,
            row.AttackIntervalMaxDelta + levelsPastLast * Rules.UnlimitedEnemyTankAttackIntervalMaxDelta);
        // Each pair is an id and a count, so [[7, 2], [9, 1]] becomes 7, 7, 9. Random enemies
        // replace the ids below, but their number stays the same.
        var order = row.EnemyTank!.SelectMany(pair => Enumerable.Repeat(pair[0], pair[1])).ToList();
        // Once all levels have been completed, they repeat with random enemies.
        if (levelsPastLast > 0) order = order.ConvertAll(_ => PickWeightedId(Rules.UnlimitedEnemyTankIDList!));
        foreach (var id in order) comingEnemies.Enqueue(TankRows.Find(kind => kind.ID == id)!);
        // Stays fixed while the queue shrinks, because DestroyTank divides by it to calculate
        // progress.
        enemyCount = comingEnemies.Count;
        info.LeftEnemyType.Add(comingEnemies.Select(kind => kind.TankType));
        foreach (var kind in comingEnemies.Distinct()
            .Concat(TankRows.Where(kind => kind.TankType == Rules.Player1TankType || kind.TankType == Rules.Player2TankType)))
            info.ConfigTanks.Add(CreateTank(kind, Side.Pidle, new Vector2()));
    }

    private int PickWeightedId(int[][] weightedIds)
    {
        // With [[7, 3], [9, 1]], the draw is 0 to 3. A draw of 2 drops to -1 at the first pair and
        // gives 7. A draw of 3 drops to 0, then to -1, and gives 9.
        var at = Random.Next(weightedIds.Sum(pair => pair[1]));
        foreach (var pair in weightedIds)
            if ((at -= pair[1]) < 0) return pair[0];
        // Reached if all weights are zero, since no subtraction then gets below zero.
        return weightedIds[0][0];
    }

    /// <summary>
    /// Each run schedules the next one. The chain stops by itself when the level ends or pauses,
    /// because RunLaterInLevel then drops the action.
    /// </summary>
    private void KeepSpawningEnemies() => RunLaterInLevel(Rules.EnemyFlushDelay, () =>
    {
        if (tanks.Values.Count(tank => tank.PlayerType == Side.Penemy) < maxEnemies) SpawnEnemy();
        KeepSpawningEnemies();
    });

    private void SpawnEnemy()
    {
        // Leaves the queue and the counter untouched if all places are blocked, so a later run can
        // try again.
        if (comingEnemies.Count == 0 || FindEnemySpawnPoint() is not { } place) return;
        // Must follow the search for a place, which uses the old count. The check for props below
        // counts from 1.
        spawnedEnemyCount++;
        info.LeftEnemyType.RemoveAt(0);
        var tank = CreateTank(comingEnemies.Dequeue(), Side.Penemy, place);
        tank.MaxSpeed += difficulty.Speed;
        tank.AttackIntervalMin = Math.Max(tank.AttackIntervalMin + difficulty.Least, 0.3f);
        // Keeps the longest interval from falling below the shortest after both have been
        // adjusted.
        tank.AttackIntervalMax = Math.Max(tank.AttackIntervalMax + difficulty.Most, tank.AttackIntervalMin);
        tank.WithProps = Rules.EnemyWithPropsIndex?.Contains(spawnedEnemyCount) == true;
        tanks.Add(tank.Id, tank);
        PushState(tank);
        PushState();
    }

    /// <summary>Returns the next free place where an enemy can appear, or null if tanks are blocking all of them.</summary>
    private Vector2? FindEnemySpawnPoint()
    {
        Vector2[] places = [map.Record.Enemy2BornPos, map.Record.Enemy1BornPos, map.Record.Enemy3BornPos];
        // Starts one place further after each spawn. With 4 spawned, the turns 4, 5 and 6 try the
        // places at index 1, 2 and 0.
        return Enumerable.Range(spawnedEnemyCount, places.Length).Select(turn => places[turn % places.Length])
            .FirstOrDefault(
                place => !tanks.Values.Any(tank => MathF.Abs(tank.Position.X - place.X) < 1 && MathF.Abs(tank.Position.Y - place.Y) < 1));
    }

    private void SpawnPlayerTank(Player player)
    {
        var own = info.Players[player.Uid];
        var tank = CreateTank(FindTankRow(own), (Side)own.Number, own.Number == 1 ? map.Record.Player1BornPos : map.Record.Player2BornPos);
        tanks.Add(tank.Id, tank);
        if (player is Resident) drivers[tank.Id] = new Driver();
        // Also pushes the new tank to the clients. The protection includes the time the tank takes
        // to appear.
        GiveBuff(tank, Protected, SpawnTime + Rules.ProtectTankBornBuffDuration);
    }

    /// <summary>Gives a tank a buff for a number of seconds, and sends the tank's state to all clients.</summary>
    private void GiveBuff(Tank tank, int buffType, double seconds)
    {
        // A new buff replaces one of the same type, so durations don't add up.
        foreach (var old in tank.Buff.Where(buff => buff.Type == buffType).ToList()) tank.Buff.Remove(old);
        // Keep a reference to this buff, so that the timer below doesn't remove a newer one.
        var newBuff = new Buff { Type = buffType, StartTime = Clock.Milliseconds, Duration = (long)(seconds * 1000) };
        tank.Buff.Add(newBuff);
        PushState(tank);
        RunLaterInLevel(seconds, () =>
        {
            // Compares references because protobuf messages are equal if their contents are.
            if (!tanks.ContainsKey(tank.Id) || !tank.Buff.Any(buff => ReferenceEquals(buff, newBuff))) return;
            tank.Buff.Remove(newBuff);
            PushState(tank);
        });
    }

    private static bool HasBuff(Tank tank, int buffType) => tank.Buff.Any(one => one.Type == buffType);

    private void ApplyHit(Tank tank, TankBattle.Types.Bullet bullet)
    {
        // Comes first, so protection blocks stuns as well as damage.
        if (HasBuff(tank, Protected)) return;
        if (tank.PlayerType != Side.Penemy && bullet.PlayerType != Side.Penemy)
        {
            // Limit how often teammates can stun a tank. Otherwise, they could keep its player from playing.
            if (StunLimit.TryUse(tank.Id)) GiveBuff(tank, Dizzy, DizzyTime);
            return;
        }
        // Each hit costs at least 1 point, even if the bullet's power is 0.
        tank.Hp -= Math.Max(bullet.Power, 1);
        if (tank.Hp > 0) PushState(tank);
        else DestroyTank(tank, bullet.OwnTankId, info.Players.Values.FirstOrDefault(player => player.Number == (int)bullet.PlayerType));
    }

    /// <summary>Removes a destroyed tank from the battle.</summary>
    /// <param name="destroyerId">Id of the tank that has destroyed it, or 0 if there is none.</param>
    /// <param name="scorer">The player who gets the points, or null if there is none.</param>
    private void DestroyTank(Tank tank, long destroyerId, TankBattle.Types.Player? scorer = null)
    {
        (tank.IsDestroyed, tank.DestroyerTankId, tank.Hp) = (true, destroyerId, 0);
        // Must precede the checks below, which would otherwise still count this tank.
        tanks.Remove(tank.Id);
        drivers.Remove(tank.Id);
        PushState(tank);
        // Hits after the end of a level don't change the result.
        if (!IsRunning) return;
        if (tank.PlayerType != Side.Penemy)
        {
            OnPlayerTankDestroyed((int)tank.PlayerType);
            return;
        }
        scorer?.DestroyTanks.Add(tank.Id, tank);
        if (tank.WithProps) AddRandomProp();
        // With 20 enemies in the level, 5 waiting and 3 on the field, progress is 1 - 8 / 20 =
        // 0.6.
        ShowProgressToOpponents(
            1 - (comingEnemies.Count + tanks.Values.Count(other => other.PlayerType == Side.Penemy)) / (float)enemyCount);
        if (comingEnemies.Count == 0 && !HasEnemies) EndLevel(Result.Rwin);
    }

    private void OnPlayerTankDestroyed(int playerNumber)
    {
        if (Players.FirstOrDefault(player => playerNumbers[player.Uid] == playerNumber) is not { } player) return;
        var own = info.Players[player.Uid];
        // The replacement tank is created from this level, so upgrades are lost with the old tank.
        own.TankLevel = 1;
        // Lives counts spare tanks, not the one in play. A player without spares is out, but the
        // level goes on while a teammate has a tank or lives.
        if (own.Lives == 0)
        {
            EndLevelIfDefeated();
            return;
        }
        RunLaterInLevel(SpawnTime, () =>
        {
            // The player may have left during the delay.
            if (!Players.Contains(player)) return;
            // Subtract the life only now. Otherwise, a player waiting for their last tank would already count as defeated.
            own.Lives--;
            PushState();
            SpawnPlayerTank(player);
        });
    }
}
