namespace Client;

/// <summary>An effect that hides itself after a number of seconds.</summary>
public sealed class AutoDisableEffect : Component
{
    private double disableTime;

    public void Play(float seconds)
    {
        Object.IsActive = true;
        disableTime = World.Time.RealNow + seconds;
    }

    protected override void OnFrame()
    {
        if (World.Time.RealNow >= disableTime) Object.IsActive = false;
    }
}
