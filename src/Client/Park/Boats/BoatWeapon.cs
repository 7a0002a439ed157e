namespace Client;

/// <summary>A weapon's model on a boat, there while the boat has the weapon.</summary>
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
