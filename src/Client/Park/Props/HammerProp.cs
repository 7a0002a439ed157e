namespace Client;

/// <summary>A hammer over somebody's head. Its animation says when it hits.</summary>
public sealed class HammerProp : Component
{
    [NotASetting]
    public Player? Target { get; set; }

    public void OnStrike()
    {
        if (!Target.IsAlive()) return;
        Target.ShowHammerDizzEffect();
        if (!Target.IsInFacility()) Target.HammerAction();
    }

    public void OnOver() => Object.Destroy();
}
