namespace Client;

/// <summary>
/// Leads home from a friend's park, wherever the player is there. It comes with the program and lies over everything: whatever the park shows,
/// hides or opens without end, the Escape key brings it up for a while.
/// </summary>
[RunsAt(-1000)]
public sealed class WayHome : SingletonPersistent<WayHome>
{
    private const float ShownTime = 5;

    public Button way;

    private double hides;

    public void OnClick() => ClientSettings.Current.Host.GoHome();

    protected override void OnFrame()
    {
        if (LostPark.IsVisit && World.Input.WasPressed(Key.Escape)) hides = World.Time.RealNow + ShownTime;
        way.Object.SmartSetActive(World.Time.RealNow < hides);
    }
}
