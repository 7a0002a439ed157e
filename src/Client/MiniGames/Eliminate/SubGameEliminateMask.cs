using System.Collections;

namespace Client;

/// <summary>Blinks at whoever taps the board while somebody else moves.</summary>
public sealed class SubGameEliminateMask : Component
{
    private const float BlinkTime = 0.5f;
    private const float LastTime = 2;

    /// <summary>What is seen of it.</summary>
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
