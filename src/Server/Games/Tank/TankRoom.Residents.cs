using DefProto;
using Tables;
using FaceTo = DefProto.TankBattle.Types.FaceTo;
using Side = DefProto.TankBattle.Types.PlayerType;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Server;

/// <summary>
/// How residents drive: they guard the lower part of the field and leave the rest to the other player. They go to meet the enemy
/// that is nearest to the base, and shoot what comes before their gun. They drive from half tile to half tile, which is how
/// places are counted here.
/// </summary>
public sealed partial class TankRoom
{
    private const int LastPlace = TankMap.Size * 2;
    private const int WallCost = 4;
    private const int TeammateCost = 6;

    /// <summary>Enemies above this row are none of their business.</summary>
    private const float Guarded = 8;
    private const int PostHeight = 3;

    /// <summary>They drive this far for something useful, when there is nothing else to do.</summary>
    private const float Detour = 6;
    private const float TouchReach = 0.8f;

    private static readonly FaceTo[] Faces = [FaceTo.Ftup, FaceTo.Ftleft, FaceTo.Ftright, FaceTo.Ftdown];

    private readonly Dictionary<long, Driver> drivers = [];

    private void DriveResidents()
    {
        if (drivers.Count == 0) return;
        var news = new SCTankBattleTankPush();
        foreach (var (id, driver) in drivers.ToList())
        {
            var tank = tanks[id];
            var (x, y, face) = (tank.Position.X, tank.Position.Y, tank.FaceTo);
            driver.Age += Beat.TotalSeconds;
            driver.Rest -= Beat.TotalSeconds;
            if (driver.Age < BirthTime || Has(tank, Dizzy)) continue;
            tank.Speed = new Vector2();
            Drive(tank, driver);
            PickUp(tank);
            if ((x, y, face) != (tank.Position.X, tank.Position.Y, tank.FaceTo)) news.Tanks[id] = tank;
        }
        if (news.Tanks.Count > 0) Push("room.tankbattle.tank_push", news);
    }

    private void Drive(Tank tank, Driver driver)
    {
        // Between two places it only goes on.
        if (driver.Goal is { } goal && !IsAt(tank, goal))
        {
            Approach(tank, goal);
            return;
        }
        driver.Goal = null;
        if (Array.Find(Faces, face => SeesEnemy(tank, face)) is var aim && aim != FaceTo.Ftidle)
        {
            Shoot(tank, driver, aim);
            return;
        }
        if (FindWay(tank) is not { } face) return;
        var (x, y) = PlaceOf(tank);
        var (right, up) = Way(face);
        (x, y) = (x + (int)right, y + (int)up);
        if (!CanStand(x, y)) Shoot(tank, driver, face);
        else if (!tanks.Values.Any(other => other != tank && IsBefore(tank, other, face)))
        {
            tank.FaceTo = face;
            driver.Goal = (x, y);
            Approach(tank, (x, y));
        }
    }

    /// <summary>Takes what helps, and drives round what doesn't.</summary>
    private void PickUp(Tank tank)
    {
        if (Players.FirstOrDefault(player => numbers[player.Uid] == (int)tank.PlayerType) is not { } player) return;
        var found = info.Props.Values.Where(IsUseful).FirstOrDefault(
            prop => MathF.Abs(prop.Position.X - tank.Position.X) < TouchReach && MathF.Abs(prop.Position.Y - tank.Position.Y) < TouchReach);
        if (found is not null) Take(player, found.Id);
    }

    private bool IsUseful(TankBattle.Types.Props prop) => Server.Tables.Get<TableTankBattleProps>()!.Find(prop.Type) is { Vertigo: false };

    private static bool IsBefore(Tank tank, Tank other, FaceTo face)
    {
        var (x, y) = Way(face);
        var (right, up) = (other.Position.X - tank.Position.X, other.Position.Y - tank.Position.Y);
        return right * x + up * y is > 0 and < 1.3f && MathF.Abs(right * y + up * x) < 0.9f;
    }

    private static (int X, int Y) PlaceOf(Tank tank) =>
        (Math.Clamp((int)MathF.Round(tank.Position.X * 2), 2, LastPlace), Math.Clamp((int)MathF.Round(tank.Position.Y * 2), 2, LastPlace));

    private static bool IsAt(Tank tank, (int X, int Y) place) => tank.Position.X == place.X / 2f && tank.Position.Y == place.Y / 2f;

    private static void Approach(Tank tank, (int X, int Y) place)
    {
        var reach = tank.MaxSpeed * (float)Beat.TotalSeconds;
        float Toward(float from, float to) => from + Math.Clamp(to - from, -reach, reach);
        tank.Position = TankMap.At(Toward(tank.Position.X, place.X / 2f), Toward(tank.Position.Y, place.Y / 2f));
        var (x, y) = Way(tank.FaceTo);
        tank.Speed = TankMap.At(x, y);
    }

    private void Shoot(Tank tank, Driver driver, FaceTo face)
    {
        tank.FaceTo = face;
        if (driver.Rest > 0) return;
        var (x, y) = Way(face);
        if (Fire(tank, face, TankMap.At(tank.Position.X + x * MuzzleReach, tank.Position.Y + y * MuzzleReach)))
            driver.Rest = 0.7 + Random.NextDouble() * 1.1;
    }

