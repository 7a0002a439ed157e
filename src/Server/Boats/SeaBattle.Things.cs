using DefProto;
using Tables;
using EWeapon = DefProto.BoatDef.Types.EWeapon;
using Vector2 = System.Numerics.Vector2;

namespace Server;

/// <summary>What floats on the sea: things to pick up, and ships to shoot at.</summary>
public sealed partial class SeaBattle
{
    private const int PropsInZone = 9;
    private const int MostLevel = 5;
    private const int GivesBuff = 1;
    private const int GivesWeapon = 2;

    private static readonly Refusal NothingThere = new("OBE-304", "somebody else has it already");

    private static float SeaLevel => SceneMap.Of("ParkScene").Find("env/Sea").Transform.Position.Y;

    /// <summary>A boat has run over something.</summary>
    [Route("room.boat.pickup")]
    public Answer<SCBoatPickup> Pickup(Player player, Scene scene, CSBoatPickup request)
    {
        var sea = scene.Get<Sea>();
        if (sea.Find(player) is not { } crew || crew.Simulator != player) return NotAtSea;
        if (crew.Hp < 1
            || sea.Props.Find(prop => prop.Uid == request.PropsUid) is not { } prop
            || Vector2.Distance(Place(prop), crew.Place) > Slack)
            return NothingThere;
        Take(sea, crew, prop);
        return new SCBoatPickup();
    }

    private static Vector2 Place(BoatProps prop) => new(prop.Transform.Position.X, prop.Transform.Position.Z);

    private static Transform At(Vector2 place, float yaw = 0) =>
        new() { Position = new Vector3(place.X, SeaLevel, place.Y), Rotation = yaw };

    private TableBoat_Buffer? FindBuff(int id) => Server.Tables.Get<TableBoat_Buffer>()?.Find(id);

    private void Take(Sea sea, BoatCrew crew, BoatProps prop)
    {
        sea.Props.Remove(prop);
        sea.AddEvent(new BoatEvent
        {
            Type = BoatEvent.Types.EventType.Pickup,
            PickupParam = new BoatEvent.Types.PickupParam { FromBoatId = crew.BoatId, PropsUid = prop.Uid, Transform = prop.Transform },
        });
        if (prop.Id == MineTrap) SpringMine(sea, crew, prop);
        else if (Server.Tables.Get<TableBoat_Props>()?.Find(prop.Id) is not { } row) return;
        else if (row.Type == GivesWeapon) crew.Weapon = (EWeapon)row.SubID;
        else if (row.Type == GivesBuff) Give(crew, row.SubID);
    }

    /// <summary>Whoever steers the boat tells whom the mine hits; for residents that is known here.</summary>
    private void SpringMine(Sea sea, BoatCrew crew, BoatProps mine)
    {
        if (crew.Simulator is Resident) Hit(sea, mine.FromBoatId, EWeapon.Mine, [crew.BoatId], [], crew.Place);
        else Await(crew, crew.Simulator, EWeapon.Mine, mine.FromBoatId, Place(mine));
    }

    private void Give(BoatCrew crew, int buffId)
    {
        if (FindBuff(buffId) is not { } row) return;
        crew.Hp = Math.Min(crew.Hp + row.AddHp, Server.Tables.Get<TableBoat_Ship>()?.Find(crew.BoatId)?.Hp ?? UsualHp);
        crew.Level = Math.Min(crew.Level + row.AddLv, MostLevel);
        var seconds = row.DurationTime;
        if (row.AddShield != 0)
            seconds += Server.Tables.Get<TableBoat_Config>()?.Find(1)?.ShieldPlusTimeByLv?.ElementAtOrDefault(crew.Level - 1) ?? 0;
        crew.Buffs.RemoveAll(buff => buff.Id == buffId);
        crew.Buffs.Add(
            new BoatDef.Types.Buf
            {
                Id = buffId, Type = row.Type, Deadline = seconds > 0 ? Server.Clock.Milliseconds + seconds * 1000L : 0
            });
    }

    /// <summary>Fills each stretch of water up again.</summary>
    private void ScatterProps(Sea sea)
    {
        sea.NextProps = Server.Clock.Milliseconds + (Server.Tables.Get<TableBoat_Config>()?.Find(1)?.PropsRefreshTime ?? 15) * 1000L;
        foreach (var zone in Server.Tables.Get<TableBoat_Zone>()?.Rows ?? [])
        {
            if (zone.PropsDrop is not { Count: > 0 } drops || ReadRange(zone) is not { } range) continue;
            for (var count = sea.Props.Count(prop => Contains(range, Place(prop))); count < PropsInZone; count++)
                Float(sea, Draw(drops), PickPlace(range));
        }
    }

