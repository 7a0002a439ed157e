namespace Client;

/// <summary>A balloon bursts in its own colour.</summary>
public sealed class BalloonBlastFX : AdvanceComponent
{
    /// <summary>What is coloured; the rest of the effect looks the same for all balloons.</summary>
    public Particles[] ChangeColorPs = [];

    /// <summary>By the balloon's number; the last one serves for all others.</summary>
    public Color[] ballColor = [];
    public float autoDestoryDuration = 2;

    private float timer;

    public void Play(int index)
    {
        foreach (var part in ChangeColorPs) part.StartColor = ballColor[Math.Clamp(index, 0, ballColor.Length - 1)];
        Object.GetBelow<Particles>()?.Play();
    }

    protected override void OnEnable() => timer = 0;

    protected override void OnFrame()
    {
        timer += World.Time.Delta;
        if (timer > autoDestoryDuration) Object.Destroy();
    }
}
