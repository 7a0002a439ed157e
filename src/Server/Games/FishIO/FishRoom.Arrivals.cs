using DefProto;
using Fish = DefProto.FishIO.Types.Fish;
using Owner = DefProto.FishIO.Types.OwnerType;
using Point = System.Numerics.Vector2;

namespace Server;

/// <summary>Who comes into the arena, and when.</summary>
public sealed partial class FishRoom
{
    private const int PlayerAi = 1;
    private const int WildAi = 2;
    private const int FierceAi = 3;
    private const int BossAi = 5;
    private const int Kraken = 10;
    private const int BossLives = 6;

    /// <summary>Seconds; whoever comes into the arena first reads how to swim.</summary>
    private const int ReadingTime = 10;

    /// <summary>Milliseconds that there must be for a fight with the boss.</summary>
    private const long ShortestVisit = 15000;

    /// <summary>By so much the residents of the other teams are faster for each player.</summary>
    private const float RivalHaste = 2;

    /// <summary>One kind for each team.</summary>
    private static readonly int[] TeamKinds = [1, 4, 2, 8];
    private static readonly int[] WildKinds = [3, 3, 5, 6, 7, 9];

    /// <summary>
    /// The picture ends with the arena: right at its border a fish has its weapon outside, so nothing is there that anybody wants.
    /// </summary>
    private const float Border = 18;

    private long bossTime;

    private void Hatch(Player player, bool isFirst = true)
    {
        var team = (int)info.Players[player.Uid].TeamId - 1;
        var isBot = player is Resident;
        var isRival = contestants.IndexOf(player) >= TeamSize;
        // Two friends do more than one, and so must their rivals; but no more than the friends are up to.
        var strength = Server.Get<FishArena>().Strengths.Of(Players);
        var haste = isRival ? HumanPlayers.Count() * RivalHaste + strength : 0;
        var made = Make(new Fish
        {
            PlayerType = Owner.Pplayer,
            PlayerId = player.Uid,
            FishType = TeamKinds[team % TeamKinds.Length],
            FishScale = 1,
            WeaponType = team % 3 + 1,
            WeaponLevel = 1,
            MaxSpeed = isBot ? 15 + haste : 16,
            TurboSpeed = isBot ? 26 + haste : 28,
            TurnSpeed = isBot ? 360 : 420,
            Energy = Rules.EnergyBarCapacity * 0.6f,
            IsAi = isBot,
            AiId = !isBot ? 0 : isRival && strength >= 0 ? FierceAi : PlayerAi,
        }, worth: 3);
        AddBuff(made, FishBuff.Shield, isFirst && !isBot ? ReadingTime : Rules.BornProtectDuration);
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

    /// <summary>Announces the boss and lets it come, unless the match is nearly over by then.</summary>
    private void ExpectBoss(TimeSpan pause)
    {
        bossTime = Clock.Milliseconds + (long)pause.TotalMilliseconds;
        if (bossTime > info.EndTime - ShortestVisit)
        {
            bossTime = 0;
            return;
        }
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
        return (rows.Find(row => lived <= row.MaxDeathTime * 1000L) ?? rows.LastOrDefault())?.NextRefreshDelay
            ?? Rules.BossFirstRefreshInterval;
    }

    private ArenaFish Make(Fish record, int worth = 1)
    {
        var place = FindRoom();
        var (sin, cos) = MathF.SinCos(Random.NextSingle() * MathF.Tau);
        record.Id = ++lastId;
        record.Position = new Vector2 { X = place.X, Y = place.Y };
        record.Direction = new Vector2 { X = cos, Y = sin };
        // The nose points to the left of an unturned fish.
        record.Rotation = MathF.Atan2(sin, cos) * Angle.ToDegrees + 180;
        record.SyncTimestamp = Clock.Milliseconds;
        if (record.TurboSpeed == 0) record.TurboSpeed = record.MaxSpeed;
        var made = new ArenaFish(record) { Worth = worth, BornAt = Clock.Milliseconds };
        fish.Add(record.Id, made);
        changed.Add(made);
        return made;
    }

    /// <summary>The quietest of some places, away from the border.</summary>
    private Point FindRoom() => Enumerable.Range(0, 6)
        .Select(
            _ =>
                new Point(
                    Border + Random.NextSingle() * (info.MapWidth - 2 * Border),
                    Border + Random.NextSingle() * (info.MapHeight - 2 * Border)))
        .MaxBy(place => fish.Values.Where(one => one.IsArmed).Select(one => Point.Distance(one.Position, place)).DefaultIfEmpty(0).Min());
}
