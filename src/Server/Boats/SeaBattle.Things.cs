/*
 * Keeps the floating items and target ships in the scene's Sea object. UpdateBattle calls
 * ScatterProps when a refresh is due and MoveTargetShips in each step. Items lead to CollectProp,
 * either from a player's pickup request or from a residents' boat passing close by, and there they
 * become a weapon, a buff or a mine explosion. Sink takes a ship out of the same state and rewards
 * the attacker through ApplyBuff, as a buff item would. Positions on the water are Vector2 values
 * whose Y holds the world's Z.
 */
using DefProto;
using Tables;
using EWeapon = DefProto.BoatDef.Types.EWeapon;
using Vector2 = System.Numerics.Vector2;

namespace Server;

/// <summary>Handles the target ships and the floating items in the sea battle.</summary>
public sealed partial class SeaBattle
{
    private const int PropsPerZone = 9;
    private const int MaxLevel = 5;
    private const int BuffPropType = 1;
    private const int WeaponPropType = 2;

    private static readonly Refusal AlreadyTaken = new("OBE-304", "somebody else has it already");

    private static float SeaLevel => SceneMap.Load("ParkScene").FindObject("env/Sea").Transform.Position.Y;

    [Route("room.boat.pickup")]
    public Answer<SCBoatPickup> HandlePickup(Player player, Scene scene, CSBoatPickup request)
    {
        var sea = scene.Get<Sea>();
        // Only the player whose client moves the boat may collect for it, so the two crew members
        // can't both report the same pickup.
        if (sea.FindCrew(player) is not { } crew || crew.Simulator != player) return NotAtSea;
        // A sunken boat, an item that is already gone and an item too far from the boat's last
        // known position all get the same refusal.
        if (crew.Hp < 1
            || sea.Props.Find(prop => prop.Uid == request.PropsUid) is not { } prop
            || Vector2.Distance(GetPosition(prop), crew.Position) > PositionTolerance)
            return AlreadyTaken;
        CollectProp(sea, crew, prop);
        return new SCBoatPickup();
    }

    private static Vector2 GetPosition(BoatProps prop) => new(prop.Transform.Position.X, prop.Transform.Position.Z);

    /// <summary>Returns where a target ship is now.</summary>
    private Vector2 GetPosition(TargetShip ship)
    {
        // The ship sails in a straight line at constant speed: with a start at 1000 and an end at
        // 5000, the share at 2000 is 0.25. MoveTargetShips keeps the end later than the start, so
        // this never divides by zero. The cap below holds the ship at its target until it gets a
        // new course.
        var share = (Server.Clock.Milliseconds - ship.StartTime) / (float)(ship.EndTime - ship.StartTime);
        var (from, to) = (ship.Transform.Position, ship.TargetPosition);
        return Vector2.Lerp(new Vector2(from.X, from.Z), new Vector2(to.X, to.Z), Math.Min(share, 1));
    }

    private static Transform CreateTransform(Vector2 position, float yaw = 0) =>
        new() { Position = new Vector3(position.X, SeaLevel, position.Y), Rotation = yaw };

    private TableBoat_Buffer? FindBuffRow(int buffId) => Server.Tables.Get<TableBoat_Buffer>()?.Find(buffId);

    private void CollectProp(Sea sea, BoatCrew crew, BoatProps prop)
    {
        // Removing the item first means that a later request with the same uid no longer finds it.
        sea.Props.Remove(prop);
        sea.AddEvent(new BoatEvent
        {
            Type = BoatEvent.Types.EventType.Pickup,
            PickupParam = new BoatEvent.Types.PickupParam { FromBoatId = crew.BoatId, PropsUid = prop.Uid, Transform = prop.Transform },
        });
        // Mines are handled before the table lookup, so they work without a row. Any other item
        // without a row disappears with no effect.
        if (prop.Id == MinePropId) TriggerMine(sea, crew, prop);
        else if (Server.Tables.Get<TableBoat_Props>()?.Find(prop.Id) is not { } row) return;
        else if (row.Type == WeaponPropType) crew.Weapon = (EWeapon)row.SubID;
        else if (row.Type == BuffPropType) ApplyBuff(crew, row.SubID);
    }

