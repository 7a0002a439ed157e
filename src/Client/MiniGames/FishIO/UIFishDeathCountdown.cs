namespace Client;

/// <summary>The seconds until the player's fish is back.</summary>
public sealed class UIFishDeathCountdown : Component
{
    public Text CountdownText;
    public Image ProgressImg;

    private float duration;
    private float timer;

    public void Play(float duration)
    {
        (timer, this.duration) = (0, duration);
        Object.IsActive = true;
        Show();
    }

    protected override void OnFrame()
    {
        timer += World.Time.Delta;
        if (timer >= duration) Object.IsActive = false;
        else Show();
    }

    private void Show()
    {
        ProgressImg.Fill = 1 - timer / duration;
        CountdownText.Value = $"{(int)MathF.Ceiling(duration - timer)}";
    }
}
