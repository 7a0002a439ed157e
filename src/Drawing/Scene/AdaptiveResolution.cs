namespace Drawing;

/// <summary>Lowers the scene's resolution while frames take too long, on computers without a graphics card.</summary>
internal sealed class AdaptiveResolution
{
    /// <summary>
    /// Average seconds per frame. The resolution becomes lower above the first value, and higher below the second. The gap between them
    /// prevents constant changes.
    /// </summary>
    private const float Slow = 1 / 27f, Quick = 1 / 45f;

    /// <summary>The number of frames to average. A single frame may be slow for other reasons, such as loading.</summary>
    private const int FramesPerAverage = 100;

    private static readonly float[] Factors = [1, 0.9f, 0.8f];

    private int step;
    private int frames;
    private float sum;

    /// <summary>A factor for the resolution of the quality level.</summary>
    public float Factor => Factors[step];

    /// <param name="seconds">The duration of the last frame, without the time spent waiting for the next.</param>
    public void AddFrame(float seconds)
    {
        // Limit the influence of a single frame that takes very long.
        sum += MathF.Min(seconds, 2 * Slow);
        if (++frames < FramesPerAverage) return;
        var average = sum / frames;
        if (average > Slow) step = Math.Min(step + 1, Factors.Length - 1);
        else if (average < Quick) step = Math.Max(step - 1, 0);
        (frames, sum) = (0, 0);
    }
}
