namespace Client;

/// <summary>Tells the player for a few seconds that they make the first move.</summary>
public sealed class SubGameGobangStartTxt : Component
{
    private const double ShowTime = 5;

    private double _StartTime;

    protected override void OnEnable() => _StartTime = World.Time.Now;

    protected override void OnFrame()
    {
        if (World.Time.Now - _StartTime > ShowTime) Object.IsActive = false;
    }
}
