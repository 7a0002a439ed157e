/*
 * Waits for Delay after being enabled, then adds Speed times the elapsed time to a counter whose
 * whole part is the number of letters shown after the prefix. The delay isn't repeated between
 * rounds.
 */
namespace Client;

/// <summary>Shows a text letter by letter, and starts again at the end.</summary>
public sealed class TextAnim : Component
{
    public string AnimText = "";
    public string PrefixText = "";

    /// <summary>Letters per second.</summary>
    public float Speed = 1;
    public float Delay = 0.5f;

    private Text _showText;
    private float _delayTimer;
    /// <summary>
    /// Starts at -1 so that length 0 counts as a change and the prefix gets written.
    /// </summary>
    private int _lastLength = -1;
    private float _accumulate;

    protected override void OnCreate() => _showText = Get<Text>()!;

    protected override void OnEnable()
    {
        _delayTimer = Delay;
        _showText.Value = "";
    }

    protected override void OnFrame()
    {
        if (_delayTimer > 0)
        {
            _delayTimer -= World.Time.Delta;
            return;
        }
        _accumulate += World.Time.Delta * Speed;
        var length = (int)_accumulate;
        // With "abc" and Speed 1, lengths 0 to 3 last about a second each, and 4 restarts at 0.
        if (length > AnimText.Length)
        {
            _accumulate = 0;
            length = 0;
        }
        if (length == _lastLength) return;
        _lastLength = length;
        _showText.Value = PrefixText + AnimText[..length];
    }
}
