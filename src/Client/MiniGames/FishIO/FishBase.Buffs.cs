/*
 * Rebuilds the buff state from each fish update and shows or removes the matching effects. The
 * movement code reads the speed factor, and the shield's end time drives its flicker.
 */
using DefProto;
using Fish = DefProto.FishIO.Types.Fish;

namespace Client;

/// <summary>Handles a fish's energy, its temporary speed boost and its shield.</summary>
public abstract partial class FishBase
{
    private const int SpeedUpBuffId = 1;
    private const int ShieldBuffId = 2;

    private float speedUpFactor = 1;
    private long shieldEndTime;

    [NotASetting]
    public bool HasShieldBuff { get; private set; }

    [NotASetting]
    public bool HasSpeedUpBuff { get; private set; }

    public virtual void UpdateBuff(Fish data)
    {
        // Start from nothing, so a buff that is missing from the new data ends here.
        HasShieldBuff = HasSpeedUpBuff = false;
        foreach (var buff in data.Buff)
        {
            if (buff.Type == SpeedUpBuffId) (HasSpeedUpBuff, speedUpFactor) = (true, buff.ParamFloatValue);
            else if (buff.Type == ShieldBuffId) (HasShieldBuff, shieldEndTime) = (true, buff.StartTime + buff.Duration);
        }
        if (HasShieldBuff) ShowShieldEffect();
        else RemoveShieldEffect();
        if (HasSpeedUpBuff) ShowSpeedUpEffect();
        else RemoveSpeedUpEffect();
    }

    private void OnEnergyChange(SCFishIOEnergyPush push)
    {
        // The push reaches every listening fish, so compare ids first. With a capacity of 100, 90
        // plus 20 gives 100.
        if (push.FishId == fishData.Id) fishData.Energy = Math.Clamp(fishData.Energy + push.EnergyDelta, 0, subGame.EnergyCapacity);
    }
}
