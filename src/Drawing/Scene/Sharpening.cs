namespace Drawing;

/// <summary>Lowers the scene's resolution while frames take too long, on computers without a graphics card.</summary>
internal sealed class Sharpening
{
    /// <summary>
    /// Average seconds per frame. The resolution becomes lower above the first value, and higher below the second. The gap between them
    /// prevents constant changes.
    /// </summary>
    private const float Slow = 1 / 27f, Quick = 1 / 45f;

    /// <summary>The number of frames to average. A single frame may be slow for other reasons, such as loading.</summary>
    private const int Together = 100;

    private static readonly float[] Shares = [1, 0.9f, 0.8f];

    private int step;
    private int frames;
    private float sum;

    /// <summary>A factor for the resolution of the quality level.</summary>
    public float Share => Shares[step];

    /// <param name="seconds">The duration of the last frame, without the time spent waiting for the next.</param>
    public void Follow(float seconds)
    {
        // Limit the influence of a single frame that takes very long.
        sum += MathF.Min(seconds, 2 * Slow);
        if (++frames < Together) return;
        var usual = sum / frames;
        if (usual > Slow) step = Math.Min(step + 1, Shares.Length - 1);
        else if (usual < Quick) step = Math.Max(step - 1, 0);
        (frames, sum) = (0, 0);
    }
}
