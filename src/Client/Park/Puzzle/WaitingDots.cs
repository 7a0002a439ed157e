namespace Client;

/// <summary>One, two, three dots behind a text, a step for each second of the game.</summary>
/// <param name="recordTime">When the last step was.</param>
internal struct WaitingDots(double recordTime)
{
    private int index;

    public void Step(Text text, string content)
    {
        var now = World.Current.Time.Now;
        if (now - recordTime <= 1) return;
        recordTime = now;
        index = index % 3 + 1;
        text.Value = content + new string('.', index);
    }
}
