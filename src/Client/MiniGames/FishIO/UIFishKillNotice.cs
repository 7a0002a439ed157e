namespace Client;

/// <summary>Shows whose fish has eaten another one, and then fades out.</summary>
public sealed class UIFishKillNotice : Component
{
    /// <summary>Share of the display time after which the notice begins to fade.</summary>
    private const float FadeStart = 0.7f;

    public Text KillerName;
    public Text DeathName;
    public AlphaGroup FadeGroup;

    private float duration;
    private float timer;

    public void Play(string killerName, string victimName, float seconds)
    {
        (KillerName.Value, DeathName.Value) = (killerName, victimName);
        (timer, this.duration) = (0, seconds);
        Object.IsActive = true;
    }

    protected override void OnFrame()
    {
        timer += World.Time.Delta;
        if (timer >= duration) Object.Destroy();
        else FadeGroup.Alpha = 1 - Maths.InverseLerp(FadeStart, 1, timer / duration);
    }
}
