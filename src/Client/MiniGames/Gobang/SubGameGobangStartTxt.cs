namespace Client;

/// <summary>Tells who begins, for a moment.</summary>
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
