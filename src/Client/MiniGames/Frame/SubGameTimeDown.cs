namespace Client;

/// <summary>Hides its object a few seconds after the object is shown.</summary>
public sealed class SubGameTimeDown : Component
{
    public float _ShowTime = 2;

    private double _StartTime;

    protected override void OnEnable() => _StartTime = World.Time.Now;

    protected override void OnFrame()
    {
        if (World.Time.Now - _StartTime > _ShowTime) Object.IsActive = false;
    }
}
