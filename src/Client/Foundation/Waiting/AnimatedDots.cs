namespace Client;

/// <summary>One to three dots after a text, which change to show that the game is waiting.</summary>
internal struct AnimatedDots
{
    private const double StepTime = 0.8;

    private double lastTime;
    private int lastP;

    public static AnimatedDots StartingNow => new() { lastTime = World.Current.Time.RealNow, lastP = 1 };

    public void Step(Text label, string textBeforeDots)
    {
        var now = World.Current.Time.RealNow;
        if (lastP > 0 && now - lastTime <= StepTime) return;
        lastTime = now;
        lastP = lastP % 3 + 1;
        label.Value = textBeforeDots + new string('.', lastP);
    }
}
