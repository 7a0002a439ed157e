namespace Client;

/// <summary>Adds one, two or three dots to a text in turn, to show that the player has to wait.</summary>
/// <param name="recordTime">When the dots last changed, in seconds of game time.</param>
internal struct WaitingDots(double recordTime)
{
    private int index;

    public void Step(Text text, string textWithoutDots)
    {
        var now = World.Current.Time.Now;
        if (now - recordTime <= 1) return;
        recordTime = now;
        index = index % 3 + 1;
        text.Value = textWithoutDots + new string('.', index);
    }
}
