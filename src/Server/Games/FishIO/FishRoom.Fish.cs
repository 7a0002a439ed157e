using DefProto;
using Fish = DefProto.FishIO.Types.Fish;
using Owner = DefProto.FishIO.Types.OwnerType;
using Point = System.Numerics.Vector2;

namespace Server;

/// <summary>The fish: where they swim, and who eats whom.</summary>
public sealed partial class FishRoom
{
    /// <summary>What a weapon reaches beyond the two bodies, and how far both may have come since their last report.</summary>
    private const float Reach = 16;

    private static readonly TimeSpan HitPause = TimeSpan.FromSeconds(0.8);

    private readonly Dictionary<long, ArenaFish> fish = [];
    private readonly HashSet<ArenaFish> changed = [];
    private readonly List<SCFishIOFishPush.Types.DeletedFish> removed = [];

    /// <summary>Where a client has moved the fish that it controls.</summary>
    internal void Report(Player player, IEnumerable<Fish> poses)
    {
        if (!IsRunning) return;
        if (player == host) hostSeen = Clock.Milliseconds;
        foreach (var pose in poses)
        {
            if (!fish.TryGetValue(pose.Id, out var known) || !Controls(player, known) || pose.Position is null || !IsSound(pose)) continue;
            var record = known.Record;
            var place = Clamp(new Point(pose.Position.X, pose.Position.Y), known.Size / 2);
            record.Position = new Vector2 { X = place.X, Y = place.Y };
            record.Direction = Way(pose.Direction);
            record.Rotation = pose.Rotation;
            // The others see it as fast as it is, or it would fall behind and jump after itself.
            record.Speed = Math.Clamp(pose.Speed, 0, record.TurboSpeed) * known.Haste;
            record.Energy = Math.Clamp(pose.Energy, 0, Rules.EnergyBarCapacity);
            record.SyncTimestamp = Math.Min(pose.SyncTimestamp, Clock.Milliseconds);
            changed.Add(known);
        }
        TellChanges();
    }

    /// <summary>A weapon has touched a body.</summary>
    /// <returns>False when that does no harm.</returns>
    internal bool Hit(Player player, long attackerId, long targetId)
    {
        if (!IsRunning || !fish.TryGetValue(attackerId, out var attacker) || !fish.TryGetValue(targetId, out var target)) return false;
        if (!Controls(player, attacker) || !attacker.IsArmed || !CanHarm(attacker, target)) return false;
        if (--target.Lives > 0) Wound(target);
        else Eat(attacker, target);
        TellChanges();
        return true;
    }

    /// <summary>Of length 1; zero for a fish that stands still.</summary>
    private static Vector2 Way(Vector2? told)
    {
        var way = new Point(told?.X ?? 0, told?.Y ?? 0);
        if (way.LengthSquared() > 0) way /= way.Length();
        return new Vector2 { X = way.X, Y = way.Y };
    }

    private static bool IsSound(Fish pose) =>
        float.IsFinite(
            pose.Position.X + pose.Position.Y + pose.Rotation + pose.Speed + pose.Energy + (pose.Direction?.X ?? 0)
                + (pose.Direction?.Y ?? 0));

    private bool Controls(Player player, ArenaFish one) =>
        one.Record is { PlayerType: Owner.Pplayer, IsAi: false } ? one.Record.PlayerId == player.Uid : player == host;

    private bool CanHarm(ArenaFish attacker, ArenaFish target)
    {
        if (attacker == target || target.IsShielded || Clock.Milliseconds < target.SafeUntil) return false;
        if (TeamOf(attacker) is { } team && team == TeamOf(target)) return false;
        return Point.Distance(attacker.Position, target.Position) <= (attacker.Size + target.Size) / 2 + Reach;
    }

    private long? TeamOf(ArenaFish one) => info.Players.GetValueOrDefault(one.Record.PlayerId)?.TeamId;

    /// <summary>The boss takes many hits; it gets smaller with each.</summary>
    private void Wound(ArenaFish target)
    {
        target.SafeUntil = Clock.Milliseconds + (long)HitPause.TotalMilliseconds;
        target.Record.FishScale *= 0.93f;
        Scatter(target, 2, hasChest: false);
        changed.Add(target);
    }

    private void Eat(ArenaFish attacker, ArenaFish target)
    {
        if (attacker.Record.PlayerType == Owner.Pplayer)
        {
            attacker.AddHead(target.Record.FishType, Rules);
            changed.Add(attacker);
            AddScore(attacker, target.Worth + target.Record.FishHeadOnWeapon.Count / 2);
        }
        Remove(target, attacker);
        var isBoss = target.Record.PlayerType == Owner.Pboss;
        Scatter(target, isBoss ? 12 : Math.Min(1 + target.Record.FishHeadOnWeapon.Count / 2, 6), isBoss);
        if (isBoss) ExpectBoss(TimeSpan.FromSeconds(PauseAfterBoss(Clock.Milliseconds - target.BornAt)));
        else if (contestants.Find(player => player.Uid == target.Record.PlayerId) is { } eaten)
            Later(TimeSpan.FromSeconds(Rules.PlayerRebornDuration), () =>
            {
                if (contestants.Contains(eaten)) Hatch(eaten, isFirst: false);
            });
    }

    private void Remove(ArenaFish dead, ArenaFish? attacker)
    {
        fish.Remove(dead.Record.Id);
        changed.Remove(dead);
        removed.Add(new SCFishIOFishPush.Types.DeletedFish
        {
            DeletedFishId = dead.Record.Id,
            TargetId = NameOf(dead),
            AttackerId = attacker is null ? 0 : NameOf(attacker),
            AttackerFishType = attacker?.Record.PlayerType ?? Owner.Pidle,
            AttackerIsAi = attacker?.Record.IsAi == true,
        });

        static long NameOf(ArenaFish one) => one.Record.PlayerType == Owner.Pboss ? -1 : one.Record.PlayerId;
    }

    private void TellChanges()
    {
        if (changed.Count == 0 && removed.Count == 0) return;
        Push(
            "room.fishio.fish_push",
            new SCFishIOFishPush
            {
                Fishes = { changed.ToDictionary(one => one.Record.Id, one => one.Record) }, DeletedFishes = { removed }
            });
        changed.Clear();
        removed.Clear();
    }

    private Point Clamp(Point place, float border) =>
        Point.Clamp(place, new Point(border), new Point(info.MapWidth - border, info.MapHeight - border));
}
