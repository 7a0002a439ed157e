/*
 * Steps a waiting text through a growing row of dots, whenever more than StepTime has passed since
 * the last step.
 */
namespace Client;

/// <summary>Animated text that is shown while the opponent decides whether to play another round.</summary>
public sealed class SubGameGobangWaitTxt : Component
{
    private const double StepTime = 0.5;

    private static readonly string[] _InfoArray = ["等待对方选择", "等待对方选择.", "等待对方选择..", "等待对方选择..."];

    public Text _InfoTxt;

    private int _Frame;
    private double _RecordStartTime;

    protected override void OnStart() => _InfoTxt.Value = _InfoArray[0];

    protected override void OnEnable() => _RecordStartTime = World.Time.Now;

    protected override void OnFrame()
    {
        if (World.Time.Now - _RecordStartTime <= StepTime) return;
        _RecordStartTime = World.Time.Now;
        // After the last text the index returns to 1 and the text stays for one more step, so the
        // version without dots isn't repeated.
        if (_Frame < _InfoArray.Length) _InfoTxt.Value = _InfoArray[_Frame++];
        else _Frame = 1;
    }
}
