/*
 * Keeps its object at a fixed offset from a target until the time runs out or the target is gone,
 * and then destroys the object.
 */
namespace Client;

/// <summary>A marker that shows players for a few seconds which tank is theirs.</summary>
public sealed class SubGameTankSignEffect : Component
{
    private Transform? _target;
    private float _duration;
    private Vector3 _offset;

    public void Setup(Transform target, float durationSeconds, Vector3 offset)
    {
        (_target, _duration, _offset) = (target, durationSeconds, offset);
        // Moves the marker at once, so that it doesn't wait for the first OnFrame at its old
        // position.
        TryFollowTarget();
    }

    protected override void OnFrame()
    {
        if (!TryFollowTarget() || (_duration -= World.Time.Delta) <= 0) Object.Destroy();
    }

    private bool TryFollowTarget()
    {
        if (_target is null || !_target.Object.IsAlive()) return false;
        Transform.Position = _target.Position + _offset;
        return true;
    }
}
