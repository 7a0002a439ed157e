/*
 * Turns a racer's list of buffs into a speed factor, a pickup factor and invincibility.
 * UpdateBufInfos recalculates all three from the deadlines and calls the setters only for values
 * that have changed; these update the maximum speed and the visible effects. The marsh ratio
 * arrives separately through SetMarshSpeedRatio and is multiplied in by UpdateMaxSpeed.
 */
using System.Text;
using Buff = DefProto.BridgeRace.Types.Buff;

namespace Client;

/// <summary>Applies the temporary effects of doors and marshes to a racer, such as a higher speed.</summary>
public abstract partial class BridgeRacePlayer
{
    private const float DefaultMaxMoveSpeed = 4;

    private IList<Buff> buffs = [];
    private float multiplePickup = 1;
    private bool invincible;
    /// <summary>
    /// True if the last pass found no buff in effect. While it is false, an empty list still gets
    /// one more pass, which resets the factors to 1.
    /// </summary>
    private bool noActiveBuf = true;
    private SceneObject? speedUpEffect;
    private SceneObject? multiplePickupEffect;

    /// <summary>The racer's maximum speed, in units per second.</summary>
    public float MaxMoveSpeed { get; private set; } = DefaultMaxMoveSpeed;

    public float bufDoorSpeedUp { get; private set; } = 1;

    public float bufMarshSpeedRatio { get; private set; } = 1;

    public bool Invincible() => invincible;

    public void SetBufSpeedUp(float speedFactor)
    {
        bufDoorSpeedUp = speedFactor;
        UpdateMaxSpeed();
        ShowEffect(ref speedUpEffect, "Speed", speedFactor > 1);
    }

    public void SetBufMultiplePickup(float pickupMultiplier)
    {
        multiplePickup = pickupMultiplier;
        ShowEffect(ref multiplePickupEffect, "GreenArrow", pickupMultiplier > 1);
    }

    public void SetMarshSpeedRatio(float speedRatio)
    {
        bufMarshSpeedRatio = speedRatio;
        UpdateMaxSpeed();
    }

    /// <summary>
    /// A door factor of 1.5 in a marsh with ratio 0.5 gives 1.5 * 4 * 0.5 = 3.
    /// BridgeRaceOtherPlayer overrides this to pass the result on to its navigation agent.
    /// </summary>
    public virtual void UpdateMaxSpeed() => MaxMoveSpeed = bufDoorSpeedUp * DefaultMaxMoveSpeed * bufMarshSpeedRatio;

    /// <summary>Lists the racer's active effects for developers, one per line.</summary>
    public string OnDebugText()
    {
        var now = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        var text = new StringBuilder();
        foreach (var buff in buffs.Where(buff => buff.Deadline >= now))
        {
            // The integer division cuts the time to tenths of a second: 2345 ms becomes 23, then
            // 2.3.
            var left = (buff.Deadline - now) / 100 / 10f;
            if (buff.SpeedUp > 0) Add($"(加速X{buff.SpeedUp}:{left})");
            if (buff.MultiplePickup > 0) Add($"(双倍X{buff.MultiplePickup}:{left})");
            if (buff.IsInvincibility > 0) Add($"(无敌X{buff.IsInvincibility}:{left})");
        }
        if (bufMarshSpeedRatio != 1) Add($"(减速X{bufMarshSpeedRatio})");
        return text.ToString();

        void Add(FormattableString line) => text.Append(line.ToString()).Append('\n');
    }

    private void UpdateBufInfos()
    {
        if (buffs.Count == 0 && noActiveBuf) return;
        noActiveBuf = true;
        // Neutral values, which remain if no buff is in effect. Factors multiply, so speed buffs
        // of 1.5 and 2 give 3.
        var (speed, pickup, safe) = (1f, 1f, false);
        var now = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        foreach (var buff in buffs)
        {
            // A buff still counts at the exact millisecond of its deadline, as in OnDebugText.
            if (buff.Deadline < now) continue;
            // A factor of 0 means that the buff doesn't affect speed. Multiplying by it would stop
            // the racer.
            if (buff.SpeedUp > 0) speed *= buff.SpeedUp;
            if (buff.MultiplePickup > 0) pickup *= buff.MultiplePickup;
            safe |= buff.IsInvincibility >= 1;
            noActiveBuf &= buff is { SpeedUp: <= 0, MultiplePickup: <= 0, IsInvincibility: < 1 };
        }
        if (speed != bufDoorSpeedUp) SetBufSpeedUp(speed);
        if (pickup != multiplePickup) SetBufMultiplePickup(pickup);
        if (safe == invincible) return;
        invincible = safe;
        _subAnim?.SetBool("Flicker", safe);
    }

    /// <summary>
    /// Takes the field by reference so that it can be filled or cleared here. An effect that is
    /// still alive is kept, so a change from one factor above 1 to another doesn't load a second.
    /// </summary>
    private void ShowEffect(ref SceneObject? effect, string effectName, bool isActive)
    {
        if (!isActive)
        {
            Util.DestroySceneObject(effect);
            effect = null;
        }
        else if (!effect.IsAlive())
        {
            effect = ResourceManager.Instance.LoadSceneObject(SubGameBridgeRace.Folder + effectName);
            effect?.SetParent(buffEffectContainer);
        }
    }
}
