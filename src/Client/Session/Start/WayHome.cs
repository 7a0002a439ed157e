using System.Collections;

namespace Client;

/// <summary>
/// Leads home from a friend's park, wherever the player is there. It comes with the program and lies over everything: whatever the park
/// shows, hides or opens without end, the Escape key brings it up for a while when it is pressed again and again. Where nothing can be
/// pressed, it comes by itself.
/// </summary>
[RunsAt(-1000)]
public sealed class WayHome : SingletonPersistent<WayHome>
{
    private const float ShownTime = 5;
    private const float LookTime = 4;

    /// <summary>So often, within so many seconds of each other, nobody presses who only closes a window.</summary>
    private const int Presses = 4;
    private const float PressTime = 1;

    public Button way;

    private double hides;
    private (int Count, double Last) pressed;

    public void OnClick() => ParkConnection.GoHome();

    protected override void OnStart()
    {
        if (ParkConnection.IsVisit) StartRoutine(Watch());
    }

    protected override void OnFrame()
    {
        if (ParkConnection.IsVisit && World.Input.WasPressed(Key.Escape))
        {
            pressed = (World.Time.RealNow - pressed.Last < PressTime ? pressed.Count + 1 : 1, World.Time.RealNow);
            if (pressed.Count >= Presses) Show();
        }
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
