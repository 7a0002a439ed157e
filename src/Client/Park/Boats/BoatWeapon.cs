namespace Client;

/// <summary>The model of a weapon on a boat. It is visible while the boat carries that weapon.</summary>
public sealed class BoatWeapon : Component
{
    public DefProto.BoatDef.Types.EWeapon WeaponType;

    private bool delayHide;
    private float delay;

    public void Show()
    {
        (delay, delayHide) = (0, false);
        Object.IsActive = true;
    }

    public void Hide(float delay)
    {
        if (delay <= 0) Object.IsActive = false;
        else (this.delay, delayHide) = (delay, true);
    }

    protected override void OnEnable() => delayHide = false;

    protected override void OnFrame()
    {
        if (!delayHide) return;
        delay -= World.Time.Delta;
        if (delay <= 0) Object.IsActive = false;
    }
}