    /// <summary>An enemy is in the line of fire, with neither iron, friend nor the base before or behind it.</summary>
    private bool SeesEnemy(Tank tank, FaceTo face)
    {
        var (right, up) = Way(face);
        for (var distance = 0.5f; ; distance += 0.25f)
        {
            var (x, y) = (tank.Position.X + right * distance, tank.Position.Y + up * distance);
            var (column, row) = (TankMap.PieceAt(x), TankMap.PieceAt(y));
            var met = tanks.Values.FirstOrDefault(
                other => other != tank && MathF.Abs(other.Position.X - x) < TankHalf && MathF.Abs(other.Position.Y - y) < TankHalf);
            if (met is not null) return met.PlayerType == Side.Penemy && !IsHomeBehind(column, row, face);
            if (map.StopsBullets(column, row)) return false;
        }
    }

    private static bool IsHomeBehind(int column, int row, FaceTo face)
    {
        var (right, up) = Way(face);
        for (; column is >= 0 and < TankMap.PiecesAcross && row is >= 0 and < TankMap.PiecesAcross; column += (int)right, row += (int)up)
            if (TankMap.IsHome(column, row)) return true;
        return false;
    }

    private bool CanStand(int x, int y)
    {
        if (x is < 2 or > LastPlace || y is < 2 or > LastPlace) return false;
        for (var piece = 0; piece < 16; piece++)
            if (map.StopsTanks(x * 2 - 4 + piece % 4, y * 2 - 4 + piece / 4)) return false;
        return true;
    }

    /// <summary>What it costs to get to a place: more through a wall, which must be shot away first; none where nobody gets.</summary>
    private int? CostOf(int x, int y)
    {
        if (x is < 2 or > LastPlace || y is < 2 or > LastPlace) return null;
        var cost = 1;
        for (var piece = 0; piece < 16; piece++)
        {
            var (column, row) = (x * 2 - 4 + piece % 4, y * 2 - 4 + piece / 4);
            if (!map.StopsTanks(column, row)) continue;
            if (TankMap.IsHome(column, row) || map.TileAt(column, row) is not { ItemType: TankBattle.Types.MapItemType.Wall }) return null;
            cost = WallCost;
        }
        return cost;
    }

    /// <summary>Where the enemy is that has come nearest to the base, or where to wait for the next one.</summary>
    private (int X, int Y) FindGoal(Tank tank)
    {
        var home = map.Base.Position;
        // The last ones are looked for everywhere, and so are all when nobody else does it.
        var isOnGuard = coming.Count > 0 && tanks.Values.Any(other => other != tank && other.PlayerType != Side.Penemy);
        var enemy = tanks.Values.Where(other => other.PlayerType == Side.Penemy && (!isOnGuard || other.Position.Y <= Guarded))
            .MinBy(other => MathF.Abs(other.Position.X - home.X) + MathF.Abs(other.Position.Y - home.Y));
        if (enemy is not null) return PlaceOf(enemy);
        var treat = info.Props.Values.Where(IsUseful).Select(
            prop => (prop.Position, Way: MathF.Abs(prop.Position.X - tank.Position.X) + MathF.Abs(prop.Position.Y - tank.Position.Y)))
            .Where(prop => prop.Way <= Detour).OrderBy(prop => prop.Way).FirstOrDefault().Position;
        if (treat is not null) return ((int)(treat.X * 2), (int)(treat.Y * 2));
        var born = tank.PlayerType == Side.Pplayer1 ? map.Record.Player1BornPos : map.Record.Player2BornPos;
        return ((int)born.X * 2, PostHeight * 2);
    }

    /// <summary>The first step of the cheapest way to where the tank wants to be; none when it is there, or can't get there.</summary>
    private FaceTo? FindWay(Tank tank)
    {
        var (start, goal) = (PlaceOf(tank), FindGoal(tank));
        if (start == goal) return null;
        var friends = tanks.Values.Where(other => other != tank && other.PlayerType != Side.Penemy).Select(PlaceOf).ToList();
        // From the enemy outward, so that the last step found is the first to drive.
        var costs = new Dictionary<(int X, int Y), int> { [goal] = 0 };
        var open = new PriorityQueue<(int X, int Y), int>();
        open.Enqueue(goal, 0);
        while (open.TryDequeue(out var at, out var cost))
        {
            if (cost > costs[at]) continue;
            foreach (var face in Faces)
            {
                var (right, up) = Way(face);
                var before = (X: at.X - (int)right, Y: at.Y - (int)up);
                if (before == start) return face;
                if (CostOf(before.X, before.Y) is not { } more) continue;
                if (friends.Exists(friend => Math.Abs(friend.X - before.X) < 2 && Math.Abs(friend.Y - before.Y) < 2)) more += TeammateCost;
                if (costs.TryGetValue(before, out var known) && known <= cost + more) continue;
                costs[before] = cost + more;
                open.Enqueue(before, cost + more);
            }
        }
        return null;
    }

    /// <summary>What a resident in a tank is up to.</summary>
    private sealed class Driver
    {
        /// <summary>Seconds since the tank appeared.</summary>
        public double Age { get; set; }

        /// <summary>Seconds until the next shot.</summary>
        public double Rest { get; set; }

        public (int X, int Y)? Goal { get; set; }
    }
}
