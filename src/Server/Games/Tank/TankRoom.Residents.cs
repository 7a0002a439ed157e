using DefProto;
using Tables;
using FaceTo = DefProto.TankBattle.Types.FaceTo;
using Side = DefProto.TankBattle.Types.PlayerType;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Server;

/// <summary>Drives the residents' tanks, which guard the lower part of the field. Grid positions are counted in half tiles.</summary>
public sealed partial class TankRoom
{
    private const int MaxGridPosition = TankMap.Size * 2;
    private const int WallCost = 4;
    private const int TeammateCost = 6;

    /// <summary>The highest row in which residents usually attack enemies. They leave the rows above it to their teammate.</summary>
    private const float GuardedRows = 8;
    private const int WaitingRow = 3;

    /// <summary>How far residents drive for a useful prop when there is no enemy to attack, in tiles.</summary>
    private const float MaxDetour = 6;
    private const float TouchReach = 0.8f;

    private static readonly FaceTo[] Directions = [FaceTo.Ftup, FaceTo.Ftleft, FaceTo.Ftright, FaceTo.Ftdown];

    private readonly Dictionary<long, Driver> drivers = [];

    private void UpdateResidentTanks()
    {
        if (drivers.Count == 0) return;
        var news = new SCTankBattleTankPush();
        foreach (var (id, driver) in drivers.ToList())
        {
            var tank = tanks[id];
            var (x, y, face) = (tank.Position.X, tank.Position.Y, tank.FaceTo);
            driver.Age += UpdateInterval.TotalSeconds;
            driver.ReloadTime -= UpdateInterval.TotalSeconds;
            if (driver.Age < SpawnTime || HasBuff(tank, Dizzy)) continue;
            tank.Speed = new Vector2();
            DriveTank(tank, driver);
            PickUpNearbyProp(tank);
            if ((x, y, face) != (tank.Position.X, tank.Position.Y, tank.FaceTo)) news.Tanks[id] = tank;
        }
        if (news.Tanks.Count > 0) Push("room.tankbattle.tank_push", news);
    }

    private void DriveTank(Tank tank, Driver driver)
    {
        // Keep driving until the tank has reached the next grid position.
        if (driver.Goal is { } goal && !HasReached(tank, goal))
        {
            MoveTowards(tank, goal);
            return;
        }
        driver.Goal = null;
        if (Array.Find(Directions, face => CanSafelyHitEnemy(tank, face)) is var aim && aim != FaceTo.Ftidle)
        {
            Shoot(tank, driver, aim);
            return;
        }
        if (FindDrivingDirection(tank) is not { } face) return;
        var (x, y) = GetGridPosition(tank);
        var (right, up) = GetDirection(face);
        (x, y) = (x + (int)right, y + (int)up);
        if (!IsFreeForTank(x, y)) Shoot(tank, driver, face);
        else if (!tanks.Values.Any(other => other != tank && IsBlockedBy(tank, other, face)))
        {
            tank.FaceTo = face;
            driver.Goal = (x, y);
            MoveTowards(tank, (x, y));
        }
    }

    /// <summary>Picks up a useful prop if a resident's tank is close to one. Harmful props are left alone.</summary>
    private void PickUpNearbyProp(Tank tank)
    {
        if (Players.FirstOrDefault(player => playerNumbers[player.Uid] == (int)tank.PlayerType) is not { } player) return;
        var found = info.Props.Values.Where(IsUseful).FirstOrDefault(
            prop => MathF.Abs(prop.Position.X - tank.Position.X) < TouchReach && MathF.Abs(prop.Position.Y - tank.Position.Y) < TouchReach);
        if (found is not null) TryTakeProp(player, found.Id);
    }

    private bool IsUseful(TankBattle.Types.Props prop) => Server.Tables.Get<TableTankBattleProps>()!.Find(prop.Type) is { Vertigo: false };

    private static bool IsBlockedBy(Tank tank, Tank other, FaceTo direction)
    {
        var (x, y) = GetDirection(direction);
        var (right, up) = (other.Position.X - tank.Position.X, other.Position.Y - tank.Position.Y);
        return right * x + up * y is > 0 and < 1.3f && MathF.Abs(right * y + up * x) < 0.9f;
    }

    private static (int X, int Y) GetGridPosition(Tank tank) =>
        (Math.Clamp((int)MathF.Round(tank.Position.X * 2), 2, MaxGridPosition),
            Math.Clamp((int)MathF.Round(tank.Position.Y * 2), 2, MaxGridPosition));

    private static bool HasReached(Tank tank, (int X, int Y) gridPosition) =>
        tank.Position.X == gridPosition.X / 2f && tank.Position.Y == gridPosition.Y / 2f;

    private static void MoveTowards(Tank tank, (int X, int Y) gridPosition)
    {
        var reach = tank.MaxSpeed * (float)UpdateInterval.TotalSeconds;
        float Toward(float from, float to) => from + Math.Clamp(to - from, -reach, reach);
        tank.Position = TankMap.CreateVector(Toward(tank.Position.X, gridPosition.X / 2f), Toward(tank.Position.Y, gridPosition.Y / 2f));
        var (x, y) = GetDirection(tank.FaceTo);
        tank.Speed = TankMap.CreateVector(x, y);
    }

    private void Shoot(Tank tank, Driver driver, FaceTo face)
    {
        tank.FaceTo = face;
        if (driver.ReloadTime > 0) return;
        var (x, y) = GetDirection(face);
        if (TryFireBullet(tank, face, TankMap.CreateVector(tank.Position.X + x * MuzzleReach, tank.Position.Y + y * MuzzleReach)))
            driver.ReloadTime = 0.7 + Random.NextDouble() * 1.1;
    }

