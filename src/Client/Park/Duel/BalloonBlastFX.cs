namespace Client;

/// <summary>The effect of a bursting balloon, in the balloon's colour.</summary>
public sealed class BalloonBlastFX : AdvanceComponent
{
    /// <summary>The particles that get the balloon's colour. All other particles look the same for every balloon.</summary>
    public Particles[] ChangeColorPs = [];

    /// <summary>The colours of the balloons, by index. Higher indexes use the last colour.</summary>
    public Color[] ballColor = [];
    public float autoDestoryDuration = 2;

    private float timer;

    public void Play(int balloonIndex)
    {
        foreach (var part in ChangeColorPs) part.StartColor = ballColor[Math.Clamp(balloonIndex, 0, ballColor.Length - 1)];
        Object.GetBelow<Particles>()?.Play();
    }

    protected override void OnEnable() => timer = 0;

    protected override void OnFrame()
    {
        timer += World.Time.Delta;
        if (timer > autoDestoryDuration) Object.Destroy();
    }
}
