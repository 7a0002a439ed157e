namespace Client;

/// <summary>A piece's last spark: it flies from the board to whom it hurts.</summary>
public sealed class UISubGameEliminateHarmEffect : Component
{
    public float _moveTime = 1;
    public Vector2[] _animationCurve = [];

    private Vector2 _startPos;
    private Vector2 _disPos;
    private double _startTime;
    private Action? _actionCallBack;

    /// <param name="start">In the space of the parent.</param>
    /// <param name="end">In the world of the windows.</param>
    public void SetData(Vector2 start, Vector3 end, Action? callBack)
    {
        var target = Object.Parent!.Transform.ToLocal(end);
        _startPos = start;
        _disPos = new Vector2(target.X, target.Y) - start;
        _startTime = World.Time.Now;
        _actionCallBack = callBack;
        Get<UIRect>()!.Offset = start;
        Object.IsActive = true;
    }

    protected override void OnFrame()
    {
        var share = (float)(World.Time.Now - _startTime) / _moveTime;
        if (share < 1)
        {
            Get<UIRect>()!.Offset = _startPos + _disPos * Util.ReadCurve(_animationCurve, share);
            return;
        }
        _actionCallBack?.Invoke();
        Object.Destroy();
    }
}
