using DefProto;
using Tables;
using EWeapon = DefProto.BoatDef.Types.EWeapon;
using Vector2 = System.Numerics.Vector2;

namespace Server;

/// <summary>Residents at sea: the second one in a player's boat, and the crews to fight against.</summary>
public sealed partial class SeaBattle
{
    private const int MostRivals = 2;
    private const float RivalSpeed = 5.5f;
    private const float RivalTurn = 50;
    private const float PickupRange = 2.5f;
    private const float GoalRange = 4;

    /// <summary>Clear of another boat, and within the reach of every weapon.</summary>
    private const float Berth = 6;
    private const float Clearance = 8;

    private const float Offing = 20;

    /// <summary>Nobody is hunted at the pier: the way there often leads through its planks.</summary>
    private const float HarbourEnd = 132;

    /// <summary>From so far away, friends on the pier choose a boat.</summary>
    private const float Choice = 10;

    private static readonly TimeSpan RivalDelay = TimeSpan.FromSeconds(8);
    /// <summary>Whoever has just set out is left alone so long: time to learn to steer, and to take a first weapon.</summary>
    private static readonly TimeSpan Truce = TimeSpan.FromSeconds(45);

    private static readonly TimeSpan ShotPause = TimeSpan.FromSeconds(45);
    private static readonly TimeSpan FlightTime = TimeSpan.FromSeconds(1);

    /// <summary>
    /// Near enough to whoever the guide book leads to the boats to talk at once, and abreast of them: nobody stands between them and the
    /// sea.
    /// </summary>
    private Vector3 AtPier() => Server.Get<GuideBook>().PlaceOf(Kind)
        + SceneMap.Of("ParkScene").Find("Dock").Transform.Right * (Server.Random.NextSingle() * 6 - 3);

    /// <summary>The boats from which residents set out: those that point to the open sea, away from the pier.</summary>
    private static IEnumerable<(int Id, Vector2 Place, float Yaw)> FindMoorings(Scene scene)
    {
        var seaward = scene.Map.Find("Dock").Transform.Forward;
        return scene.Map.FindAll("Boat", "ID").Where(boat => Vector3.Dot(boat.Value.Transform.Forward, seaward) > 0.9f)
            .OrderByDescending(boat => boat.Key)
            .Select(boat =>
                (boat.Key, new Vector2(boat.Value.Transform.Position.X, boat.Value.Transform.Position.Z), boat.Value.Transform.Angles.Y));
    }

    private void SailResidents(Scene scene, Sea sea)
    {
        var now = Server.Clock.Milliseconds;
        if (sea.RivalsAt == 0) sea.RivalsAt = now + (long)RivalDelay.TotalMilliseconds;
        var rivals = sea.Crews.Values.Where(crew => !crew.HasHumanPlayers).ToArray();
        // Everybody hears first which boats are back: one that sets out again at once would lie where it sank.
        if (rivals.Length < MostRivals && now >= sea.RivalsAt && sea.Freed.Count == 0)
        {
            sea.RivalsAt = now + (long)RivalDelay.TotalMilliseconds;
            SendRival(scene, sea);
        }
        foreach (var crew in rivals)
            if (crew.Hp > 0) Sail(sea, crew);
    }

    private void SendRival(Scene scene, Sea sea)
    {
        var free = Server.Get<Residents>().FindIdle(scene).Take(2).ToArray();
        // Friends who stand on the pier may just be choosing the boat there.
        var mooring = FindMoorings(scene).FirstOrDefault(
            mooring => !sea.Crews.ContainsKey(mooring.Id)
                && Has(scene, mooring.Id)
                && !Server.Get<Facilities>().HasFriend(scene, At(mooring.Place).Position, Choice));
        if (free.Length < 2 || mooring.Id == 0) return;
        foreach (var resident in free) resident.Occupation = this;
        var crew = Launch(sea, mooring.Id, free, Guid.NewGuid().ToString("N"));
        crew.Transform = At(mooring.Place, mooring.Yaw);
        // Straight out first: at once to the side, it would sail through those that are moored beside it.
        var (x, z) = MathF.SinCos(mooring.Yaw * Angle.ToRadians);
        crew.Goal = mooring.Place + new Vector2(x, z) * Offing;
    }

