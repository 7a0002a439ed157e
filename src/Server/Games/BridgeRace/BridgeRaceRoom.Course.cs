/*
 * Fills the two levels of a bridge race course with bricks, buff doors and traps. SetUpCourse
 * places the first objects and starts the repeating timers that add more. Each timer goes through
 * AddObjectsDuringRace, which remembers lastId, runs the action and pushes only the objects with
 * higher ids. This works because all objects take their ids from that one growing counter. Random
 * places come from FindFreePlace, which keeps a distance from the positions it is given: bricks
 * avoid bricks of their level, while doors and traps avoid each other.
 */
using DefProto;
using Tables;
using Brick = DefProto.BridgeRace.Types.Brick;
using Machine = DefProto.BridgeRace.Types.Machine;
using MachineType = DefProto.BridgeRace.Types.MachineType;
using Point = System.Numerics.Vector2;
using Props = DefProto.BridgeRace.Types.Props;

namespace Server;

/// <summary>Places bricks, doors and traps on the course of a bridge race, before the start and during the race.</summary>
public sealed partial class BridgeRaceRoom
{
    /// <summary>
    /// Limits the search on a crowded level, where no place may be far enough from the others.
    /// </summary>
    private const int MaxTries = 30;
    private const int MarshKinds = 2;

    private readonly Dictionary<long, Brick> bricks = [];
    private readonly Dictionary<long, Props> doors = [];
    private readonly Dictionary<long, Machine> traps = [];
    /// <summary>
    /// Shared by bricks, doors, traps and buffs. It must only grow, or new objects would be missing
    /// from the updates.
    /// </summary>
    private long lastId;

    private void SetUpCourse()
    {
        var rules = Rules;
        AddBricks(1, rules.InitialSceneBrickInitialAmount);
        AddBricks(2, rules.SecondSceneBrickInitialAmount);
        AddDoors();
        // Wheels stand at fixed places on level 2, so the loop below skips their row instead of
        // placing them at random.
        foreach (var place in rules.MachineWheelPositions ?? []) AddTrap(MachineType.Mtwheel, 2, new Point(place[0], place[1]));
        foreach (var row in Server.Tables.Get<TableBridgeRace_Machine>()!.Rows)
        {
            if (row.Type == (int)MachineType.Mtwheel) continue;
            AddTraps(row);
            // Without a refresh time, the traps placed above are the only ones of this row.
            if (row.RefreshTime > 0) RunEvery(TimeSpan.FromSeconds(row.RefreshTime), () => AddObjectsDuringRace(() => AddTraps(row)));
        }
        RunEvery(
            TimeSpan.FromSeconds(rules.InitialSceneBrickRefreshTime),
            () => AddObjectsDuringRace(() => RefillBricks(1, rules.InitialSceneBrickInitialAmount, rules.InitialSceneBrickRefreshAmount)));
        RunEvery(
            TimeSpan.FromSeconds(rules.SecondSceneBrickRefreshTime),
            () => AddObjectsDuringRace(() => RefillBricks(2, rules.SecondSceneBrickInitialAmount, rules.SecondSceneBrickRefreshAmount)));
        RunEvery(TimeSpan.FromSeconds(rules.BuffDoorRefreshTime), () => AddObjectsDuringRace(AddDoors));
    }

    /// <summary>Runs an action that adds objects to the course during the race, and sends only the new objects to the players.</summary>
    private void AddObjectsDuringRace(Action addObjects)
    {
        // The timers also fire while no race is running.
        if (!IsRunning) return;
        var known = lastId;
        addObjects();
        if (lastId == known) return;
        var update = CreateUpdate();
        update.Bricks.Add(bricks.Values.Where(brick => brick.Id > known));
        update.Props.Add(doors.Values.Where(door => door.Id > known));
        update.Machines.Add(traps.Values.Where(machine => machine.Id > known));
        Push("room.bridgerace.update_push", update);
    }

    /// <summary>
    /// With a maximum of 50, 47 bricks present and 5 to add, only 3 are added. On a full level the
    /// count is 0 or less, and AddBricks does nothing.
    /// </summary>
    private void RefillBricks(int level, int maxTotal, int maxAdded) =>
        AddBricks(level, Math.Min(maxAdded, maxTotal - bricks.Values.Count(brick => brick.LevelId == level)));

    private void AddBricks(int level, int count)
    {
        var gap = level == 1 ? Rules.InitialSceneBrickMinGap : Rules.SecondSceneBrickMinGap;
        while (count-- > 0)
        {
            // The query is built for each brick, so it includes those just added by this loop.
            var place = FindFreePlace(level, gap, bricks.Values.Where(brick => brick.LevelId == level).Select(brick => brick.Position));
            bricks.Add(++lastId, new Brick { Id = lastId, LevelId = level, Position = ToPosition(level, place) });
        }
    }

    private void AddDoors()
    {
        // Worked out once, before doors.Count grows. With 8 doors, a maximum of 10 and a refresh
        // of 4, 2 are added.
        for (var i = Math.Min(Rules.BuffDoorRefreshAmount, Rules.BuffDoorAmountMax - doors.Count); i > 0; i--)
        {
            var row = PickRandomDoor(Server.Tables.Get<TableBridgeRace_Props>()!.Rows);
            // An even number of doors gives level 1 and an odd number level 2, so new doors
            // alternate between them.
            var level = 1 + doors.Count % 2;
            // Id must be set before Buff, because CreateBuff increases lastId as well. A door with
            // id 7 gets a buff with id 8.
            doors.Add(
                ++lastId,
                new Props
                {
                    Id = lastId, TemplateId = row.ID, LevelId = level,
                    Position = ToPosition(level, FindFreePlace(level, 5, FindObstaclePositions(level))),
                    Buff = CreateBuff(row.Buff)
                });
        }
    }

