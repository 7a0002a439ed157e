namespace Client;

/// <summary>A spark that flies from a removed piece to the team that it damages.</summary>
public sealed class UISubGameEliminateHarmEffect : Component
{
    public float _moveTime = 1;
    public Vector2[] _animationCurve = [];

    private Vector2 _startPos;
    private Vector2 _disPos;
    private double _startTime;
    private Action? _actionCallBack;

    /// <param name="startPosition">Position relative to the parent object.</param>
    /// <param name="endPosition">World position in the user interface.</param>
    public void SetData(Vector2 startPosition, Vector3 endPosition, Action? onArrived)
    {
        var target = Object.Parent!.Transform.ToLocal(endPosition);
        _startPos = startPosition;
        _disPos = new Vector2(target.X, target.Y) - startPosition;
        _startTime = World.Time.Now;
        _actionCallBack = onArrived;
        Get<UIRect>()!.Offset = startPosition;
        Object.IsActive = true;
    }

    protected override void OnFrame()
    {
        var share = (float)(World.Time.Now - _startTime) / _moveTime;
        if (share < 1)
        {
            Get<UIRect>()!.Offset = _startPos + _disPos * Util.SampleCurve(_animationCurve, share);
            return;
        }
        _actionCallBack?.Invoke();
        Object.Destroy();
    }
}
