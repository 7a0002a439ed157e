/*
 * Holds the arena's fish and applies what clients report about them. UpdateFish takes over
 * movement, and TryHitFish checks a hit against the server's own positions, then wounds or eats
 * the target. Both collect their results in the changed and removed collections, which
 * PushFishChanges sends as one message and empties. Code that alters a fish must therefore add it
 * to changed, or clients won't hear of it.
 */
using DefProto;
using Fish = DefProto.FishIO.Types.Fish;
using Owner = DefProto.FishIO.Types.OwnerType;
using Point = System.Numerics.Vector2;

namespace Server;

/// <summary>Keeps track of the fish in the arena, and decides which hits count.</summary>
public sealed partial class FishRoom
{
    /// <summary>
    /// Extra distance at which a reported hit still counts, in units. It covers the weapon's length and recent movements.
    /// </summary>
    private const float Reach = 16;

    private static readonly TimeSpan HitPause = TimeSpan.FromSeconds(0.8);

    private readonly Dictionary<long, ArenaFish> fish = [];
    private readonly HashSet<ArenaFish> changed = [];
    private readonly List<SCFishIOFishPush.Types.DeletedFish> removed = [];

    /// <summary>Applies a client's report about the fish that it controls.</summary>
    internal void UpdateFish(Player player, IEnumerable<Fish> reports)
    {
        if (!IsRunning) return;
        // Noted before the reports are checked, so even an empty or rejected report shows that the
        // simulator is alive.
        if (player == simulator) simulatorLastSeen = Clock.Milliseconds;
        foreach (var report in reports)
        {
            // The null check must come before HasFiniteValues, which reads the position. A bad
            // report is skipped without affecting the others.
            if (!fish.TryGetValue(report.Id, out var known) || !ControlsFish(player, known) || report.Position is null
                || !HasFiniteValues(report)) continue;
            var record = known.Record;
            // Half the size keeps the whole fish inside: a player's fish of scale 1 has size 5 and
            // stays 2.5 units from the edge.
            var place = KeepInArena(new Point(report.Position.X, report.Position.Y), known.Size / 2);
            record.Position = new Vector2 { X = place.X, Y = place.Y };
            record.Direction = NormalizeDirection(report.Direction);
            record.Rotation = report.Rotation;
            // Include the speed-up, because other clients predict the fish's position from its speed.
            record.Speed = Math.Clamp(report.Speed, 0, record.TurboSpeed) * known.SpeedFactor;
            record.Energy = Math.Clamp(report.Energy, 0, Rules.EnergyBarCapacity);
            // A client's clock may run ahead, so the time is capped at the server's.
            record.SyncTimestamp = Math.Min(report.SyncTimestamp, Clock.Milliseconds);
            changed.Add(known);
        }
        PushFishChanges();
    }

    /// <summary>Handles a client's report that a fish has touched another one with its weapon. Returns whether the hit counts.</summary>
    internal bool TryHitFish(Player player, long attackerId, long targetId)
    {
        if (!IsRunning || !fish.TryGetValue(attackerId, out var attacker) || !fish.TryGetValue(targetId, out var target)) return false;
        if (!ControlsFish(player, attacker) || !attacker.IsArmed || !CanHarm(attacker, target)) return false;
        // Fish have one life by default, so the first hit eats them. The boss has six: five hits
        // wound it and the sixth eats it.
        if (--target.Lives > 0) WoundBoss(target);
        else EatFish(attacker, target);
        PushFishChanges();
        return true;
    }

    /// <summary>Returns a direction of length 1, or zero if the fish isn't moving.</summary>
    private static Vector2 NormalizeDirection(Vector2? direction)
    {
        var result = new Point(direction?.X ?? 0, direction?.Y ?? 0);
        if (result.LengthSquared() > 0) result /= result.Length();
        return new Vector2 { X = result.X, Y = result.Y };
    }

    /// <summary>
    /// One sum tests all values, because a NaN or infinite term makes it NaN or infinite. Opposite
    /// infinities add up to NaN.
    /// </summary>
    private static bool HasFiniteValues(Fish report) =>
        float.IsFinite(
            report.Position.X + report.Position.Y + report.Rotation + report.Speed + report.Energy + (report.Direction?.X ?? 0)
                + (report.Direction?.Y ?? 0));

