using DefProto;
using Fish = DefProto.FishIO.Types.Fish;
using Owner = DefProto.FishIO.Types.OwnerType;
using Point = System.Numerics.Vector2;

namespace Server;

/// <summary>Adds the players' fish, small wild fish and the boss to the arena.</summary>
public sealed partial class FishRoom
{
    private const int PlayerAi = 1;
    private const int WildAi = 2;
    private const int FierceAi = 3;
    private const int BossAi = 5;
    private const int Kraken = 10;
    private const int BossLives = 6;

    /// <summary>Seconds for which a player's first fish can't be hit, so that the player can read the instructions.</summary>
    private const int ReadingTime = 10;

    /// <summary>Milliseconds that must be left in the round when the boss appears, so that players have time to fight it.</summary>
    private const long MinBossTime = 15000;

    /// <summary>How much faster opponents swim for each human player in the arena, in units per second.</summary>
    private const float OpponentSpeedBonus = 2;

    private static readonly int[] TeamFishTypes = [1, 4, 2, 8];
    private static readonly int[] WildFishTypes = [3, 3, 5, 6, 7, 9];

    /// <summary>Distance that new fish and props keep from the edge of the arena, in units.</summary>
    private const float Border = 18;

    private long bossTime;

    private void SpawnContestant(Player player, bool isFirst = true)
    {
        var team = (int)info.Players[player.Uid].TeamId - 1;
        var isBot = player is Resident;
        var isRival = contestants.IndexOf(player) >= TeamSize;
        // Opponents swim faster against two human players, and against players who have often won recently.
        var strength = Server.Get<FishArena>().Strengths.GetLowestRating(Players);
        var extraSpeed = isRival ? HumanPlayers.Count() * OpponentSpeedBonus + strength : 0;
        var spawned = AddFish(new Fish
        {
            PlayerType = Owner.Pplayer,
            PlayerId = player.Uid,
            FishType = TeamFishTypes[team % TeamFishTypes.Length],
            FishScale = 1,
            WeaponType = team % 3 + 1,
            WeaponLevel = 1,
            MaxSpeed = isBot ? 15 + extraSpeed : 16,
            TurboSpeed = isBot ? 26 + extraSpeed : 28,
            TurnSpeed = isBot ? 360 : 420,
            Energy = Rules.EnergyBarCapacity * 0.6f,
            IsAi = isBot,
            AiId = !isBot ? 0 : isRival && strength >= 0 ? FierceAi : PlayerAi,
        }, points: 3);
        AddBuff(spawned, FishBuff.Shield, isFirst && !isBot ? ReadingTime : Rules.BornProtectDuration);
    }

    private void AddWildFish()
    {
        if (!IsRunning) return;
        for (var i = fish.Values.Count(one => one.Record.PlayerType == Owner.Pnpc); i < Rules.MaxNpcCount; i++)
        {
            var kind = WildFishTypes[Random.Next(WildFishTypes.Length)];
            AddFish(new Fish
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

    /// <summary>Announces the boss and adds it after a delay, unless the round is nearly over by then.</summary>
    private void ScheduleBoss(TimeSpan delay)
    {
        bossTime = Clock.Milliseconds + (long)delay.TotalMilliseconds;
        if (bossTime > info.EndTime - MinBossTime)
        {
            bossTime = 0;
            return;
        }
        var notice = TimeSpan.FromSeconds(Math.Max(delay.TotalSeconds - Rules.BossNoticeAhead, 0));
        RunLaterInRound(notice, () => Push("room.fishio.boss_push", new SCFishIOBossPush { RefreshTime = bossTime }));
        RunLaterInRound(delay, () =>
        {
            var boss = AddFish(new Fish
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
            }, points: 15);
            boss.Lives = BossLives;
        });
    }

    /// <summary>Returns the number of seconds until the next boss. It comes sooner if the last one was beaten quickly.</summary>
    /// <param name="lifetime">How long the last boss lived, in milliseconds.</param>
    private int GetBossDelay(long lifetime)
    {
        var rows = Server.Tables.Get<Tables.TableFishIO_BossRefresh>()?.Rows ?? [];
        return (rows.Find(row => lifetime <= row.MaxDeathTime * 1000L) ?? rows.LastOrDefault())?.NextRefreshDelay
            ?? Rules.BossFirstRefreshInterval;
    }

    private ArenaFish AddFish(Fish record, int points = 1)
    {
        var place = FindFreePlace();
        var (sin, cos) = MathF.SinCos(Random.NextSingle() * MathF.Tau);
        record.Id = ++lastId;
        record.Position = new Vector2 { X = place.X, Y = place.Y };
        record.Direction = new Vector2 { X = cos, Y = sin };
        // Add 180 degrees, because an unrotated fish faces left.
        record.Rotation = MathF.Atan2(sin, cos) * Angle.ToDegrees + 180;
        record.SyncTimestamp = Clock.Milliseconds;
        if (record.TurboSpeed == 0) record.TurboSpeed = record.MaxSpeed;
        var made = new ArenaFish(record) { Points = points, BornAt = Clock.Milliseconds };
        fish.Add(record.Id, made);
        changed.Add(made);
        return made;
    }

    /// <summary>Tries six random places, and returns the one that is farthest from all armed fish.</summary>
    private Point FindFreePlace() => Enumerable.Range(0, 6)
        .Select(
            _ =>
                new Point(
                    Border + Random.NextSingle() * (info.MapWidth - 2 * Border),
                    Border + Random.NextSingle() * (info.MapHeight - 2 * Border)))
        .MaxBy(place => fish.Values.Where(one => one.IsArmed).Select(one => Point.Distance(one.Position, place)).DefaultIfEmpty(0).Min());
}
