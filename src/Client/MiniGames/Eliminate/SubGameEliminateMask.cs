using System.Collections;

namespace Client;

/// <summary>A message that blinks when the player taps the match-three board during another player's turn.</summary>
public sealed class SubGameEliminateMask : Component
{
    private const float BlinkTime = 0.5f;
    private const float LastTime = 2;

    public AlphaGroup _group;

    private Routine? showing;

    public void Show()
    {
        Object.IsActive = true;
        showing?.Stop();
        showing = StartRoutine(Blink());
    }

    private IEnumerator Blink()
    {
        _group.Alpha = 1;
        yield return Wait.Seconds(BlinkTime);
        _group.Alpha = 0;
        yield return Wait.Seconds(BlinkTime);
        _group.Alpha = 1;
        yield return Wait.Seconds(LastTime);
        Object.IsActive = false;
    }
}
