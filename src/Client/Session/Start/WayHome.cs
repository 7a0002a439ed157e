using System.Collections;

namespace Client;

/// <summary>
/// A button that takes players home from a friend's park. It appears after several presses of Escape, or when no other button can be
/// clicked.
/// </summary>
[RunsAt(-1000)]
public sealed class WayHome : SingletonPersistent<WayHome>
{
    private const float DisplayTime = 5;
    private const float CheckInterval = 4;

    /// <summary>How many times in a row the player must press Escape to make the button appear.</summary>
    private const int RequiredPresses = 4;
    private const float MaxPressInterval = 1;

    public Button way;

    private double hides;
    private (int Count, double Last) pressed;

    public void OnClick() => ParkConnection.ReturnToOwnPark();

    protected override void OnStart()
    {
        if (ParkConnection.IsVisitingFriend) StartRoutine(ShowWhenStuck());
    }

    protected override void OnFrame()
    {
        if (ParkConnection.IsVisitingFriend && World.Input.WasPressed(Key.Escape))
        {
            pressed = (World.Time.RealNow - pressed.Last < MaxPressInterval ? pressed.Count + 1 : 1, World.Time.RealNow);
            if (pressed.Count >= RequiredPresses) Show();
        }
        way.Object.IsActive = World.Time.RealNow < hides;
    }

    private void Show() => hides = World.Time.RealNow + DisplayTime;

    private IEnumerator ShowWhenStuck()
    {
        for (var wasStuck = false; ;)
        {
            yield return Wait.Seconds(CheckInterval);
            var isStuck = !World.FindAll<Button>().Exists(button => button != way && ButtonSearch.GetPressObstacle(button.Object) is null);
            if (isStuck && wasStuck) Show();
            wasStuck = isStuck;
        }
    }
}
