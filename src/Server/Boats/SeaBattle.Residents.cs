using DefProto;
using Tables;
using EWeapon = DefProto.BoatDef.Types.EWeapon;
using Vector2 = System.Numerics.Vector2;

namespace Server;

/// <summary>
/// Controls residents in the sea battle. Some wait on the pier to join a player, and others fight players from boats of their own.
/// </summary>
public sealed partial class SeaBattle
{
    private const int MaxResidentBoats = 2;
    private const float ResidentBoatSpeed = 5.5f;
    private const float ResidentBoatTurnSpeed = 50;
    private const float PickupRange = 2.5f;
    private const float ArrivalRange = 4;

    /// <summary>Distance at which residents stop behind another boat, in units.</summary>
    private const float StopDistance = 6;
    private const float Clearance = 8;

    private const float FirstLegDistance = 20;

    /// <summary>
    /// Residents only attack boats beyond this X coordinate. Closer to the shore, they would often sail through the pier.
    /// </summary>
    private const float HarbourEndX = 132;

    /// <summary>
    /// Residents don't take a moored boat while a player stands within this distance, in units, because the player may be choosing it.
    /// </summary>
    private const float BoatChoiceRange = 10;

    private static readonly TimeSpan ResidentBoatDelay = TimeSpan.FromSeconds(8);
    /// <summary>How long a boat is safe from residents after it sets out, so that its players can learn to steer.</summary>
    private static readonly TimeSpan TruceTime = TimeSpan.FromSeconds(45);

    private static readonly TimeSpan ShotPause = TimeSpan.FromSeconds(45);
    private static readonly TimeSpan FlightTime = TimeSpan.FromSeconds(1);

    /// <summary>Returns a random position on the pier, close to where the guide book sends players.</summary>
    private Vector3 PickPierPosition() => Server.Get<GuideBook>().GetRidePosition(Kind)
        + SceneMap.Load("ParkScene").FindObject("Dock").Transform.Right * (Server.Random.NextSingle() * 6 - 3);

    /// <summary>Returns the moored boats that point out to sea. Residents only use these.</summary>
    private static IEnumerable<(int Id, Vector2 Place, float Yaw)> FindMooredBoats(Scene scene)
    {
        var seaward = scene.Map.FindObject("Dock").Transform.Forward;
        return scene.Map.FindNumberedObjects("Boat", "ID").Where(boat => Vector3.Dot(boat.Value.Transform.Forward, seaward) > 0.9f)
            .OrderByDescending(boat => boat.Key)
            .Select(boat =>
                (boat.Key, new Vector2(boat.Value.Transform.Position.X, boat.Value.Transform.Position.Z), boat.Value.Transform.Angles.Y));
    }

    private void UpdateResidentBoats(Scene scene, Sea sea)
    {
        var now = Server.Clock.Milliseconds;
        if (sea.NextResidentBoatTime == 0) sea.NextResidentBoatTime = now + (long)ResidentBoatDelay.TotalMilliseconds;
        var residentBoats = sea.Crews.Values.Where(crew => !crew.HasHumanPlayers).ToArray();
        // Wait until clients have moved returned boats back to the pier. Otherwise, a relaunched boat would appear where it sank.
        if (residentBoats.Length < MaxResidentBoats && now >= sea.NextResidentBoatTime && sea.ReturnedBoatIds.Count == 0)
        {
            sea.NextResidentBoatTime = now + (long)ResidentBoatDelay.TotalMilliseconds;
            LaunchResidentBoat(scene, sea);
        }
        foreach (var crew in residentBoats)
            if (crew.Hp > 0) MoveResidentBoat(sea, crew);
    }

    private void LaunchResidentBoat(Scene scene, Sea sea)
    {
        var free = Server.Get<Residents>().FindIdleResidents(scene).Take(2).ToArray();
        // Leave out boats near a player on the pier, because the player may be choosing one.
        var mooring = FindMooredBoats(scene).FirstOrDefault(
            mooring => !sea.Crews.ContainsKey(mooring.Id)
                && Exists(scene, mooring.Id)
                && !Server.Get<Facilities>().HasIdlePlayerNear(scene, CreateTransform(mooring.Place).Position, BoatChoiceRange));
        if (free.Length < 2 || mooring.Id == 0) return;
        foreach (var resident in free) resident.Occupation = this;
        var crew = LaunchBoat(sea, mooring.Id, free, Guid.NewGuid().ToString("N"));
        crew.Transform = CreateTransform(mooring.Place, mooring.Yaw);
        // Sail straight ahead first. If the boat turned at once, it would pass through the boats moored beside it.
        var (x, z) = MathF.SinCos(mooring.Yaw * Angle.ToRadians);
        crew.Destination = mooring.Place + new Vector2(x, z) * FirstLegDistance;
    }

