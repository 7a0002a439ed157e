namespace Client;

/// <summary>Notices when a download stands still.</summary>
public struct StallWatch(double now, double longest)
{
    private double lastChange = now;
    private float lastProgress;

    /// <summary>True once there was no progress for too long.</summary>
    public bool Check(float progress, double now)
    {
        if (progress != lastProgress) (lastProgress, lastChange) = (progress, now);
        return now - lastChange > longest;
    }
}
