namespace Client;

/// <summary>Shows how many seconds a click has added to the remaining time, or taken from it.</summary>
public sealed class UISeekReward : Component
{
    private const int ShownTime = 1000;

    public Text seconds;

    public void SetData(long milliseconds)
    {
        seconds.Value = Math.Abs(milliseconds / 1000).ToString();
        Object.DestroyAfter(ShownTime);
    }
}
