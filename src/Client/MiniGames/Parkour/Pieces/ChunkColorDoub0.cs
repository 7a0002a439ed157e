namespace Client;

/// <summary>The first of two platforms that appear and disappear alternately. It also controls the second one.</summary>
public sealed class ChunkColorDoub0 : ChunkColorDoub
{
    /// <summary>The number of steps in one full cycle of the two platforms.</summary>
    private const int Round = 4;

    public ChunkColorDoub1 chunkColorDoub1;
    public float delayTime;

    private double lastTime = double.PositiveInfinity;
    private long count;

    protected override bool IsOdd => true;

    protected override void OnStart()
    {
        base.OnStart();
        SetSolid(true);
        // Join the cycle that began when the scene was created, so that all players see the same platforms.
        RunWhenInScene(() => lastTime = World.Time.RealNow - SecondsInScene % (Round * delayTime));
    }

    protected override void OnFrame()
    {
        if (World.Time.RealNow - lastTime <= delayTime) return;
        // Don't use the current time here. It would delay the platforms a little at every step.
        lastTime += delayTime;
        ToggleAtStep(count);
        chunkColorDoub1.ToggleAtStep(count);
        count++;
    }
}