    private void Sail(Sea sea, BoatCrew crew)
    {
        if (crew.Buffs.Exists(buff => buff.Id == SpinBuff)) return;
        var prey = FindPrey(sea, crew);
        if (prey is not null) crew.Goal = prey.Place;
        else if (Vector2.Distance(crew.Place, crew.Goal) < GoalRange) crew.Goal = PickGoal(sea, crew);
        var seconds = (float)StepTime.TotalSeconds;
        var way = crew.Goal - crew.Place;
        // Round whoever lies in the way, and round whoever lies there.
        var near = sea.Crews.Values.Where(other => other != prey)
            .Select(other => other.Place - crew.Place)
            .Where(gap => gap.Length() is > 0 and < Clearance)
            .ToArray();
        for (var turns = 0; turns < near.Length; turns++)
        {
            var other = near.FirstOrDefault(gap => Vector2.Dot(gap, way) > 0);
            if (other == default) break;
            way = new Vector2(other.Y, -other.X);
        }
        var turn = MathF.IEEERemainder(MathF.Atan2(way.X, way.Y) * Angle.ToDegrees - crew.Transform.Rotation, 360);
        var yaw = crew.Transform.Rotation + Math.Clamp(turn, -RivalTurn * seconds, RivalTurn * seconds);
        // Slower in a bend, so that it comes round.
        var speed = RivalSpeed * (MathF.Abs(turn) > 45 ? 0.4f : 1);
        var (x, z) = MathF.SinCos(yaw * Angle.ToRadians);
        // Nobody pushes along whoever lies ahead.
        if (sea.Crews.Values.Select(other => other.Place - crew.Place)
            .Any(gap => gap.Length() is > 0 and < Berth && Vector2.Dot(Vector2.Normalize(gap), new Vector2(x, z)) > 0.5f)) speed = 0;
        crew.Transform = At(crew.Place + new Vector2(x, z) * speed * seconds, yaw);
        crew.Transform.Speed = speed;
        sea.IsNews = true;
        var found = sea.Props.Find(
            prop => prop.FromBoatId != crew.BoatId && !IsSpare(crew, prop) && Vector2.Distance(Place(prop), crew.Place) < PickupRange);
        if (found is not null) Take(sea, crew, found);
        if (crew.Weapon != EWeapon.NoneWeapon && Server.Clock.Milliseconds >= crew.NextShot) Shoot(sea, crew);
    }

    /// <summary>
    /// The armed go after players, first of all after whoever hit them. Before they may shoot, they would only fill those players' picture.
    /// </summary>
    private BoatCrew? FindPrey(Sea sea, BoatCrew crew) => crew.Weapon == EWeapon.NoneWeapon || Server.Clock.Milliseconds < crew.NextShot
        ? null
        : sea.Crews.Values.Where(other => IsPrey(crew, other) && other.Place != default)
            .MinBy(other => (!other.HasHumanPlayers, other.BoatId != crew.Foe, Vector2.Distance(other.Place, crew.Place)));

    /// <summary>A weapon, or whatever else floats there. What lies beside another boat they would only circle.</summary>
    private Vector2 PickGoal(Sea sea, BoatCrew crew)
    {
        if (sea.Props.Where(prop => prop.Id != MineTrap && !IsSpare(crew, prop)
                && !sea.Crews.Values.Any(other => other != crew && Vector2.Distance(other.Place, Place(prop)) < Clearance))
            .MinBy(prop => (prop.Type != BoatDef.Types.EObjectType.Weapon, Vector2.Distance(Place(prop), crew.Place))) is { } prop)
            return Place(prop);
        return Server.Tables.Get<TableBoat_Zone>()?.Rows is [var zone, ..] && ReadRange(zone) is { } range ? PickPlace(range) : crew.Place;
    }

    /// <summary>A second weapon is left to whoever has none.</summary>
    private static bool IsSpare(BoatCrew crew, BoatProps prop) =>
        prop.Type == BoatDef.Types.EObjectType.Weapon && crew.Weapon != EWeapon.NoneWeapon;

    private bool IsPrey(BoatCrew crew, BoatCrew other) =>
        other != crew && other.Hp > 0 && other.Place.X > HarbourEnd && Server.Clock.Milliseconds - other.Since >= Truce.TotalMilliseconds;

    private void Shoot(Sea sea, BoatCrew crew)
    {
        var (weapon, by) = (crew.Weapon, crew.Players[Server.Random.Next(2)]);
        if (FindWeapon(weapon) is not { } row) return;
        var target = sea.Crews.Values.FirstOrDefault(
            other => IsPrey(crew, other) && Vector2.Distance(other.Place, crew.Place) < row.AttackRange);
        if (target is null) return;
        crew.NextShot = Server.Clock.Milliseconds + (long)ShotPause.TotalMilliseconds;
        // Nobody aims perfectly.
        var aim = target.Place + new Vector2(Server.Random.NextSingle() * 2 - 1, Server.Random.NextSingle() * 2 - 1) * row.DamageRange;
        Fire(sea, crew, by, At(aim, crew.Transform.Rotation));
        crew.Goal = PickGoal(sea, crew);
        Server.Clock.After(FlightTime, () =>
        {
            if (!sea.Crews.ContainsValue(crew)) return;
            var hits = sea.Crews.Values.Where(other => IsPrey(crew, other) && Vector2.Distance(other.Place, aim) < row.DamageRange + 1)
                .Select(other => other.BoatId)
                .ToArray();
            Hit(sea, crew.BoatId, weapon, hits, [], aim);
        });
    }
}
