/*
 * Slides a hand from one board position to another and hides it on arrival. SetData stores the
 * start, the distance and the time and activates the object; OnFrame then derives the position
 * from the elapsed time. Calling SetData during a move restarts it from the new position.
 */
namespace Client;

/// <summary>A hand on the match-three board that shows another player's move.</summary>
public sealed class UISubGameEliminateHand : Component
{
    public float _MoveTime = 0.5f;
    public Vector2[] _AnimationCurve = [];

    private Vector2 _StartPos;
    private Vector2 _Distance;
    private double _StartTime;
    private bool _StartMove;

    public void SetData(Vector2 startPosition, Vector2 endPosition)
    {
        (_StartPos, _Distance) = (startPosition, endPosition - startPosition);
        Get<UIRect>()!.Offset = startPosition;
        _StartTime = World.Time.Now;
        _StartMove = true;
        Object.IsActive = true;
    }

    protected override void OnFrame()
    {
        if (!_StartMove) return;
        // With _MoveTime at 0.5, a frame 0.2 seconds after the start gives a share of 0.4.
        var share = (float)(World.Time.Now - _StartTime) / _MoveTime;
        Get<UIRect>()!.Offset = _StartPos + _Distance * Util.SampleCurve(_AnimationCurve, share);
        if (share < 1) return;
        _StartMove = false;
        Object.IsActive = false;
    }
}
