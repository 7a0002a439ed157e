using DefProto;
using Tables;
using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Server;

/// <summary>Shots, hits, and who leads the battle.</summary>
public sealed partial class SeaBattle
{
    private const int MineTrap = 8;
    private const int SpinBuff = 7;
    private const int UsualStreak = 5;

    /// <summary>A boat is longer than its middle, and has moved on when its hit arrives.</summary>
    private const float Slack = 8;

    private static readonly TimeSpan ReportTime = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan RankTime = TimeSpan.FromSeconds(5);

    /// <summary>A little more than a boat takes to sink; its crew's client ends the ride before.</summary>
    private static readonly TimeSpan SinkTime = TimeSpan.FromSeconds(3);

    private static readonly Refusal NoWeapon = new("OBE-303", "the boat has nothing to fire");

    /// <summary>Who sails from weapon to weapon fires no faster. A boat that is hit has a chance to get away.</summary>
    private readonly RateLimit<BoatCrew> salvos;

    [Route("room.boat.attack")]
    public Answer<SCBoatAttack> Attack(Player player, Scene scene, CSBoatAttack request)
    {
        var sea = scene.Get<Sea>();
        if (sea.Find(player) is not { } crew) return NotAtSea;
        if (crew.Hp < 1 || crew.Weapon == EWeapon.NoneWeapon || request.TargetPos?.Position is null || !salvos.TryTake(crew))
            return NoWeapon;
        Fire(sea, crew, player, request.TargetPos);
        return new SCBoatAttack();
    }

    /// <summary>Whoever fired tells once what they have hit.</summary>
    [Route("room.boat.attackresult")]
    public Answer<SCBoatAttackResult> TakeHits(Player player, Scene scene, CSBoatAttackResult request)
    {
        var sea = scene.Get<Sea>();
        if (sea.Find(player) is not { } crew) return NotAtSea;
        crew.Shots.RemoveAll(shot => Server.Clock.Milliseconds > shot.Until);
        var told = request.TargetPos?.Position is { } point ? new System.Numerics.Vector2(point.X, point.Z) : crew.Place;
        // Two may be in the air at once: the place tells which of them it is.
        if (crew.Shots.Where(shot => shot.By == player).MinBy(shot => System.Numerics.Vector2.Distance(shot.Place, told)) is not { } shot)
            return NoWeapon;
        crew.Shots.Remove(shot);
        var place = shot.Weapon == EWeapon.Thrower ? crew.Place : told;
        var reach = Slack + (FindWeapon(shot.Weapon)?.DamageRange ?? 0);
        var boats = request.TargetBoatId.Distinct().Where(
            id => sea.Crews.TryGetValue(id, out var hit) && System.Numerics.Vector2.Distance(hit.Place, place) <= reach);
        Hit(sea, shot.FromBoat, shot.Weapon, [.. boats], [.. request.TargetShipUid], place);
        return new SCBoatAttackResult();
    }

    private TableBoat_Weapon? FindWeapon(EWeapon weapon) => Server.Tables.Get<TableBoat_Weapon>()?.Find((int)weapon);

    private void Fire(Sea sea, BoatCrew crew, Player by, Transform target)
    {
        var weapon = crew.Weapon;
        crew.Weapon = EWeapon.NoneWeapon;
        var place = weapon == EWeapon.Thrower ? default : new System.Numerics.Vector2(target.Position.X, target.Position.Z);
        if (by is not Resident) Await(crew, by, weapon, crew.BoatId, place);
        sea.AddEvent(new BoatEvent
        {
            Type = BoatEvent.Types.EventType.Attack,
            AttackParam = new BoatEvent.Types.AttackParam
            {
                FromBoatId = crew.BoatId, Weapon = weapon, Transform = target, AttackerUid = by.Uid
            },
        });
    }

    /// <summary>A client will tell whom a shot hits.</summary>
    private void Await(BoatCrew crew, Player by, EWeapon weapon, int from, System.Numerics.Vector2 place) =>
        crew.Shots.Add(new BoatShot(by, weapon, from, place, Server.Clock.Milliseconds + (long)ReportTime.TotalMilliseconds));