    private void AddTraps(TableBridgeRace_Machine row)
    {
        for (var i = 0; i < row.RefreshAmount; i++)
        {
            // Starts at level 1 on each refresh, so three traps go to levels 1, 2 and 1.
            var level = 1 + i % 2;
            AddTrap((MachineType)row.Type, level, FindFreePlace(level, Math.Max(row.MinGap, 3), FindObstaclePositions(level)));
        }
    }

    private void AddTrap(MachineType type, int level, Point place)
    {
        var row = FindTrapRow(type);
        // Traps placed before the start only begin to age when the race does.
        var start = Math.Max(Clock.Milliseconds, beginDeadline);
        // A Deadline of -1 marks a trap that doesn't expire.
        traps.Add(++lastId, new Machine
        {
            Id = lastId,
            Type = type,
            Position = ToPosition(level, place),
            StartTimestamp = start,
            Deadline = row.LiveDuration > 0 ? start + row.LiveDuration * 1000L : -1,
            SpikesInitialState = (Machine.Types.SpikesState)Random.Next(2),
            MarshType = type == MachineType.Mtmarsh ? 1 + Random.Next(MarshKinds) : 0,
        });
        // Keep an expired trap for three more seconds, because clients may still report its hits.
        if (row.LiveDuration > 0)
            RunAfter(TimeSpan.FromMilliseconds(traps[lastId].Deadline - Clock.Milliseconds + 3000), CreateTrapRemoval(lastId));
    }

    /// <summary>
    /// The parameter keeps this trap's id. A lambda that read lastId directly would see a later
    /// value when the timer fires.
    /// </summary>
    private Action CreateTrapRemoval(long trapId) => () => traps.Remove(trapId);

    private TableBridgeRace_Machine FindTrapRow(MachineType type) =>
        Server.Tables.Get<TableBridgeRace_Machine>()!.Rows.First(row => row.Type == (int)type);

    /// <summary>
    /// Compares heights to find the objects on the same level, with some tolerance for rounding.
    /// </summary>
    private IEnumerable<DefProto.Vector3> FindObstaclePositions(int level)
    {
        var height = GetLevelHeight(level);
        return traps.Values.Select(machine => machine.Position)
            .Concat(doors.Values.Select(door => door.Position))
            .Where(place => MathF.Abs(place.Y - height) < 0.1f);
    }

    /// <summary>
    /// Level 1 lies at height 0, and level 2 at the top of a complete bridge.
    /// </summary>
    private float GetLevelHeight(int level) => (level - 1) * Rules.BuildBridgeWithBricksAmount * BrickRise;

    /// <summary>
    /// A Point is a place on the ground, so its Y becomes Z here.
    /// </summary>
    private DefProto.Vector3 ToPosition(int level, Point place) => new() { X = place.X, Y = GetLevelHeight(level), Z = place.Y };

    /// <summary>Returns a random place that isn't too close to the taken positions, if possible.</summary>
    private Point FindFreePlace(int level, float minGap, IEnumerable<DefProto.Vector3> takenPositions)
    {
        var taken = takenPositions.Select(other => new Point(other.X, other.Z)).ToList();
        var zone = (level == 1 ? Rules.InitialSceneZone : Rules.SecondSceneZone)!;
        // Starting at -1 lets the first try count even if it is right on top of another object.
        var (best, widest) = (default(Point), -1f);
        for (var i = 0; i < MaxTries && widest < minGap; i++)
        {
            var place = new Point(PickNumberBetween(zone[0][0], zone[1][0]), PickNumberBetween(zone[0][1], zone[1][1]));
            // The distance to the nearest taken position. With none taken, the first try is good
            // enough.
            var room = taken.Count == 0 ? minGap : taken.Min(other => Point.Distance(other, place));
            if (room > widest) (best, widest) = (place, room);
        }
        return best;
    }

    private float PickNumberBetween(float min, float max) => min + (max - min) * Random.NextSingle();

    private TableBridgeRace_Props PickRandomDoor(List<TableBridgeRace_Props> rows)
    {
        // Picks a row in proportion to its weight. With weights 2, 3 and 5, a draw of 4 drops to 2
        // and then to -1, which selects the second row.
        var left = Random.Next(rows.Sum(row => row.Weight));
        return rows.First(row => (left -= row.Weight) < 0);
    }

    /// <summary>Creates a buff whose duration starts now.</summary>
    private BridgeRace.Types.Buff CreateBuff(int type)
    {
        var row = Server.Tables.Get<TableBridgeRace_Buff>()!.Rows.First(row => row.Type == type);
        // Effects that are switched off in the row are sent as 0.
        return new BridgeRace.Types.Buff
        {
            Id = ++lastId,
            SpeedUp = row.Speedup ? row.SpeedupParam : 0,
            MultiplePickup = row.MutiplePickup ? row.MutiplePickupParam : 0,
            AddBricks = row.AddBricks ? row.AddBricksParam : 0,
            IsInvincibility = row.ProtectPlayer ? 1 : 0,
            Deadline = Clock.Milliseconds + row.Duration * 1000L,
        };
    }
}