    /// <summary>
    /// A human player's fish obeys only its owner. Bots, wild fish and the boss are controlled by
    /// the simulator's client.
    /// </summary>
    private bool ControlsFish(Player player, ArenaFish arenaFish) =>
        arenaFish.Record is { PlayerType: Owner.Pplayer, IsAi: false } ? arenaFish.Record.PlayerId == player.Uid : player == simulator;

    private bool CanHarm(ArenaFish attacker, ArenaFish target)
    {
        if (attacker == target || target.IsShielded || Clock.Milliseconds < target.SafeUntil) return false;
        // Wild fish and the boss have no team. The null fails the pattern, so they are not treated
        // as teammates of each other.
        if (GetTeamId(attacker) is { } team && team == GetTeamId(target)) return false;
        // Two player fish of scale 1 can be up to (5 + 5) / 2 + 16 = 21 units apart.
        return Point.Distance(attacker.Position, target.Position) <= (attacker.Size + target.Size) / 2 + Reach;
    }

    private long? GetTeamId(ArenaFish arenaFish) => info.Players.GetValueOrDefault(arenaFish.Record.PlayerId)?.TeamId;

    /// <summary>Shrinks the boss after a hit, and protects it from other hits for a moment.</summary>
    private void WoundBoss(ArenaFish boss)
    {
        // CanHarm refuses hits until this time, so one touch reported several times costs a single
        // life.
        boss.SafeUntil = Clock.Milliseconds + (long)HitPause.TotalMilliseconds;
        boss.Record.FishScale *= 0.93f;
        ScatterMeat(boss, 2, includesChest: false);
        changed.Add(boss);
    }

    private void EatFish(ArenaFish attacker, ArenaFish target)
    {
        if (attacker.Record.PlayerType == Owner.Pplayer)
        {
            attacker.AddHead(target.Record.FishType, Rules);
            changed.Add(attacker);
            // Integer division: a player's fish worth 3 points that carries 5 heads gives 3 + 2 =
            // 5.
            AddScore(attacker, target.Points + target.Record.FishHeadOnWeapon.Count / 2);
        }
        RemoveFish(target, attacker);
        var isBoss = target.Record.PlayerType == Owner.Pboss;
        // Other fish drop one piece plus one for every two heads, up to 6: four heads give 3
        // pieces.
        ScatterMeat(target, isBoss ? 12 : Math.Min(1 + target.Record.FishHeadOnWeapon.Count / 2, 6), isBoss);
        if (isBoss) ScheduleBoss(TimeSpan.FromSeconds(GetBossDelay(Clock.Milliseconds - target.BornAt)));
        else if (contestants.Find(player => player.Uid == target.Record.PlayerId) is { } eaten)
            RunLaterInRound(TimeSpan.FromSeconds(Rules.PlayerRebornDuration), () =>
            {
                // The player may have left during the delay, so check again before spawning.
                if (contestants.Contains(eaten)) SpawnContestant(eaten, isFirst: false);
            });
    }

    private void RemoveFish(ArenaFish dead, ArenaFish? attacker)
    {
        fish.Remove(dead.Record.Id);
        // Otherwise the next push would list the fish as both changed and deleted.
        changed.Remove(dead);
        removed.Add(new SCFishIOFishPush.Types.DeletedFish
        {
            DeletedFishId = dead.Record.Id,
            TargetId = GetOwnerUid(dead),
            AttackerId = attacker is null ? 0 : GetOwnerUid(attacker),
            AttackerFishType = attacker?.Record.PlayerType ?? Owner.Pidle,
            AttackerIsAi = attacker?.Record.IsAi == true,
        });

        // The boss has no player uid, and -1 tells it apart from wild fish, whose uid is 0.
        static long GetOwnerUid(ArenaFish one) => one.Record.PlayerType == Owner.Pboss ? -1 : one.Record.PlayerId;
    }

    private void PushFishChanges()
    {
        if (changed.Count == 0 && removed.Count == 0) return;
        Push(
            "room.fishio.fish_push",
            new SCFishIOFishPush
            {
                Fishes = { changed.ToDictionary(one => one.Record.Id, one => one.Record) }, DeletedFishes = { removed }
            });
        // The message has its own copies of both collections, so they can be emptied for the next
        // push.
        changed.Clear();
        removed.Clear();
    }

    private Point KeepInArena(Point place, float border) =>
        Point.Clamp(place, new Point(border), new Point(info.MapWidth - border, info.MapHeight - border));
}
