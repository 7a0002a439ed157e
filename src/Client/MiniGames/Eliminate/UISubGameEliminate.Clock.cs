using DefProto;
using Mellowfig.Scripts.Core;
using State = DefProto.MatchThree.Types.State;

namespace Client;

/// <summary>Updates the countdown of a turn and the teams' health bars.</summary>
public sealed partial class UISubGameEliminate
{
    private const string ClockSound = "clock_01";
    private const int LastSeconds = 3;
    private const double MaxStopTime = 5;

    public SceneObject _timerObj;
    public Slider _TimeSlider;
    public Text _TimerSliderTxt;
    public Image _TimeImg;

    /// <summary>Digits for the last seconds of the countdown, starting with 1.</summary>
    public Sprite[] _TimeSpriteArray = [];

    /// <summary>The left team's second health bar, which slowly follows the first one.</summary>
    public Slider _leftSecondSlider;
    public Slider _rightSecondSlider;
    public float _SecondSliderLerpSpeed = 3;

    /// <summary>Tells players who tap the board that it isn't their turn.</summary>
    public SubGameEliminateMask _subGameEliminateMask;

    private long _EndTime;
    private long _TotalStepTime;
    private int _recordLastTime = -1;
    private bool _isPlayingCountDownTime;

    /// <summary>End time of the countdown that was stopped. When the server sends a different end time, a new countdown begins.</summary>
    private long stoppedEndTime;
    private double stoppedAt;
    private bool wasFalling;
    private bool _updateBloodEffect = true;
    private bool wasDown;

    public void SetTimeObjState(bool isShow) => _timerObj.IsActive = isShow;

    protected override void OnFrame()
    {
        if (_maskObj.IsActive && World.Input.Frame.IsLeftButtonDown && !wasDown) _subGameEliminateMask.Show();
        wasDown = World.Input.Frame.IsLeftButtonDown;
        UpdateHealthBars();
        ShowTime();
    }

    private void UpdateHealthBars()
    {
        if (!_updateBloodEffect) return;
        var step = _SecondSliderLerpSpeed * World.Time.Delta;
        _leftSecondSlider.Value = Maths.MoveTowards(_leftSecondSlider.Value, _LeftBloodSlider.Value, step);
        _rightSecondSlider.Value = Maths.MoveTowards(_rightSecondSlider.Value, _RightBloodSlider.Value, step);
        _updateBloodEffect = !Util.FloatEquals(_leftSecondSlider.Value, _LeftBloodSlider.Value, 5)
            || !Util.FloatEquals(_rightSecondSlider.Value, _RightBloodSlider.Value, 5);
    }

    private void ShowTime()
    {
        if (_EndTime == 0 || Info is not { State: not State.SSettle } info) return;
        // Stop the countdown when pieces fall, until the server sends a new end time.
        var isFalling = LevelManager.Instance is { findMatchesStarted: true };
        if (isFalling && !wasFalling)
        {
            stoppedEndTime = _EndTime;
            StopClockSound();
        }
        wasFalling = isFalling;
        if (isFalling) stoppedAt = World.Time.RealNow;
        // Resume the countdown after a few seconds if the server hasn't sent a new end time.
        if (isFalling || (_EndTime == stoppedEndTime && World.Time.RealNow - stoppedAt < MaxStopTime)) return;
        // Don't count down before the game starts, because the players are still being introduced.
        var left = _EndTime - Math.Max(Now, info.StartTime);
        _TimeSlider.Value = _TotalStepTime > 0 ? (float)left / _TotalStepTime : 0;
        var seconds = (int)Math.Ceiling(Math.Max(0, left / 1000.0));
        var isLast = seconds <= LastSeconds;
        SetTimeObjState(seconds > 0);
        _TimerSliderTxt.Object.IsActive = !isLast;
        _TimeImg.Object.IsActive = isLast && seconds > 0;
        if (!isLast)
        {
            _TimerSliderTxt.Value = seconds.ToString();
            StopClockSound();
        }
        else if (seconds > 0)
        {
            _TimeImg.Sprite = _TimeSpriteArray[seconds - 1];
            if (_recordLastTime != -1) return;
            SubGameEliminate.PlaySound(ClockSound);
            _recordLastTime = seconds;
            _isPlayingCountDownTime = true;
        }
    }

    private void StopClockSound()
    {
        if (_isPlayingCountDownTime) SoundManager.Instance.StopEffectMusic(SubGameEliminate.Sounds + ClockSound);
        (_isPlayingCountDownTime, _recordLastTime) = (false, -1);
    }

    private void OnSCMatchThreeOperationEndPush(SCMatchThreeOperationEndPush push) => _updateBloodEffect = true;
}