    private void MoveResidentBoat(Sea sea, BoatCrew crew)
    {
        if (crew.Buffs.Exists(buff => buff.Id == SpinBuffId)) return;
        var target = FindTargetBoat(sea, crew);
        if (target is not null) crew.Destination = target.Position;
        else if (Vector2.Distance(crew.Position, crew.Destination) < ArrivalRange) crew.Destination = PickDestination(sea, crew);
        var seconds = (float)StepTime.TotalSeconds;
        var course = crew.Destination - crew.Position;
        // Steer around boats in the way. Each turn may lead towards another boat, so check again.
        var near = sea.Crews.Values.Where(other => other != target)
            .Select(other => other.Position - crew.Position)
            .Where(gap => gap.Length() is > 0 and < Clearance)
            .ToArray();
        for (var turns = 0; turns < near.Length; turns++)
        {
            var other = near.FirstOrDefault(gap => Vector2.Dot(gap, course) > 0);
            if (other == default) break;
            course = new Vector2(other.Y, -other.X);
        }
        var turn = MathF.IEEERemainder(MathF.Atan2(course.X, course.Y) * Angle.ToDegrees - crew.Transform.Rotation, 360);
        var yaw = crew.Transform.Rotation + Math.Clamp(turn, -ResidentBoatTurnSpeed * seconds, ResidentBoatTurnSpeed * seconds);
        // Slow down in sharp turns. Otherwise, the boat would circle around its goal.
        var speed = ResidentBoatSpeed * (MathF.Abs(turn) > 45 ? 0.4f : 1);
        var (x, z) = MathF.SinCos(yaw * Angle.ToRadians);
        // Stop behind another boat instead of pushing it.
        if (sea.Crews.Values.Select(other => other.Position - crew.Position)
            .Any(gap => gap.Length() is > 0 and < StopDistance && Vector2.Dot(Vector2.Normalize(gap), new Vector2(x, z)) > 0.5f)) speed = 0;
        crew.Transform = CreateTransform(crew.Position + new Vector2(x, z) * speed * seconds, yaw);
        crew.Transform.Speed = speed;
        sea.HasChanges = true;
        var found = sea.Props.Find(
            prop => prop.FromBoatId != crew.BoatId && !IsUnneededWeapon(crew, prop)
                && Vector2.Distance(GetPosition(prop), crew.Position) < PickupRange);
        if (found is not null) CollectProp(sea, crew, found);
        if (crew.Weapon != EWeapon.NoneWeapon && Server.Clock.Milliseconds >= crew.NextShotTime) ShootAtNearbyBoat(sea, crew);
    }

    /// <summary>Returns the boat that a resident's boat should chase, or null if it can't shoot yet or there is no target.</summary>
    private BoatCrew? FindTargetBoat(Sea sea, BoatCrew crew) =>
        crew.Weapon == EWeapon.NoneWeapon || Server.Clock.Milliseconds < crew.NextShotTime
        ? null
        : sea.Crews.Values.Where(other => CanAttack(crew, other) && other.Position != default)
            .MinBy(other => (
                !other.HasHumanPlayers, other.BoatId != crew.LastAttackerBoatId, Vector2.Distance(other.Position, crew.Position)));

    /// <summary>Returns where a resident's boat sails next: to the nearest weapon, to another item, or to a random position.</summary>
    private Vector2 PickDestination(Sea sea, BoatCrew crew)
    {
        if (sea.Props.Where(prop => prop.Id != MinePropId && !IsUnneededWeapon(crew, prop)
                && !sea.Crews.Values.Any(other => other != crew && Vector2.Distance(other.Position, GetPosition(prop)) < Clearance))
            .MinBy(prop => (prop.Type != BoatDef.Types.EObjectType.Weapon, Vector2.Distance(GetPosition(prop), crew.Position))) is { } prop)
            return GetPosition(prop);
        return Server.Tables.Get<TableBoat_Zone>()?.Rows is [var zone, ..] && ParseZoneArea(zone) is { } range
            ? PickPositionInZone(range) : crew.Position;
    }

    /// <summary>Returns whether an item is a weapon that a boat doesn't need, because it already has one.</summary>
    private static bool IsUnneededWeapon(BoatCrew crew, BoatProps prop) =>
        prop.Type == BoatDef.Types.EObjectType.Weapon && crew.Weapon != EWeapon.NoneWeapon;

    private bool CanAttack(BoatCrew attacker, BoatCrew target) =>
        target != attacker && target.Hp > 0 && target.Position.X > HarbourEndX
            && Server.Clock.Milliseconds - target.StartTime >= TruceTime.TotalMilliseconds;

    private void ShootAtNearbyBoat(Sea sea, BoatCrew crew)
    {
        var (weapon, by) = (crew.Weapon, crew.Players[Server.Random.Next(2)]);
        if (FindWeaponRow(weapon) is not { } row) return;
        var target = sea.Crews.Values.FirstOrDefault(
            other => CanAttack(crew, other) && Vector2.Distance(other.Position, crew.Position) < row.AttackRange);
        if (target is null) return;
        crew.NextShotTime = Server.Clock.Milliseconds + (long)ShotPause.TotalMilliseconds;
        // Miss by a random distance, so that residents don't aim perfectly.
        var aim = target.Position + new Vector2(Server.Random.NextSingle() * 2 - 1, Server.Random.NextSingle() * 2 - 1) * row.DamageRange;
        Fire(sea, crew, by, CreateTransform(aim, crew.Transform.Rotation));
        crew.Destination = PickDestination(sea, crew);
        Server.Clock.RunAfter(FlightTime, () =>
        {
            if (!sea.Crews.ContainsValue(crew)) return;
            var hits = sea.Crews.Values.Where(
                other => CanAttack(crew, other) && Vector2.Distance(other.Position, aim) < row.DamageRange + 1)
                .Select(other => other.BoatId)
                .ToArray();
            ApplyHits(sea, crew.BoatId, weapon, hits, [], aim);
        });
    }
}
