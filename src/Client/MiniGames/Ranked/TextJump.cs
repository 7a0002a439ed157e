/*
 * Runs a routine that writes a value between the two numbers into the Text on the same object,
 * once per frame until the time is up.
 */
using System.Collections;

namespace Client;

/// <summary>Shows a number that counts up or down to a new value.</summary>
public sealed class TextJump : Component
{
    public void ShowNumJump(int oldNumber, int newNumber, float seconds) =>
        StartRoutine(Count(Get<Text>()!, oldNumber, newNumber, seconds));

    private IEnumerator Count(Text text, int oldNumber, int newNumber, float seconds)
    {
        // From 10 to 20 in 2 seconds, the text shows 15 after 1 second. If seconds is 0 or less,
        // the loop is skipped.
        for (var passed = 0f; passed < seconds; passed += World.Time.Delta)
        {
            text.Value = $"{(int)MathF.Round(oldNumber + (newNumber - oldNumber) * passed / seconds)}";
            yield return null;
        }
        // The last frame rarely falls exactly on the end, so the final number is written
        // separately.
        text.Value = $"{newNumber}";
    }
}
