namespace Client;

/// <summary>A marker that shows players for a few seconds which tank is theirs.</summary>
public sealed class SubGameTankSignEffect : Component
{
    private Transform? _target;
    private float _duration;
    private Vector3 _offset;

    public void Setup(Transform target, float duration, Vector3 offset)
    {
        (_target, _duration, _offset) = (target, duration, offset);
        Follow();
    }

    protected override void OnFrame()
    {
        if (!Follow() || (_duration -= World.Time.Delta) <= 0) Object.Destroy();
    }

    private bool Follow()
    {
        if (_target is null || !_target.Object.IsAlive()) return false;
        Transform.Position = _target.Position + _offset;
        return true;
    }
}