    private void Hit(Sea sea, int from, EWeapon weapon, IReadOnlyList<int> boats, IReadOnlyList<long> ships, System.Numerics.Vector2 place)
    {
        var result = new BoatEvent.Types.AttackResultParam { FromBoatId = from, Weapon = weapon, Transform = At(place) };
        foreach (var uid in ships)
            if (Sink(sea, from, uid)) result.TargetShipUid.Add(uid);
        foreach (var id in boats)
            if (Strike(sea, from, sea.Crews[id], weapon)) result.TargetBoatId.Add(id);
        sea.AddEvent(new BoatEvent { Type = BoatEvent.Types.EventType.AttackResult, AttackResultParam = result });
        // A mine that misses waits for the next boat.
        if (boats.Count + ships.Count == 0 && FindWeapon(weapon)?.GenerateProps is > 0 and var trap && sea.Crews.ContainsKey(from))
            Float(sea, trap, place, from);
    }

    /// <summary>Hits a boat; false when something kept it from harm.</summary>
    private bool Strike(Sea sea, int from, BoatCrew target, EWeapon weapon)
    {
        if (target.Hp < 1) return false;
        target.Foe = from;
        if (Has(target, row => row.IsUnAttackable != 0)) return false;
        if (Has(target, row => row.AddShield != 0))
        {
            target.Buffs.RemoveAll(buff => FindBuff(buff.Id)?.AddShield is not (null or 0));
            sea.AddEvent(
                new BoatEvent
                {
                    Type = BoatEvent.Types.EventType.Shield,
                    ShieldParam = new BoatEvent.Types.ShieldParam { FromBoatId = from, TargetBoatId = target.BoatId }
                });
            return false;
        }
        target.Hp--;
        if (weapon == EWeapon.Mine) Give(target, SpinBuff);
        if (target.Hp < 1) Sink(sea, from, target);
        return true;
    }

    private bool Has(BoatCrew crew, Predicate<TableBoat_Buffer> kind) =>
        crew.Buffs.Exists(buff => FindBuff(buff.Id) is { } row && kind(row));

    private void Sink(Sea sea, int from, BoatCrew target)
    {
        Server.Clock.After(SinkTime, () =>
        {
            if (sea.Crews.GetValueOrDefault(target.BoatId) == target) Free(sea, target);
        });
        // Who runs into their own mine has nobody to thank for it.
        if (from == target.BoatId || sea.Crews.GetValueOrDefault(from) is not { } killer) return;
        killer.Kills++;
        var names = killer.Players.Select(player => player.Name).ToArray();
        sea.AddEvent(new BoatEvent
        {
            Type = BoatEvent.Types.EventType.Kill,
            KillParam = new BoatEvent.Types.KillParam { FromBoatId = from, TargetBoatId = target.BoatId, AttackerNames = { names } },
        });
        var streak = Server.Tables.Get<TableBoat_Config>()?.Find(1)?.PentaKillCondition ?? UsualStreak;
        if (killer.Kills >= streak)
        {
            sea.AddEvent(new BoatEvent
            {
                Type = BoatEvent.Types.EventType.PentaKill,
                PentaKillParam = new BoatEvent.Types.PentaKillParam
                {
                    FromBoatId = from, KillNum = killer.Kills, AttackerNames = { names }
                },
            });
        }
        TellRanks(sea);
    }

    private void TellRanks(Sea sea)
    {
        var now = Server.Clock.Milliseconds;
        var ranks = sea.Crews.Values.Where(crew => crew.Hp > 0).OrderByDescending(crew => crew.Kills).ThenBy(crew => crew.Since)
            .Select(crew => new BoatEvent.Types.RankParam { BoatId = crew.BoatId, KillNums = crew.Kills, LivesTime = now - crew.Since });
        sea.AddEvent(new BoatEvent { Type = BoatEvent.Types.EventType.Rank, Ranks = { ranks } });
    }
}
