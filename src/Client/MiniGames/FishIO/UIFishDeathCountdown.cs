namespace Client;

/// <summary>Counts down the seconds until the player gets a new fish in the arena.</summary>
public sealed class UIFishDeathCountdown : Component
{
    public Text CountdownText;
    public Image ProgressImg;

    private float duration;
    private float timer;

    public void Play(float seconds)
    {
        (timer, this.duration) = (0, seconds);
        Object.IsActive = true;
        Show();
    }

    protected override void OnFrame()
    {
        timer += World.Time.Delta;
        // Hide the countdown early if the player's new fish has already appeared.
        var isBack = SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>()?.SelfFish is { IsExist: true };
        if (timer >= duration || isBack) Object.IsActive = false;
        else Show();
    }

    private void Show()
    {
        ProgressImg.Fill = 1 - timer / duration;
        CountdownText.Value = $"{(int)MathF.Ceiling(duration - timer)}";
    }
}
