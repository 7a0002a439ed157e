namespace Client;

/// <summary>How many seconds somebody has won or lost.</summary>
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
