namespace Client;

/// <summary>Shows one of the moves in a player's turn. The current move is larger and brighter than the others.</summary>
public sealed class SubGameEliminateMainStep : Component
{
    private const float LargeScale = 1.2f;
    private const float DimGrey = 0.5f;

    public Image _image;
    public Vector2[] _animationCurve = [];
    public float _showTime = 0.5f;

    private double _startTime;
    private float _currentScale = 1;
    private float _currentColor = 1;
    private float _disScale = 1;
    private float _disColor = 1;

    public void ShowCurrentStep(bool isCurrentMove)
    {
        _startTime = World.Time.Now;
        _currentScale = Transform.LocalScale.X;
        _currentColor = _image.Color.R;
        _disScale = (isCurrentMove ? LargeScale : 1) - _currentScale;
        _disColor = (isCurrentMove ? 1 : DimGrey) - _currentColor;
    }

    protected override void OnFrame()
    {
        if (_startTime == 0) return;
        // Limit the progress to 1, so that a long frame can't overshoot the end of the animation.
        var share = Math.Min((float)(World.Time.Now - _startTime) / _showTime, 1);
        var done = Util.SampleCurve(_animationCurve, share);
        Transform.LocalScale = new Vector3(_currentScale + done * _disScale);
        var grey = _currentColor + done * _disColor;
        _image.Color = new Color(grey, grey, grey);
        if (share == 1) _startTime = 0;
    }
}
