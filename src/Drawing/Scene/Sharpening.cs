namespace Drawing;

/// <summary>
/// How sharply the scene is drawn where each pixel costs time: a little less while frames follow slowly on each other. In few steps, as
/// each is a new picture.
/// </summary>
internal sealed class Sharpening
{
    /// <summary>In seconds. No step takes a frame from one to the other, or the picture would change to and fro.</summary>
    private const float Slow = 1 / 27f, Quick = 1 / 45f;

    /// <summary>So many frames are judged together: one that loads something is no slow machine.</summary>
    private const int Together = 100;

    private static readonly float[] Shares = [1, 0.9f, 0.8f];

    private int step;
    private int frames;
    private float sum;

    /// <summary>The share of the level's own sharpness.</summary>
    public float Share => Shares[step];

    /// <param name="seconds">What the last frame took, without waiting for the next.</param>
    public void Follow(float seconds)
    {
        // Whatever held up a single frame counts no more than a slow one.
        sum += MathF.Min(seconds, 2 * Slow);
        if (++frames < Together) return;
        var usual = sum / frames;
        if (usual > Slow) step = Math.Min(step + 1, Shares.Length - 1);
        else if (usual < Quick) step = Math.Max(step - 1, 0);
        (frames, sum) = (0, 0);
    }
}
