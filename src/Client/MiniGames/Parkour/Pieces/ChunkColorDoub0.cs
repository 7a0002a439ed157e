namespace Client;

/// <summary>The platform of a blinking pair that is there first; it keeps the time for both.</summary>
public sealed class ChunkColorDoub0 : ChunkColorDoub
{
    /// <summary>How many steps it takes until both are again as they were.</summary>
    private const int Round = 4;

    public ChunkColorDoub1 chunkColorDoub1;
    public float delayTime;

    private double lastTime = double.PositiveInfinity;
    private long count;

    protected override bool IsOdd => true;

    protected override void OnStart()
    {
        base.OnStart();
        SetState(true);
        // Mates whose machines took longer to build the course see the same cushions.
        OnceInScene(() => lastTime = World.Time.RealNow - SecondsInScene % (Round * delayTime));
    }

    protected override void OnFrame()
    {
        if (World.Time.RealNow - lastTime <= delayTime) return;
        // Not from now on: mates whose machines draw slower would soon see other cushions.
        lastTime += delayTime;
        Change(count);
        chunkColorDoub1.Change(count);
        count++;
    }
}
