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
    private const int MaxRivals = 2;
    private const float RivalSpeed = 5.5f;
    private const float RivalTurnSpeed = 50;
    private const float PickupRange = 2.5f;
    private const float GoalRange = 4;

    /// <summary>Distance at which residents stop behind another boat, in units. Every weapon reaches that far.</summary>
    private const float StopDistance = 6;
    private const float Clearance = 8;

    private const float FirstGoalDistance = 20;

    /// <summary>
    /// Residents only attack boats beyond this X coordinate. Closer to the shore, they would often sail through the pier.
    /// </summary>
    private const float HarbourEndX = 132;

    /// <summary>
    /// Residents don't take a moored boat while a player stands within this distance, in units, because the player may be choosing it.
    /// </summary>
    private const float BoatChoiceRange = 10;

    private static readonly TimeSpan RivalDelay = TimeSpan.FromSeconds(8);
    /// <summary>How long residents leave a new boat alone, so that its players can learn to steer and find a weapon.</summary>
    private static readonly TimeSpan TruceTime = TimeSpan.FromSeconds(45);

    private static readonly TimeSpan ShotPause = TimeSpan.FromSeconds(45);
    private static readonly TimeSpan FlightTime = TimeSpan.FromSeconds(1);

    /// <summary>
    /// Returns a random position on the pier, beside the spot to which the guide book leads players. Residents who wait there are close
    /// enough to talk, and don't block the view of the sea.
    /// </summary>
    private Vector3 PickPierPosition() => Server.Get<GuideBook>().GetRidePosition(Kind)
        + SceneMap.Load("ParkScene").FindObject("Dock").Transform.Right * (Server.Random.NextSingle() * 6 - 3);

    /// <summary>Returns the moored boats that residents may take. These point to the open sea, away from the pier.</summary>
    private static IEnumerable<(int Id, Vector2 Place, float Yaw)> FindMooredBoats(Scene scene)
    {
        var seaward = scene.Map.FindObject("Dock").Transform.Forward;
        return scene.Map.FindNumberedObjects("Boat", "ID").Where(boat => Vector3.Dot(boat.Value.Transform.Forward, seaward) > 0.9f)
            .OrderByDescending(boat => boat.Key)
            .Select(boat =>
                (boat.Key, new Vector2(boat.Value.Transform.Position.X, boat.Value.Transform.Position.Z), boat.Value.Transform.Angles.Y));
    }

    private void UpdateRivals(Scene scene, Sea sea)
    {
        var now = Server.Clock.Milliseconds;
        if (sea.NextRivalTime == 0) sea.NextRivalTime = now + (long)RivalDelay.TotalMilliseconds;
        var rivals = sea.Crews.Values.Where(crew => !crew.HasHumanPlayers).ToArray();
        // Wait until clients know which boats have come home. Otherwise, a boat that sets out again at once would appear where it sank.
        if (rivals.Length < MaxRivals && now >= sea.NextRivalTime && sea.ReturnedBoatIds.Count == 0)
        {
            sea.NextRivalTime = now + (long)RivalDelay.TotalMilliseconds;
            LaunchRival(scene, sea);
        }
        foreach (var crew in rivals)
            if (crew.Hp > 0) MoveRival(sea, crew);
    }

    private void LaunchRival(Scene scene, Sea sea)
    {
        var free = Server.Get<Residents>().FindIdleResidents(scene).Take(2).ToArray();
        // A player on the pier may be choosing this boat.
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
        crew.Goal = mooring.Place + new Vector2(x, z) * FirstGoalDistance;
    }

    private void MoveRival(Sea sea, BoatCrew crew)
    {
        if (crew.Buffs.Exists(buff => buff.Id == SpinBuffId)) return;
        var target = FindTargetBoat(sea, crew);
        if (target is not null) crew.Goal = target.Position;
        else if (Vector2.Distance(crew.Position, crew.Goal) < GoalRange) crew.Goal = PickGoal(sea, crew);
        var seconds = (float)StepTime.TotalSeconds;
        var course = crew.Goal - crew.Position;
        // Steer around boats in the way. The new course may lead to another boat, so check again after each turn.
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
        var yaw = crew.Transform.Rotation + Math.Clamp(turn, -RivalTurnSpeed * seconds, RivalTurnSpeed * seconds);
        // Slow down in sharp turns. Otherwise, the boat would circle around its goal.
        var speed = RivalSpeed * (MathF.Abs(turn) > 45 ? 0.4f : 1);
        var (x, z) = MathF.SinCos(yaw * Angle.ToRadians);
        // Stop behind a boat instead of pushing it along.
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

    /// <summary>
    /// Returns the boat that a resident's boat chases, or null while it can't shoot. Boats with human players come first, then the last
    /// attacker.
    /// </summary>
    private BoatCrew? FindTargetBoat(Sea sea, BoatCrew crew) =>
        crew.Weapon == EWeapon.NoneWeapon || Server.Clock.Milliseconds < crew.NextShotTime
        ? null
        : sea.Crews.Values.Where(other => CanBeAttacked(crew, other) && other.Position != default)
            .MinBy(other => (
                !other.HasHumanPlayers, other.BoatId != crew.LastAttackerBoatId, Vector2.Distance(other.Position, crew.Position)));

    /// <summary>
    /// Returns where a resident's boat sails next: to a weapon, to another item, or to a random position. Items beside other boats are left
    /// out, because the boat would only circle around them.
    /// </summary>
    private Vector2 PickGoal(Sea sea, BoatCrew crew)
    {
        if (sea.Props.Where(prop => prop.Id != MinePropId && !IsUnneededWeapon(crew, prop)
                && !sea.Crews.Values.Any(other => other != crew && Vector2.Distance(other.Position, GetPosition(prop)) < Clearance))
            .MinBy(prop => (prop.Type != BoatDef.Types.EObjectType.Weapon, Vector2.Distance(GetPosition(prop), crew.Position))) is { } prop)
            return GetPosition(prop);
        return Server.Tables.Get<TableBoat_Zone>()?.Rows is [var zone, ..] && ParseZoneRange(zone) is { } range
            ? PickPosition(range) : crew.Position;
    }

    /// <summary>Returns whether an item is a weapon that a boat leaves to others, because it already has one.</summary>
    private static bool IsUnneededWeapon(BoatCrew crew, BoatProps prop) =>
        prop.Type == BoatDef.Types.EObjectType.Weapon && crew.Weapon != EWeapon.NoneWeapon;

    private bool CanBeAttacked(BoatCrew attacker, BoatCrew target) =>
        target != attacker && target.Hp > 0 && target.Position.X > HarbourEndX
            && Server.Clock.Milliseconds - target.StartTime >= TruceTime.TotalMilliseconds;

    private void ShootAtNearbyBoat(Sea sea, BoatCrew crew)
    {
        var (weapon, by) = (crew.Weapon, crew.Players[Server.Random.Next(2)]);
        if (FindWeapon(weapon) is not { } row) return;
        var target = sea.Crews.Values.FirstOrDefault(
            other => CanBeAttacked(crew, other) && Vector2.Distance(other.Position, crew.Position) < row.AttackRange);
        if (target is null) return;
        crew.NextShotTime = Server.Clock.Milliseconds + (long)ShotPause.TotalMilliseconds;
        // Miss by a random distance, so that residents don't aim perfectly.
        var aim = target.Position + new Vector2(Server.Random.NextSingle() * 2 - 1, Server.Random.NextSingle() * 2 - 1) * row.DamageRange;
        Fire(sea, crew, by, CreateTransform(aim, crew.Transform.Rotation));
        crew.Goal = PickGoal(sea, crew);
        Server.Clock.After(FlightTime, () =>
        {
            if (!sea.Crews.ContainsValue(crew)) return;
            var hits = sea.Crews.Values.Where(
                other => CanBeAttacked(crew, other) && Vector2.Distance(other.Position, aim) < row.DamageRange + 1)
                .Select(other => other.BoatId)
                .ToArray();
            ApplyHits(sea, crew.BoatId, weapon, hits, [], aim);
        });
    }
}
