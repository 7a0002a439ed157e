using DefProto;
using Tables;
using Fish = DefProto.FishIO.Types.Fish;
using Owner = DefProto.FishIO.Types.OwnerType;
using Point = System.Numerics.Vector2;

namespace Server;

/// <summary>A fish of the arena, with what its record doesn't tell the players.</summary>
internal sealed class ArenaFish(Fish record)
{
    private const int HighestLevel = 5;
    private const float MostGrowth = 1;

    private int eaten;

    public Fish Record => record;

    /// <summary>Hits that it still takes.</summary>
    public int Lives { get; set; } = 1;

    /// <summary>What whoever eats it gets.</summary>
    public int Worth { get; init; } = 1;

    public long BornAt { get; init; }

    /// <summary>Nothing can hit it before this moment.</summary>
    public long SafeUntil { get; set; }

    public Point Position => new(record.Position.X, record.Position.Y);

    public float Size => (record.PlayerType == Owner.Pboss ? 10 : 5) * record.FishScale;

    public bool IsArmed => record.WeaponType != 0;

    public bool IsShielded => Has(FishBuff.Shield);

    /// <summary>How many times as fast as by itself it swims.</summary>
    public float Haste => record.Buff.FirstOrDefault(one => one.Type == FishBuff.SpeedUp)?.ParamFloatValue ?? 1;

    public bool Has(int buff) => record.Buff.Any(one => one.Type == buff);

    /// <summary>
    /// A player's fish is as large as all that it has eaten, and as well armed as the heads on its weapon; each bite adds
    /// less than the last.
    /// </summary>
    public void Grow()
    {
        var heads = record.FishHeadOnWeapon.Count;
        record.FishScale = 1 + MathF.Min(MathF.Sqrt(eaten) * 0.12f, MostGrowth);
        record.WeaponLevel = Math.Min(1 + heads / 3 + (Has(FishBuff.Upgrade) ? 1 : 0), HighestLevel);
    }

    /// <summary>Takes a head on the weapon; with too many, the oldest goes.</summary>
    public void AddHead(int kind, TableFishIO_Config rules)
    {
        eaten++;
        record.FishHeadOnWeapon.Add(kind);
        if (record.FishHeadOnWeapon.Count > rules.MaxHeadCount) record.FishHeadOnWeapon.RemoveAt(0);
        Grow();
    }
}
