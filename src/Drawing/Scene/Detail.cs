namespace Drawing;

/// <summary>How much of a plot is drawn: 0 is all of it; the other levels have fewer corners, and nothing smaller than a pixel.</summary>
internal static class Detail
{
    /// <summary>Enough for a shadow map: its pixels are no smaller.</summary>
    public const int InShadows = 2;

    /// <summary>A pixel's size at a distance of 1, in a window of usual height.</summary>
    private const float Pixel = 0.0017f;

    /// <summary>Where the levels begin, in the distances from which on fewer corners do.</summary>
    private static readonly float[] Steps = [1, 3, 8, 20];

    public static int Levels => Steps.Length + 1;

    /// <param name="coarseFrom">See <see cref="QualityLevel"/>.</param>
    public static int At(float distance, float coarseFrom)
    {
        var level = 0;
        while (level < Steps.Length && distance >= Steps[level] * coarseFrom) level++;
        return level;
    }

    /// <summary>What lies closer together than this is drawn as one.</summary>
    public static float GrainOf(int level) => level == 0 ? 0 : Pixel * Steps[level - 1] * QualityLevel.Of(0).CoarseFrom;
}
