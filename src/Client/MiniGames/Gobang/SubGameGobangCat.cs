namespace Client;

/// <summary>A cat that sits beside the gobang board. It leans back to be visible from above.</summary>
public sealed class SubGameGobangCat : Component
{
    private const double RestTime = 60;
    private const float Speed = -100;
    private const float FarthestBack = -20;

    /// <summary>The object that tilts when the cat leans back.</summary>
    public SceneObject _ParentTrans;

    private bool _Rotate;
    private double _StartTime;

    public void SetParentAngle(float tiltAngle)
    {
        _Rotate = false;
        _ParentTrans.Transform.LocalAngles = _ParentTrans.Transform.LocalAngles with { X = tiltAngle };
    }

    public void Rotate() => _Rotate = true;

    protected override void OnStart() => _StartTime = World.Time.Now;

    protected override void OnFrame()
    {
        if (World.Time.Now - _StartTime > RestTime)
        {
            // Reset the cat once a minute, because its animation slowly moves it away.
            Transform.LocalPosition = Transform.LocalAngles = Vector3.Zero;
            _StartTime = World.Time.Now;
        }
        if (!_Rotate) return;
        var angles = _ParentTrans.Transform.LocalAngles;
        var x = angles.X + Speed * World.Time.Delta;
        _ParentTrans.Transform.LocalAngles = new Vector3(x, angles.Y, 0);
        if ((x > 0 ? x - 360 : x) < FarthestBack) _Rotate = false;
    }
}
