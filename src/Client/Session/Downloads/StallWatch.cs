/*
 * Remembers when progress last changed, and reports a stall once more than maxStallTime has
 * passed.
 */
namespace Client;

/// <summary>Detects when a download stops making progress.</summary>
public struct StallWatch(double now, double maxStallTime)
{
    private double lastChange = now;
    private float lastProgress;

    public bool IsStalled(float progress, double now)
    {
        // A drop also counts as a change.
        if (progress != lastProgress) (lastProgress, lastChange) = (progress, now);
        return now - lastChange > maxStallTime;
    }
}