    /// <summary>Makes a mine explode under a boat. If a player is on board, their client reports which boats were hit.</summary>
    private void TriggerMine(Sea sea, BoatCrew crew, BoatProps mine)
    {
        // A resident's boat takes the hit at once and alone, credited to the boat that the mine
        // came from.
        if (crew.Simulator is Resident) ApplyHits(sea, mine.FromBoatId, EWeapon.Mine, [crew.BoatId], [], crew.Position);
        else ExpectHitReport(crew, crew.Simulator, EWeapon.Mine, mine.FromBoatId, GetPosition(mine));
    }

    private void ApplyBuff(BoatCrew crew, int buffId)
    {
        if (FindBuffRow(buffId) is not { } row) return;
        crew.Hp = Math.Min(crew.Hp + row.AddHp, Server.Tables.Get<TableBoat_Ship>()?.Find(crew.BoatId)?.Hp ?? DefaultHp);
        // The level must rise before the shield time is looked up, because that lookup uses the
        // new level.
        crew.Level = Math.Min(crew.Level + row.AddLv, MaxLevel);
        var seconds = row.DurationTime;
        // Shields last longer at higher levels: level 3 reads the entry at index 2. A missing
        // entry adds nothing.
        if (row.AddShield != 0)
            seconds += Server.Tables.Get<TableBoat_Config>()?.Find(1)?.ShieldPlusTimeByLv?.ElementAtOrDefault(crew.Level - 1) ?? 0;
        // Collecting the same buff again restarts its time instead of stacking a second copy.
        crew.Buffs.RemoveAll(buff => buff.Id == buffId);
        // A deadline of 0 marks an instant effect, which UpdateAndPushBattle removes after the
        // next push. Otherwise, 10 seconds at clock 50000 give a deadline of 60000.
        crew.Buffs.Add(
            new BoatDef.Types.Buf
            {
                Id = buffId, Type = row.Type, Deadline = seconds > 0 ? Server.Clock.Milliseconds + seconds * 1000L : 0
            });
    }

    /// <summary>Adds random items to each part of the sea until there are enough.</summary>
    private void ScatterProps(Sea sea)
    {
        sea.NextPropsTime = Server.Clock.Milliseconds + (Server.Tables.Get<TableBoat_Config>()?.Find(1)?.PropsRefreshTime ?? 15) * 1000L;
        foreach (var zone in Server.Tables.Get<TableBoat_Zone>()?.Rows ?? [])
        {
            if (zone.PropsDrop is not { Count: > 0 } drops || ParseZoneArea(zone) is not { } range) continue;
            // The count rises even if AddProp adds nothing for an unknown id, so the loop always
            // ends.
            for (var count = sea.Props.Count(prop => IsInZone(range, GetPosition(prop))); count < PropsPerZone; count++)
                AddProp(sea, PickRandomId(drops), PickPositionInZone(range));
        }
    }

    private static (Vector2 Corner, Vector2 Size)? ParseZoneArea(TableBoat_Zone zone)
    {
        // "10,20,30,40" becomes corner (10, 20) and size (30, 40), which covers X 10 to 40 and Z
        // 20 to 60. Text that isn't a number counts as 0, and anything but four parts gives null.
        var numbers = (zone.ZoneRange ?? "").Split(',').Select(text => float.TryParse(text, out var number) ? number : 0).ToArray();
        return numbers is [var x, var z, var width, var depth] ? (new Vector2(x, z), new Vector2(width, depth)) : null;
    }

    private static bool IsInZone((Vector2 Corner, Vector2 Size) zoneArea, Vector2 position)
    {
        var inside = position - zoneArea.Corner;
        return inside.X >= 0 && inside.Y >= 0 && inside.X <= zoneArea.Size.X && inside.Y <= zoneArea.Size.Y;
    }

    private Vector2 PickPositionInZone((Vector2 Corner, Vector2 Size) zoneArea) =>
        zoneArea.Corner + new Vector2(Server.Random.NextSingle(), Server.Random.NextSingle()) * zoneArea.Size;

    /// <summary>
    /// Picks an id with a chance proportional to its weight. With weights 3 and 1, draws 0 to 2
    /// give the first id and draw 3 the second. If all weights are 0, the first id is returned. The
    /// dictionary must not be empty, which ScatterProps checks.
    /// </summary>
    private int PickRandomId(Dictionary<int, int> weightsById)
    {
        var left = Server.Random.Next(weightsById.Values.Sum());
        foreach (var (id, weight) in weightsById)
            if ((left -= weight) < 0) return id;
        return weightsById.Keys.First();
    }

