/*
 * Moves a row of icons to the left at a falling speed until the chosen one is at the start.
 * OnCreate measures and places the icons, and ScrollToTargetGame computes the distance, speed and
 * deceleration from that width. OnFrame then moves the icons, returns those that leave on the left
 * to the right end, and reports the stop through EndAnimationAction.
 */
namespace Client;

/// <summary>A row of game icons that spins, slows down, and stops at the game that the server has chosen.</summary>
public sealed class ScrollToShowMatchedGameIcon : Component
{
    public SubGameInfo[] AllGameIcon;
    public float _scrollRound = 4;
    public float _animTime = 3;

    private UIRect[] _gameIconRects = [];
    private float _unitWidth;
    private float _currentMove;
    private float _moveDistance;
    private float _speed;
    private float _acceleration;
    private bool _isAnim;

    /// <summary>Called when the icons have stopped.</summary>
    [NotASetting]
    public Action? EndAnimationAction { get; set; }

    public void ScrollToTargetGame(long gameId)
    {
        var index = Array.FindIndex(AllGameIcon, icon => icon.GetGameType() == gameId);
        if (index < 0) return;
        _currentMove = 0;
        _moveDistance = _unitWidth * index + _scrollRound * _unitWidth * AllGameIcon.Length;
        // Chosen so that the speed falls to one width per second just as the time ends. With width
        // 100, 5 icons, index 2, 4 rounds and 3 seconds, the distance is 2200, the deceleration
        // about 422 and the first speed about 1367.
        _acceleration = (2 * _moveDistance - 2 * _unitWidth * _animTime) / (_animTime * _animTime);
        _speed = _unitWidth + _animTime * _acceleration;
        _isAnim = true;
    }

    protected override void OnCreate()
    {
        _gameIconRects = [.. AllGameIcon.Select(icon => icon.Get<UIRect>()!)];
        _unitWidth = _gameIconRects.FirstOrDefault()?.Size.X ?? 0;
        foreach (var (index, icon) in _gameIconRects.Index()) icon.Offset = new(index * _unitWidth, 0);
    }

    protected override void OnFrame()
    {
        if (!_isAnim) return;
        // The last step is cut to the remaining distance. The step after it is 0, which ends the
        // animation.
        var step = MathF.Min(_speed * World.Time.Delta, _moveDistance - _currentMove);
        _currentMove += step;
        _speed = MathF.Max(_speed - _acceleration * World.Time.Delta, _unitWidth);
        if (step <= 0)
        {
            _isAnim = false;
            EndAnimationAction?.Invoke();
            return;
        }
        foreach (var icon in _gameIconRects)
        {
            var x = icon.Offset.X - step;
            // With 5 icons of width 100, an icon at -110 moves to 390.
            if (x < -_unitWidth) x += _unitWidth * _gameIconRects.Length;
            icon.Offset = new(x, 0);
        }
    }
}
