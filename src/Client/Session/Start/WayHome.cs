using System.Collections;

namespace Client;

/// <summary>
/// A button that leads home from a friend's park. It appears when the player presses Escape several times, or can't click anything else.
/// </summary>
[RunsAt(-1000)]
public sealed class WayHome : SingletonPersistent<WayHome>
{
    private const float ShownTime = 5;
    private const float LookTime = 4;

    /// <summary>
    /// How often the player has to press Escape to see the button. Players who only want to close windows press it less often.
    /// </summary>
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
