using DefProto;
using Tables;
using Brick = DefProto.BridgeRace.Types.Brick;
using Machine = DefProto.BridgeRace.Types.Machine;
using MachineType = DefProto.BridgeRace.Types.MachineType;
using Point = System.Numerics.Vector2;
using Props = DefProto.BridgeRace.Types.Props;

namespace Server;

/// <summary>What lies and stands on the course, and what comes there in the course of the race.</summary>
public sealed partial class BridgeRaceRoom
{
    private const int MostTries = 30;
    private const int MarshKinds = 2;

    private readonly Dictionary<long, Brick> bricks = [];
    private readonly Dictionary<long, Props> doors = [];
    private readonly Dictionary<long, Machine> machines = [];
    private long lastId;

    private void Furnish()
    {
        var rules = Rules;
        AddBricks(1, rules.InitialSceneBrickInitialAmount);
        AddBricks(2, rules.SecondSceneBrickInitialAmount);
        AddDoors();
        foreach (var place in rules.MachineWheelPositions ?? []) AddMachine(MachineType.Mtwheel, 2, new Point(place[0], place[1]));
        foreach (var row in Server.Tables.Get<TableBridgeRace_Machine>()!.Rows)
        {
            if (row.Type == (int)MachineType.Mtwheel) continue;
            AddMachines(row);
            if (row.RefreshTime > 0) Every(TimeSpan.FromSeconds(row.RefreshTime), () => Bring(() => AddMachines(row)));
        }
        Every(
            TimeSpan.FromSeconds(rules.InitialSceneBrickRefreshTime),
            () => Bring(() => Refill(1, rules.InitialSceneBrickInitialAmount, rules.InitialSceneBrickRefreshAmount)));
        Every(
            TimeSpan.FromSeconds(rules.SecondSceneBrickRefreshTime),
            () => Bring(() => Refill(2, rules.SecondSceneBrickInitialAmount, rules.SecondSceneBrickRefreshAmount)));
        Every(TimeSpan.FromSeconds(rules.BuffDoorRefreshTime), () => Bring(AddDoors));
    }

    /// <summary>Adds something to the running race, and tells the players what is new: they keep what they know.</summary>
    private void Bring(Action add)
    {
        if (!IsRunning) return;
        var known = lastId;
        add();
        if (lastId == known) return;
        var news = News();
        news.Bricks.Add(bricks.Values.Where(brick => brick.Id > known));
        news.Props.Add(doors.Values.Where(door => door.Id > known));
        news.Machines.Add(machines.Values.Where(machine => machine.Id > known));
        Push("room.bridgerace.update_push", news);
    }

    private void Refill(int level, int most, int amount) =>
        AddBricks(level, Math.Min(amount, most - bricks.Values.Count(brick => brick.LevelId == level)));

    private void AddBricks(int level, int count)
    {
        var gap = level == 1 ? Rules.InitialSceneBrickMinGap : Rules.SecondSceneBrickMinGap;
        while (count-- > 0)
        {
            var place = FindPlace(level, gap, bricks.Values.Where(brick => brick.LevelId == level).Select(brick => brick.Position));
            bricks.Add(++lastId, new Brick { Id = lastId, LevelId = level, Position = At(level, place) });
        }
    }

    private void AddDoors()
    {
        for (var i = Math.Min(Rules.BuffDoorRefreshAmount, Rules.BuffDoorAmountMax - doors.Count); i > 0; i--)
        {
            var look = Choose(Server.Tables.Get<TableBridgeRace_Props>()!.Rows);
            var level = 1 + doors.Count % 2;
            doors.Add(
                ++lastId,
                new Props
                {
                    Id = lastId, TemplateId = look.ID, LevelId = level, Position = At(level, FindPlace(level, 5, Standing(level))),
                    Buff = MakeBuff(look.Buff)
                });
        }
    }

    private void AddMachines(TableBridgeRace_Machine row)
    {
        for (var i = 0; i < row.RefreshAmount; i++)
        {
            var level = 1 + i % 2;
            AddMachine((MachineType)row.Type, level, FindPlace(level, Math.Max(row.MinGap, 3), Standing(level)));
        }
    }

    private void AddMachine(MachineType type, int level, Point place)
    {
        var row = FindRow(type);
        var start = Math.Max(Clock.Milliseconds, beginDeadline);
        machines.Add(++lastId, new Machine
        {
            Id = lastId,
            Type = type,
            Position = At(level, place),
            StartTimestamp = start,
            Deadline = row.LiveDuration > 0 ? start + row.LiveDuration * 1000L : -1,
            SpikesInitialState = (Machine.Types.SpikesState)Random.Next(2),
            MarshType = type == MachineType.Mtmarsh ? 1 + Random.Next(MarshKinds) : 0,
        });
        // A bomb's last report comes after its end.
        if (row.LiveDuration > 0) After(TimeSpan.FromMilliseconds(machines[lastId].Deadline - Clock.Milliseconds + 3000), Forget(lastId));
    }

    private Action Forget(long machine) => () => machines.Remove(machine);

    private TableBridgeRace_Machine FindRow(MachineType type) =>
        Server.Tables.Get<TableBridgeRace_Machine>()!.Rows.First(row => row.Type == (int)type);

    private IEnumerable<DefProto.Vector3> Standing(int level)
    {
        var height = HeightOf(level);
        return machines.Values.Select(machine => machine.Position)
            .Concat(doors.Values.Select(door => door.Position))
            .Where(place => MathF.Abs(place.Y - height) < 0.1f);
    }

    private float HeightOf(int level) => (level - 1) * Rules.BuildBridgeWithBricksAmount * BrickRise;

    private DefProto.Vector3 At(int level, Point place) => new() { X = place.X, Y = HeightOf(level), Z = place.Y };

    /// <summary>A place on a level that keeps its distance from others, or the best that some tries have found.</summary>
    private Point FindPlace(int level, float gap, IEnumerable<DefProto.Vector3> others)
    {
        var taken = others.Select(other => new Point(other.X, other.Z)).ToList();
        var zone = (level == 1 ? Rules.InitialSceneZone : Rules.SecondSceneZone)!;
        var (best, widest) = (default(Point), -1f);
        for (var i = 0; i < MostTries && widest < gap; i++)
        {
            var place = new Point(Between(zone[0][0], zone[1][0]), Between(zone[0][1], zone[1][1]));
            var room = taken.Count == 0 ? gap : taken.Min(other => Point.Distance(other, place));
            if (room > widest) (best, widest) = (place, room);
        }
        return best;
    }

    private float Between(float from, float to) => from + (to - from) * Random.NextSingle();

    private TableBridgeRace_Props Choose(List<TableBridgeRace_Props> rows)
    {
        var left = Random.Next(rows.Sum(row => row.Weight));
        return rows.First(row => (left -= row.Weight) < 0);
    }

    /// <summary>What a buff of a kind does; when it ends is told when somebody gets it.</summary>
    private BridgeRace.Types.Buff MakeBuff(int type)
    {
        var row = Server.Tables.Get<TableBridgeRace_Buff>()!.Rows.First(row => row.Type == type);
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
