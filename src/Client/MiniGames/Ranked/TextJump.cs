using System.Collections;

namespace Client;

/// <summary>Shows a number that counts up or down to a new value.</summary>
public sealed class TextJump : Component
{
    public void ShowNumJump(int start, int end, float duration) => StartRoutine(Count(Get<Text>()!, start, end, duration));

    private IEnumerator Count(Text text, int start, int end, float duration)
    {
        for (var passed = 0f; passed < duration; passed += World.Time.Delta)
        {
            text.Value = $"{(int)MathF.Round(start + (end - start) * passed / duration)}";
            yield return null;
        }
        text.Value = $"{end}";
    }
}
