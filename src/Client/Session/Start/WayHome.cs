using System.Collections;

namespace Client;

/// <summary>
/// Leads home from a friend's park, wherever the player is there. It comes with the program and lies over everything: whatever the park
/// shows, hides or opens without end, the Escape key brings it up for a while. Where nothing can be pressed, it comes by itself.
/// </summary>
[RunsAt(-1000)]
public sealed class WayHome : SingletonPersistent<WayHome>
{
    private const float ShownTime = 5;
    private const float LookTime = 4;

    public Button way;

    private double hides;

    public void OnClick() => ClientSettings.Current.Host.GoHome();

    protected override void OnStart()
    {
        if (LostPark.IsVisit) StartRoutine(Watch());
    }

    protected override void OnFrame()
    {
        if (LostPark.IsVisit && World.Input.WasPressed(Key.Escape)) Show();
        way.Object.IsActive = World.Time.RealNow < hides;
    }

    private void Show() => hides = World.Time.RealNow + ShownTime;

    private IEnumerator Watch()
    {
        for (var wasStuck = false; ;)
        {
            yield return Wait.Seconds(LookTime);
            var isStuck = !World.FindAll<Button>().Exists(button => button != way && ButtonSearch.WhyNot(button.Object) is null);
            if (isStuck && wasStuck) Show();
            wasStuck = isStuck;
        }
    }
}
