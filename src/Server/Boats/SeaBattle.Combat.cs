/*
 * Takes a shot in the sea battle from the trigger to the kill. FireWeapon checks the request, and
 * Fire uses up the weapon and notes a pending BoatShot on the crew. The shooter's client then
 * reports what was hit, and HandleHitReport accepts that only against a pending shot and only for
 * targets near it. ApplyHits passes the remaining targets on to TryDamageBoat, and Sink credits
 * the kill and schedules the boat's return. Outcomes are queued as events on the scene's Sea, so
 * the order of the calls is the order of the events.
 */
using DefProto;
using Tables;
using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Server;

/// <summary>Handles shots, hits and the ranking in the sea battle.</summary>
public sealed partial class SeaBattle
{
    private const int MinePropId = 8;
    private const int SpinBuffId = 7;
    /// <summary>
    /// Kills needed for the streak event when the config table has no row 1.
    /// </summary>
    private const int DefaultStreak = 5;

    /// <summary>Tolerance for reported hits and pickups, in units, because boats move while a report is on its way.</summary>
    private const float PositionTolerance = 8;

    /// <summary>
    /// A shot fired at 10,000 ms can be reported up to and including 15,000 ms.
    /// </summary>
    private static readonly TimeSpan MaxReportDelay = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan RankInterval = TimeSpan.FromSeconds(5);

    /// <summary>Maximum time until a sunken boat returns to the pier.</summary>
    private static readonly TimeSpan SinkTime = TimeSpan.FromSeconds(3);

    /// <summary>
    /// Also the answer when the boat has sunk, the target is missing or out of range, the boat
    /// fires too soon, or a report matches no pending shot.
    /// </summary>
    private static readonly Refusal NoWeapon = new("OBE-303", "the boat has nothing to fire");

    /// <summary>Limits how often a boat may fire, so that other boats have a chance to escape.</summary>
    private readonly RateLimit<BoatCrew> shotLimit;

    /// <summary>
    /// The rate limit comes last in the condition, so a shot refused for another reason doesn't
    /// count as a use.
    /// </summary>
    [Route("room.boat.attack")]
    public Answer<SCBoatAttack> FireWeapon(Player player, Scene scene, CSBoatAttack request)
    {
        var sea = scene.Get<Sea>();
        if (sea.FindCrew(player) is not { } crew) return NotAtSea;
        if (crew.Hp < 1
            || crew.Weapon == EWeapon.NoneWeapon
            || request.TargetPos?.Position is not { } target
            || !IsInRange(crew, new System.Numerics.Vector2(target.X, target.Z))
            || !shotLimit.TryUse(crew))
            return NoWeapon;
        Fire(sea, crew, player, request.TargetPos);
        return new SCBoatAttack();
    }

    /// <summary>Handles a client's report of what a shot has hit.</summary>
    [Route("room.boat.attackresult")]
    public Answer<SCBoatAttackResult> HandleHitReport(Player player, Scene scene, CSBoatAttackResult request)
    {
        var sea = scene.Get<Sea>();
        if (sea.FindCrew(player) is not { } crew) return NotAtSea;
        // Expired shots are dropped only here, when a report comes in, so they must go before one
        // is chosen.
        crew.Shots.RemoveAll(shot => Server.Clock.Milliseconds > shot.Deadline);
        var reportedPosition = request.TargetPos?.Position is { } point ? new System.Numerics.Vector2(point.X, point.Z) : crew.Position;
        // The player may have fired twice, so choose the shot that was aimed closest to the reported position.
        if (crew.Shots.Where(shot => shot.Reporter == player)
            .MinBy(shot => System.Numerics.Vector2.Distance(shot.Position, reportedPosition)) is not { } shot)
            return NoWeapon;
        // Each shot pays out once; a second report needs another pending shot.
        crew.Shots.Remove(shot);
        // Flames were stored without a target, so their reach is measured from where the boat is
        // now.
        var place = shot.Weapon == EWeapon.Thrower ? crew.Position : shot.Position;
        var reach = PositionTolerance + (FindWeaponRow(shot.Weapon)?.DamageRange ?? 0);
        // Distinct keeps a repeated id from costing a boat several hit points. Ids that aren't at
        // sea drop out, which ApplyHits relies on when it looks up each crew.
        var boats = request.TargetBoatId.Distinct().Where(
            id => sea.Crews.TryGetValue(id, out var hit) && System.Numerics.Vector2.Distance(hit.Position, place) <= reach);
        var ships = sea.Ships.Where(
            ship => request.TargetShipUid.Contains(ship.Uid) && System.Numerics.Vector2.Distance(GetPosition(ship), place) <= reach);
        ApplyHits(sea, shot.AttackerBoatId, shot.Weapon, [.. boats], [.. ships.Select(ship => ship.Uid)], place);
        return new SCBoatAttackResult();
    }

