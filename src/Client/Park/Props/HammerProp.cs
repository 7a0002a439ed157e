namespace Client;

/// <summary>A hammer above a player's head. Its animation decides when it hits them.</summary>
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
