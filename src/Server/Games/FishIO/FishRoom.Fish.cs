using DefProto;
using Fish = DefProto.FishIO.Types.Fish;
using Owner = DefProto.FishIO.Types.OwnerType;
using Point = System.Numerics.Vector2;

namespace Server;

/// <summary>The fish: how they come, where they swim, who eats whom.</summary>
public sealed partial class FishRoom
{
    private const int PlayerAi = 1;
    private const int WildAi = 2;
    private const int FierceAi = 3;
    private const int BossAi = 5;
    private const int Kraken = 10;
    private const int BossLives = 6;

    /// <summary>What a weapon reaches beyond the two bodies, and how far both may have come since their last report.</summary>
    private const float Reach = 16;

    private static readonly TimeSpan HitPause = TimeSpan.FromSeconds(0.8);

    /// <summary>One kind for each team.</summary>
    private static readonly int[] TeamKinds = [1, 4, 2, 8];
    private static readonly int[] WildKinds = [3, 3, 5, 6, 7, 9];

    private readonly Dictionary<long, ArenaFish> fish = [];
    private readonly HashSet<ArenaFish> changed = [];
    private readonly List<SCFishIOFishPush.Types.DeletedFish> removed = [];
    private long bossTime;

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
            record.Direction = pose.Direction ?? new Vector2();
            record.Rotation = pose.Rotation;
            record.Speed = Math.Clamp(pose.Speed, 0, record.TurboSpeed);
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

    private static bool IsSound(Fish pose) =>
        float.IsFinite(pose.Position.X + pose.Position.Y + pose.Rotation + pose.Speed + pose.Energy + (pose.Direction?.X ?? 0) + (pose.Direction?.Y ?? 0));

    private bool Controls(Player player, ArenaFish one) => one.Record is { PlayerType: Owner.Pplayer, IsAi: false } ? one.Record.PlayerId == player.Uid : player == host;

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
            Later(TimeSpan.FromSeconds(Rules.PlayerRebornDuration), () => { if (contestants.Contains(eaten)) Hatch(eaten); });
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

    private void Hatch(Player player)
    {
        var team = (int)info.Players[player.Uid].TeamId - 1;
        var isBot = player is Resident;
        var made = Make(new Fish
        {
            PlayerType = Owner.Pplayer,
            PlayerId = player.Uid,
            FishType = TeamKinds[team % TeamKinds.Length],
            FishScale = 1,
            WeaponType = team % 3 + 1,
            WeaponLevel = 1,
            MaxSpeed = isBot ? 13 : 16,
            TurboSpeed = isBot ? 22 : 28,
            TurnSpeed = isBot ? 260 : 420,
            Energy = Rules.EnergyBarCapacity * 0.6f,
            IsAi = isBot,
            AiId = !isBot ? 0 : contestants.IndexOf(player) % 3 == 1 ? FierceAi : PlayerAi,
        }, worth: 3);
        AddBuff(made, FishBuff.Shield, Rules.BornProtectDuration);
    }

    private void AddNpcs()
    {
        if (!IsRunning) return;
        for (var i = fish.Values.Count(one => one.Record.PlayerType == Owner.Pnpc); i < Rules.MaxNpcCount; i++)
        {
            var kind = WildKinds[Random.Next(WildKinds.Length)];
            Make(new Fish
            {
                PlayerType = Owner.Pnpc,
                FishType = kind,
                FishScale = 0.65f + Random.NextSingle() * 0.35f,
                MaxSpeed = 5 + Random.NextSingle() * 3,
                TurnSpeed = 150,
                IsAi = true,
                AiId = WildAi,
            });
        }
    }

    /// <summary>Announces the boss and lets it come.</summary>
    private void ExpectBoss(TimeSpan pause)
    {
        bossTime = Clock.Milliseconds + (long)pause.TotalMilliseconds;
        var notice = TimeSpan.FromSeconds(Math.Max(pause.TotalSeconds - Rules.BossNoticeAhead, 0));
        Later(notice, () => Push("room.fishio.boss_push", new SCFishIOBossPush { RefreshTime = bossTime }));
        Later(pause, () =>
        {
            var boss = Make(new Fish
            {
                PlayerType = Owner.Pboss,
                FishType = Kraken,
                FishScale = 1.3f,
                WeaponType = 3,
                WeaponLevel = 5,
                MaxSpeed = 9,
                TurnSpeed = 90,
                IsAi = true,
                AiId = BossAi,
            }, worth: 15);
            boss.Lives = BossLives;
        });
    }

    /// <summary>The faster it was beaten, the sooner it returns.</summary>
    private int PauseAfterBoss(long lived)
    {
        var rows = Server.Tables.Get<Tables.TableFishIO_BossRefresh>()?.Rows ?? [];
        return (rows.Find(row => lived <= row.MaxDeathTime * 1000L) ?? rows.LastOrDefault())?.NextRefreshDelay ?? Rules.BossFirstRefreshInterval;
    }

    private ArenaFish Make(Fish record, int worth = 1)
    {
        var place = FindRoom(14);
        var (sin, cos) = MathF.SinCos(Random.NextSingle() * MathF.Tau);
        record.Id = ++lastId;
        record.Position = new Vector2 { X = place.X, Y = place.Y };
        record.Direction = new Vector2 { X = cos, Y = sin };
        // The nose points to the left of an unturned fish.
        record.Rotation = MathF.Atan2(sin, cos) * 180 / MathF.PI + 180;
        record.SyncTimestamp = Clock.Milliseconds;
        if (record.TurboSpeed == 0) record.TurboSpeed = record.MaxSpeed;
        var made = new ArenaFish(record) { Worth = worth, BornAt = Clock.Milliseconds };
        fish.Add(record.Id, made);
        changed.Add(made);
        return made;
    }

    private void AddBuff(ArenaFish one, int type, int seconds, float value = 0)
    {
        foreach (var old in one.Record.Buff.Where(buff => buff.Type == type).ToList()) one.Record.Buff.Remove(old);
        one.Record.Buff.Add(new FishIO.Types.Buff { Type = type, StartTime = Clock.Milliseconds, Duration = seconds * 1000L, ParamFloatValue = value });
        if (type == FishBuff.Upgrade) one.Grow();
        changed.Add(one);
    }

    private void EndBuffs()
    {
        foreach (var one in fish.Values)
        {
            var over = one.Record.Buff.Where(buff => Clock.Milliseconds >= buff.StartTime + buff.Duration).ToList();
            if (over.Count == 0) continue;
            foreach (var buff in over) one.Record.Buff.Remove(buff);
            if (over.Exists(buff => buff.Type == FishBuff.Upgrade)) one.Grow();
            changed.Add(one);
        }
    }

    private void TellChanges()
    {
        if (changed.Count == 0 && removed.Count == 0) return;
        Push("room.fishio.fish_push", new SCFishIOFishPush { Fishes = { changed.ToDictionary(one => one.Record.Id, one => one.Record) }, DeletedFishes = { removed } });
        changed.Clear();
        removed.Clear();
    }

    /// <summary>The quietest of some places, away from the border.</summary>
    private Point FindRoom(float border) => Enumerable.Range(0, 6)
        .Select(_ => new Point(border + Random.NextSingle() * (info.MapWidth - 2 * border), border + Random.NextSingle() * (info.MapHeight - 2 * border)))
        .MaxBy(place => fish.Values.Where(one => one.IsArmed).Select(one => Point.Distance(one.Position, place)).DefaultIfEmpty(0).Min());

    private Point Clamp(Point place, float border) => Point.Clamp(place, new Point(border), new Point(info.MapWidth - border, info.MapHeight - border));
}
