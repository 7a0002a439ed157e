using DefProto;
using Tables;
using Fish = DefProto.FishIO.Types.Fish;
using Owner = DefProto.FishIO.Types.OwnerType;
using Point = System.Numerics.Vector2;

namespace Server;

/// <summary>A fish in the arena, with data that only the server needs.</summary>
internal sealed class ArenaFish(Fish record)
{
    private const int HighestLevel = 5;
    private const float MaxGrowth = 1;

    private int eaten;

    public Fish Record => record;

    /// <summary>Number of hits until the fish dies.</summary>
    public int Lives { get; set; } = 1;

    /// <summary>Basic points for eating this fish. There is a bonus if it has eaten several others.</summary>
    public int Points { get; init; } = 1;

    public long BornAt { get; init; }

    /// <summary>The fish can't be hit before this time, in milliseconds.</summary>
    public long SafeUntil { get; set; }

    public Point Position => new(record.Position.X, record.Position.Y);

    public float Size => (record.PlayerType == Owner.Pboss ? 10 : 5) * record.FishScale;

    public bool IsArmed => record.WeaponType != 0;

    public bool IsShielded => HasBuff(FishBuff.Shield);

    /// <summary>Multiplier for the fish's speed, or 1 if it has no speed-up.</summary>
    public float SpeedFactor => record.Buff.FirstOrDefault(one => one.Type == FishBuff.SpeedUp)?.ParamFloatValue ?? 1;

    public bool HasBuff(int type) => record.Buff.Any(one => one.Type == type);

    public void UpdateSizeAndWeapon()
    {
        var heads = record.FishHeadOnWeapon.Count;
        record.FishScale = 1 + MathF.Min(MathF.Sqrt(eaten) * 0.12f, MaxGrowth);
        record.WeaponLevel = Math.Min(1 + heads / 3 + (HasBuff(FishBuff.Upgrade) ? 1 : 0), HighestLevel);
    }

    /// <summary>Puts the head of an eaten fish on this fish's weapon. If there are too many heads, the oldest is removed.</summary>
    public void AddHead(int fishType, TableFishIO_Config rules)
    {
        eaten++;
        record.FishHeadOnWeapon.Add(fishType);
        if (record.FishHeadOnWeapon.Count > rules.MaxHeadCount) record.FishHeadOnWeapon.RemoveAt(0);
        UpdateSizeAndWeapon();
    }
}
