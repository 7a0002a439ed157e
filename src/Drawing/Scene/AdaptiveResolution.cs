namespace Drawing;

/// <summary>Lowers the scene's resolution while frames take too long, on computers without a graphics card.</summary>
internal sealed class AdaptiveResolution
{
    /// <summary>
    /// Seconds per frame. The resolution is lowered if frames take longer than Slow, and raised if they are faster than Quick.
    /// </summary>
    private const float Slow = 1 / 27f, Quick = 1 / 45f;

    /// <summary>The number of frames to average. A single frame may be slow for other reasons, such as loading.</summary>
    private const int FramesPerAverage = 100;

    private static readonly float[] Factors = [1, 0.9f, 0.8f];

    private int step;
    private int frames;
    private float sum;

    /// <summary>The scene's resolution is multiplied by this factor, from 0.8 to 1.</summary>
    public float Factor => Factors[step];

    /// <param name="seconds">How long the last frame took, without the pause after it.</param>
    public void RecordFrameTime(float seconds)
    {
        // Limit the influence of a single frame that takes a very long time.
        sum += MathF.Min(seconds, 2 * Slow);
        if (++frames < FramesPerAverage) return;
        var average = sum / frames;
        if (average > Slow) step = Math.Min(step + 1, Factors.Length - 1);
        else if (average < Quick) step = Math.Max(step - 1, 0);
        (frames, sum) = (0, 0);
    }
}