    /// <summary>Returns whether a shot would hit an enemy without endangering the players' own base.</summary>
    private bool CanSafelyHitEnemy(Tank tank, FaceTo face)
    {
        var (right, up) = GetDirection(face);
        for (var distance = 0.5f; ; distance += 0.25f)
        {
            var (x, y) = (tank.Position.X + right * distance, tank.Position.Y + up * distance);
            var (column, row) = (TankMap.ToPieceIndex(x), TankMap.ToPieceIndex(y));
            var met = tanks.Values.FirstOrDefault(
                other => other != tank && MathF.Abs(other.Position.X - x) < HalfTankSize && MathF.Abs(other.Position.Y - y) < HalfTankSize);
            if (met is not null) return met.PlayerType == Side.Penemy && !IsBaseInLineOfFire(column, row, face);
            if (map.StopsBullets(column, row)) return false;
        }
    }

    private static bool IsBaseInLineOfFire(int column, int row, FaceTo face)
    {
        var (right, up) = GetDirection(face);
        for (; column is >= 0 and < TankMap.PiecesAcross && row is >= 0 and < TankMap.PiecesAcross; column += (int)right, row += (int)up)
            if (TankMap.IsBaseOrItsWall(column, row)) return true;
        return false;
    }

    private bool IsFreeForTank(int gridX, int gridY)
    {
        if (gridX is < 2 or > MaxGridPosition || gridY is < 2 or > MaxGridPosition) return false;
        for (var piece = 0; piece < 16; piece++)
            if (map.StopsTanks(gridX * 2 - 4 + piece % 4, gridY * 2 - 4 + piece / 4)) return false;
        return true;
    }

    /// <summary>
    /// Returns the cost of driving to a grid position, or null if it's blocked. Walls cost more, because the tank must shoot them away
    /// first.
    /// </summary>
    private int? GetDrivingCost(int gridX, int gridY)
    {
        if (gridX is < 2 or > MaxGridPosition || gridY is < 2 or > MaxGridPosition) return null;
        var cost = 1;
        for (var piece = 0; piece < 16; piece++)
        {
            var (column, row) = (gridX * 2 - 4 + piece % 4, gridY * 2 - 4 + piece / 4);
            if (!map.StopsTanks(column, row)) continue;
            if (TankMap.IsBaseOrItsWall(column, row) || map.GetTileAt(column, row) is not { ItemType: TankBattle.Types.MapItemType.Wall })
                return null;
            cost = WallCost;
        }
        return cost;
    }

    /// <summary>
    /// Returns the grid position to which a resident's tank should drive. Enemies near the base come first, then useful props.
    /// </summary>
    private (int X, int Y) ChooseDrivingGoal(Tank tank)
    {
        var home = map.Base.Position;
        // Leave the upper part of the field to the teammate, unless they have no tank or no more enemies are coming.
        var isOnGuard = comingEnemies.Count > 0 && tanks.Values.Any(other => other != tank && other.PlayerType != Side.Penemy);
        var enemy = tanks.Values.Where(other => other.PlayerType == Side.Penemy && (!isOnGuard || other.Position.Y <= GuardedRows))
            .MinBy(other => MathF.Abs(other.Position.X - home.X) + MathF.Abs(other.Position.Y - home.Y));
        if (enemy is not null) return GetGridPosition(enemy);
        var propPosition = info.Props.Values.Where(IsUseful).Select(
            prop => (prop.Position, Way: MathF.Abs(prop.Position.X - tank.Position.X) + MathF.Abs(prop.Position.Y - tank.Position.Y)))
            .Where(prop => prop.Way <= MaxDetour).OrderBy(prop => prop.Way).FirstOrDefault().Position;
        if (propPosition is not null) return ((int)(propPosition.X * 2), (int)(propPosition.Y * 2));
        var startPosition = tank.PlayerType == Side.Pplayer1 ? map.Record.Player1BornPos : map.Record.Player2BornPos;
        return ((int)startPosition.X * 2, WaitingRow * 2);
    }

    /// <summary>
    /// Returns the direction in which a tank must drive to reach its goal, or null if it's already there or the way is blocked.
    /// </summary>
    private FaceTo? FindDrivingDirection(Tank tank)
    {
        var (start, goal) = (GetGridPosition(tank), ChooseDrivingGoal(tank));
        if (start == goal) return null;
        var friends = tanks.Values.Where(other => other != tank && other.PlayerType != Side.Penemy).Select(GetGridPosition).ToList();
        // Search backwards from the goal. The step that reaches the tank is then the first one that it must drive.
        var costs = new Dictionary<(int X, int Y), int> { [goal] = 0 };
        var open = new PriorityQueue<(int X, int Y), int>();
        open.Enqueue(goal, 0);
        while (open.TryDequeue(out var at, out var cost))
        {
            if (cost > costs[at]) continue;
            foreach (var face in Directions)
            {
                var (right, up) = GetDirection(face);
                var before = (X: at.X - (int)right, Y: at.Y - (int)up);
                if (before == start) return face;
                if (GetDrivingCost(before.X, before.Y) is not { } more) continue;
                if (friends.Exists(friend => Math.Abs(friend.X - before.X) < 2 && Math.Abs(friend.Y - before.Y) < 2)) more += TeammateCost;
                if (costs.TryGetValue(before, out var known) && known <= cost + more) continue;
                costs[before] = cost + more;
                open.Enqueue(before, cost + more);
            }
        }
        return null;
    }

    /// <summary>State of a resident who drives a tank.</summary>
    private sealed class Driver
    {
        /// <summary>Seconds since the tank was created.</summary>
        public double Age { get; set; }

        /// <summary>Seconds until the resident may shoot again.</summary>
        public double ReloadTime { get; set; }

        public (int X, int Y)? Goal { get; set; }
    }
}