    private static (Vector2 Corner, Vector2 Size)? ReadRange(TableBoat_Zone zone)
    {
        var numbers = (zone.ZoneRange ?? "").Split(',').Select(text => float.TryParse(text, out var number) ? number : 0).ToArray();
        return numbers is [var x, var z, var width, var depth] ? (new Vector2(x, z), new Vector2(width, depth)) : null;
    }

    private static bool Contains((Vector2 Corner, Vector2 Size) range, Vector2 place)
    {
        var inside = place - range.Corner;
        return inside.X >= 0 && inside.Y >= 0 && inside.X <= range.Size.X && inside.Y <= range.Size.Y;
    }

    private Vector2 PickPlace((Vector2 Corner, Vector2 Size) range) =>
        range.Corner + new Vector2(Server.Random.NextSingle(), Server.Random.NextSingle()) * range.Size;

    private int Draw(Dictionary<int, int> weights)
    {
        var left = Server.Random.Next(weights.Values.Sum());
        foreach (var (id, weight) in weights)
            if ((left -= weight) < 0) return id;
        return weights.Keys.First();
    }

    private void Float(Sea sea, int id, Vector2 place, int from = 0)
    {
        if (Server.Tables.Get<TableBoat_Props>()?.Find(id) is not { } row) return;
        sea.Props.Add(new BoatProps
        {
            Uid = ++sea.LastUid,
            Id = id,
            Transform = At(place, Server.Random.Next(360)),
            Type = row.Type == GivesWeapon ? BoatDef.Types.EObjectType.Weapon : BoatDef.Types.EObjectType.Buffer,
            SubType = row.SubID,
            DisappearanceTime = Server.Clock.Milliseconds + row.LiveTime * 1000L,
            FromBoatId = from,
        });
        sea.IsNews = true;
    }

    /// <summary>Sends each ship on its next way when it has come to the end of one.</summary>
    private void SailShips(Sea sea)
    {
        var now = Server.Clock.Milliseconds;
        foreach (var row in Server.Tables.Get<TableBoat_TargetShip>()?.Rows ?? [])
        {
            if (row.StartPos is not [var x, var z, ..] || sea.Reborn.GetValueOrDefault(row.ID) > now) continue;
            var home = new Vector2(x, z);
            var ship = sea.Ships.Find(ship => ship.Id == row.ID);
            if (ship is { } sailing && sailing.EndTime > now) continue;
            var from = ship is null ? home : new Vector2(ship.TargetPosition.X, ship.TargetPosition.Z);
            var to = home + new Vector2(Server.Random.NextSingle() * 2 - 1, Server.Random.NextSingle() * 2 - 1) * row.MovingRange;
            // Whoever lies there would be pushed along: it waits for another way.
            if (sea.Crews.Values.Any(crew => IsInWay(crew.Place, from, to))) continue;
            if (ship is null) sea.Ships.Add(ship = new TargetShip { Uid = ++sea.LastUid, Id = row.ID });
            ship.Transform = At(from);
            ship.TargetPosition = At(to).Position;
            ship.StartTime = now;
            ship.EndTime = now + (long)(Vector2.Distance(from, to) / Math.Max(row.Speed, 0.1f) * 1000) + 1;
            sea.IsNews = true;
        }
    }

    private static bool IsInWay(Vector2 place, Vector2 from, Vector2 to)
    {
        var share = Vector2.Dot(place - from, to - from) / Vector2.DistanceSquared(from, to);
        return Vector2.Distance(place, Vector2.Lerp(from, to, Math.Clamp(share, 0, 1))) < Clearance;
    }

    /// <summary>Sinks a ship, which does the boat good that did it.</summary>
    private bool Sink(Sea sea, int from, long uid)
    {
        if (sea.Ships.Find(ship => ship.Uid == uid) is not { } ship) return false;
        sea.Ships.Remove(ship);
        if (Server.Tables.Get<TableBoat_TargetShip>()?.Find(ship.Id) is not { } row) return true;
        sea.Reborn[ship.Id] = Server.Clock.Milliseconds + row.RebornDuration * 1000L;
        if (sea.Crews.TryGetValue(from, out var crew)) Give(crew, row.DefeatEffect);
        return true;
    }
}