    private TableBoat_Weapon? FindWeaponRow(EWeapon weapon) => Server.Tables.Get<TableBoat_Weapon>()?.Find((int)weapon);

    /// <summary>
    /// Without a table row for the weapon the sum is null and the comparison false, so the shot is
    /// refused.
    /// </summary>
    private bool IsInRange(BoatCrew crew, System.Numerics.Vector2 target) =>
        System.Numerics.Vector2.Distance(crew.Position, target) <= FindWeaponRow(crew.Weapon)?.AttackRange + PositionTolerance;

    private void Fire(Sea sea, BoatCrew crew, Player shooter, Transform target)
    {
        var weapon = crew.Weapon;
        // One pickup gives one shot. The weapon is copied first because the event and the pending
        // shot still need it.
        crew.Weapon = EWeapon.NoneWeapon;
        var place = weapon == EWeapon.Thrower ? default : new System.Numerics.Vector2(target.Position.X, target.Position.Z);
        // Residents have no client to report hits, so no shot is left pending for them.
        if (shooter is not Resident) ExpectHitReport(crew, shooter, weapon, crew.BoatId, place);
        sea.AddEvent(new BoatEvent
        {
            Type = BoatEvent.Types.EventType.Attack,
            AttackParam = new BoatEvent.Types.AttackParam
            {
                FromBoatId = crew.BoatId, Weapon = weapon, Transform = target, AttackerUid = shooter.Uid
            },
        });
    }

    /// <summary>
    /// The crew only holds the pending shot; damage and kills are credited to attackerBoatId.
    /// </summary>
    private void ExpectHitReport(
        BoatCrew crew, Player reporter, EWeapon weapon, int attackerBoatId, System.Numerics.Vector2 targetPosition) =>
        crew.Shots.Add(
            new BoatShot(
                reporter, weapon, attackerBoatId, targetPosition, Server.Clock.Milliseconds + (long)MaxReportDelay.TotalMilliseconds));

    private void ApplyHits(Sea sea, int attackerBoatId, EWeapon weapon, IReadOnlyList<int> boatIds, IReadOnlyList<long> shipUids,
        System.Numerics.Vector2 impactPosition)
    {
        var result = new BoatEvent.Types.AttackResultParam { FromBoatId = attackerBoatId, Weapon = weapon,
            Transform = CreateTransform(impactPosition) };
        foreach (var uid in shipUids)
            if (Sink(sea, attackerBoatId, uid)) result.TargetShipUid.Add(uid);
        foreach (var id in boatIds)
            if (TryDamageBoat(sea, attackerBoatId, sea.Crews[id], weapon)) result.TargetBoatId.Add(id);
        // Added after the loops, so shield and kill events caused by this shot come before its
        // result. The result lists only targets that were really damaged or sunk.
        sea.AddEvent(new BoatEvent { Type = BoatEvent.Types.EventType.AttackResult, AttackResultParam = result });
        // A mine that hits nothing stays in the water as a trap.
        if (boatIds.Count + shipUids.Count == 0 && FindWeaponRow(weapon)?.GenerateProps is > 0 and var trap
            && sea.Crews.ContainsKey(attackerBoatId))
            AddProp(sea, trap, impactPosition, attackerBoatId);
    }