    /// <summary>
    /// An owner of 0 means that no boat dropped the item. Items with an owner vanish when
    /// ReturnBoat takes that boat back.
    /// </summary>
    private void AddProp(Sea sea, int id, Vector2 position, int ownerBoatId = 0)
    {
        if (Server.Tables.Get<TableBoat_Props>()?.Find(id) is not { } row) return;
        sea.Props.Add(new BoatProps
        {
            Uid = ++sea.LastUid,
            Id = id,
            Transform = CreateTransform(position, Server.Random.Next(360)),
            Type = row.Type == WeaponPropType ? BoatDef.Types.EObjectType.Weapon : BoatDef.Types.EObjectType.Buffer,
            SubType = row.SubID,
            DisappearanceTime = Server.Clock.Milliseconds + row.LiveTime * 1000L,
            FromBoatId = ownerBoatId,
        });
        sea.HasChanges = true;
    }

    /// <summary>Sends target ships on a new course when they reach the end of their last one.</summary>
    private void MoveTargetShips(Sea sea)
    {
        var now = Server.Clock.Milliseconds;
        foreach (var row in Server.Tables.Get<TableBoat_TargetShip>()?.Rows ?? [])
        {
            // A ship that was never sunk has no respawn time, so the default of 0 lets it start
            // immediately.
            if (row.StartPos is not [var x, var z, ..] || sea.ShipRespawnTimes.GetValueOrDefault(row.ID) > now) continue;
            var home = new Vector2(x, z);
            var ship = sea.Ships.Find(ship => ship.Id == row.ID);
            if (ship is { } sailing && sailing.EndTime > now) continue;
            // Starting from the last target keeps the ship from jumping, while measuring the new
            // target from home keeps it from drifting away over many courses.
            var from = ship is null ? home : new Vector2(ship.TargetPosition.X, ship.TargetPosition.Z);
            var to = home + new Vector2(Server.Random.NextSingle() * 2 - 1, Server.Random.NextSingle() * 2 - 1) * row.MovingRange;
            // There are boats in the way, so try another course in the next step.
            if (sea.Crews.Values.Any(crew => IsOnCourse(crew.Position, from, to))) continue;
            if (ship is null) sea.Ships.Add(ship = new TargetShip { Uid = ++sea.LastUid, Id = row.ID });
            ship.Transform = CreateTransform(from);
            ship.TargetPosition = CreateTransform(to).Position;
            ship.StartTime = now;
            // Distance 30 at speed 3 takes 10000 ms, plus 1 so that the end is later than the
            // start even if both points coincide. The minimum speed prevents division by zero.
            ship.EndTime = now + (long)(Vector2.Distance(from, to) / Math.Max(row.Speed, 0.1f) * 1000) + 1;
            sea.HasChanges = true;
        }
    }

    private static bool IsOnCourse(Vector2 position, Vector2 courseStart, Vector2 courseEnd)
    {
        // Finds the point of the course nearest to the boat. For a course from (0, 0) to (10, 0)
        // and a boat at (4, 3), the share is 0.4 and the distance 3, which is within Clearance.
        var share = Vector2.Dot(position - courseStart, courseEnd - courseStart) / Vector2.DistanceSquared(courseStart, courseEnd);
        return Vector2.Distance(position, Vector2.Lerp(courseStart, courseEnd, Math.Clamp(share, 0, 1))) < Clearance;
    }

    /// <summary>Sinks a target ship, and gives a bonus to the boat that hit it. Returns whether the ship was still afloat.</summary>
    private bool Sink(Sea sea, int attackerBoatId, long shipUid)
    {
        // A second hit reported for the same ship ends here, so the bonus is given once.
        if (sea.Ships.Find(ship => ship.Uid == shipUid) is not { } ship) return false;
        sea.Ships.Remove(ship);
        if (Server.Tables.Get<TableBoat_TargetShip>()?.Find(ship.Id) is not { } row) return true;
        sea.ShipRespawnTimes[ship.Id] = Server.Clock.Milliseconds + row.RebornDuration * 1000L;
        // The attacker's boat may have left the sea by now. The ship still counts as sunk, but
        // nobody gets the bonus.
        if (sea.Crews.TryGetValue(attackerBoatId, out var crew)) ApplyBuff(crew, row.DefeatEffect);
        return true;
    }
}
