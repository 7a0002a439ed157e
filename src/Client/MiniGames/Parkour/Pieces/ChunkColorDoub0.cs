namespace Client;

/// <summary>The first of two platforms that appear and disappear alternately. It controls the time for both.</summary>
public sealed class ChunkColorDoub0 : ChunkColorDoub
{
    /// <summary>The number of steps after which the two platforms look as they did at the beginning.</summary>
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
        // Continue the cycle that began with the scene. Otherwise, players who load the course more slowly would see other platforms.
        RunWhenInScene(() => lastTime = World.Time.RealNow - SecondsInScene % (Round * delayTime));
    }

    protected override void OnFrame()
    {
        if (World.Time.RealNow - lastTime <= delayTime) return;
        // Don't set this to the current time. Otherwise, players with a low frame rate would soon see other platforms.
        lastTime += delayTime;
        Change(count);
        chunkColorDoub1.Change(count);
        count++;
    }
}
