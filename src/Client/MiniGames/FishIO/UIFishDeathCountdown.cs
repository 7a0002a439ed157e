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
        // After a bad moment of the line the player may hear of both at once.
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
