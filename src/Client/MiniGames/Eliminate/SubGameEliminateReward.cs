/*
 * Restarts its clock whenever the object is enabled, so a banner that is shown again gets its full
 * time.
 */
namespace Client;

/// <summary>Hides its object after <see cref="ShowTime"/> seconds.</summary>
public sealed class SubGameEliminateReward : Component
{
    public float ShowTime = 1;

    private double _StartTime;

    protected override void OnEnable() => _StartTime = World.Time.Now;

    protected override void OnFrame()
    {
        if (World.Time.Now - _StartTime > ShowTime) Object.IsActive = false;
    }
}
