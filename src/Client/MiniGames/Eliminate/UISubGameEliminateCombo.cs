namespace Client;

/// <summary>Shows for a moment how many matches a player has made in a row.</summary>
public sealed class UISubGameEliminateCombo : Component
{
    public Text _text;
    public float _showTime = 1;

    private double _startTime;

    public void SetData(int matchesInRow)
    {
        _text.Value = matchesInRow.ToString();
        _startTime = World.Time.Now;
    }

    protected override void OnFrame()
    {
        if (_startTime > 0 && World.Time.Now - _startTime >= _showTime) Object.Destroy();
    }
}
