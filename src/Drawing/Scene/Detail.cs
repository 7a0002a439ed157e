using Engine;

namespace Drawing;

/// <summary>How much of things is drawn: 0 is all of it; the other levels have fewer corners, and nothing smaller than a pixel.</summary>
internal static class Detail
{
    /// <summary>Enough for a shadow map: its pixels are no smaller.</summary>
    public const int InShadows = 2;

    /// <summary>The same where <see cref="QualityLevel.IsThin"/> holds.</summary>
    public const int ThinInShadows = 5;

    /// <summary>A pixel's size at a distance of 1, in a window of usual height.</summary>
    private const float Pixel = 0.0017f;

    /// <summary>The same as a share of half of what is seen from top to bottom.</summary>
    private const float PixelOfView = 0.00285f;

    /// <summary>Where the levels begin, in the distances from which on fewer corners do.</summary>
    private static readonly float[] Steps = [1, 3, 8, 20];

    /// <summary>Where <see cref="QualityLevel.IsThin"/> holds, a level for each thin twin comes after the first two.</summary>
    public static int Levels { get; } = Math.Max(Steps.Length + 1, Mesh.Grains.Length + 2);

    /// <param name="coarseFrom">See <see cref="QualityLevel"/>.</param>
    public static int At(float distance, float coarseFrom)
    {
        var level = 0;
        while (level < Steps.Length && distance >= Steps[level] * coarseFrom) level++;
        return level;
    }

    /// <summary>The level for what is far away where <see cref="QualityLevel.IsThin"/> holds.</summary>
    /// <param name="sharpness">See <see cref="QualityLevel"/>.</param>
    /// <param name="share">Less than 1 for what people look at more closely.</param>
    public static int ThinAt(Camera camera, float distance, float sharpness, float share = 1)
    {
        // A board fills the screen, however far away its camera hangs.
        var pixel = PixelOfView * camera.HalfHeightAt(distance) * share / sharpness;
        var level = 1;
        while (level <= Mesh.Grains.Length && Mesh.Grains[level - 1] <= pixel) level++;
        return level;
    }

    public static Mesh ShapeOf(Mesh mesh, int level, bool isThin) =>
        level == 0 ? mesh : isThin && level > 1 ? mesh.Thin(level - 2) : mesh.Coarse ?? mesh;

    /// <summary>What lies closer together than this is drawn as one.</summary>
    public static float GrainOf(int level, bool isThin) =>
        level == 0 ? 0 : isThin ? Mesh.Grains[Math.Max(level - 2, 0)] / 2 : Pixel * Steps[level - 1] * QualityLevel.Of(0).CoarseFrom;
}