    /// <summary>Damages a boat, unless it's protected or has already sunk. Returns whether it was damaged.</summary>
    private bool TryDamageBoat(Sea sea, int attackerBoatId, BoatCrew target, EWeapon weapon)
    {
        // A sunken boat stays in the sea until its return, and this keeps it from being sunk and
        // counted twice.
        if (target.Hp < 1) return false;
        // Set before the protection checks, so a blocked attack counts as the last one too.
        target.LastAttackerBoatId = attackerBoatId;
        if (HasBuff(target, row => row.IsUnAttackable != 0)) return false;
        if (HasBuff(target, row => row.AddShield != 0))
        {
            // One blocked hit uses up all shield buffs at once; other buffs stay.
            target.Buffs.RemoveAll(buff => FindBuffRow(buff.Id)?.AddShield is not (null or 0));
            sea.AddEvent(
                new BoatEvent
                {
                    Type = BoatEvent.Types.EventType.Shield,
                    ShieldParam = new BoatEvent.Types.ShieldParam { FromBoatId = attackerBoatId, TargetBoatId = target.BoatId }
                });
            return false;
        }
        // Every weapon takes exactly one point.
        target.Hp--;
        if (weapon == EWeapon.Mine) ApplyBuff(target, SpinBuffId);
        if (target.Hp < 1) Sink(sea, attackerBoatId, target);
        return true;
    }

    private bool HasBuff(BoatCrew crew, Predicate<TableBoat_Buffer> condition) =>
        crew.Buffs.Exists(buff => FindBuffRow(buff.Id) is { } row && condition(row));

    private void Sink(Sea sea, int attackerBoatId, BoatCrew target)
    {
        Server.Clock.RunAfter(SinkTime, () =>
        {
            // The id may belong to a new crew by then, so the crew itself is compared, not just
            // its id.
            if (sea.Crews.GetValueOrDefault(target.BoatId) == target) ReturnBoat(sea, target);
        });
        // A crew doesn't get a kill for sinking itself with its own mine.
        if (attackerBoatId == target.BoatId || sea.Crews.GetValueOrDefault(attackerBoatId) is not { } killer) return;
        killer.Kills++;
        var names = killer.Players.Select(player => player.Name).ToArray();
        sea.AddEvent(new BoatEvent
        {
            Type = BoatEvent.Types.EventType.Kill,
            KillParam = new BoatEvent.Types.KillParam { FromBoatId = attackerBoatId, TargetBoatId = target.BoatId,
                AttackerNames = { names } },
        });
        var streak = Server.Tables.Get<TableBoat_Config>()?.Find(1)?.PentaKillCondition ?? DefaultStreak;
        // Repeats with each further kill: at a threshold of 5, the fifth, sixth and seventh kills
        // each add an event.
        if (killer.Kills >= streak)
        {
            sea.AddEvent(new BoatEvent
            {
                Type = BoatEvent.Types.EventType.PentaKill,
                PentaKillParam = new BoatEvent.Types.PentaKillParam
                {
                    FromBoatId = attackerBoatId, KillNum = killer.Kills, AttackerNames = { names }
                },
            });
        }
        AddRankingEvent(sea);
    }

    private void AddRankingEvent(Sea sea)
    {
        var now = Server.Clock.Milliseconds;
        // With equal kills, the boat that set out first ranks higher. At 10,000 ms, a boat that
        // started at 1,000 is listed with 9,000 ms, ahead of one that started at 4,000.
        var ranks = sea.Crews.Values.Where(crew => crew.Hp > 0).OrderByDescending(crew => crew.Kills).ThenBy(crew => crew.StartTime)
            .Select(crew =>
                new BoatEvent.Types.RankParam { BoatId = crew.BoatId, KillNums = crew.Kills, LivesTime = now - crew.StartTime });
        sea.AddEvent(new BoatEvent { Type = BoatEvent.Types.EventType.Rank, Ranks = { ranks } });
    }
}
