using Engine;

namespace Drawing;

/// <summary>Chooses the level of detail for drawing an object. Level 0 has all triangles, and higher levels have fewer.</summary>
internal static class Detail
{
    /// <summary>
    /// The level of detail for shadow maps. More detail wouldn't be visible, because the pixels of the maps are too large.
    /// </summary>
    public const int ShadowLevel = 2;

    /// <summary>The level of detail for shadow maps on computers without a graphics card.</summary>
    public const int ReducedShadowLevel = 5;

    /// <summary>The size of a pixel in units, at a distance of 1 unit from the camera, in a window of average height.</summary>
    private const float PixelSize = 0.0017f;

    /// <summary>The height of a pixel, as a fraction of half the height of the view.</summary>
    private const float PixelShareOfView = 0.00285f;

    /// <summary>The distances at which levels 1 to 4 begin, as multiples of <see cref="QualityLevel.CoarseFrom"/>.</summary>
    private static readonly float[] Steps = [1, 3, 8, 20];

    /// <summary>The number of levels. Only computers without a graphics card use all of them.</summary>
    public static int LevelCount { get; } = Math.Max(Steps.Length + 1, Mesh.DetailSizes.Length + 2);

    /// <param name="coarseFrom">The distance at which objects begin to lose detail, from <see cref="QualityLevel.CoarseFrom"/>.</param>
    public static int GetLevel(float distance, float coarseFrom)
    {
        var level = 0;
        while (level < Steps.Length && distance >= Steps[level] * coarseFrom) level++;
        return level;
    }

    /// <summary>Returns the level for distant objects on computers without a graphics card.</summary>
    /// <param name="resolutionScale">The scene's resolution, as a fraction of the window's resolution.</param>
    /// <param name="tolerance">A value below 1 for objects that need more detail.</param>
    public static int GetReducedLevel(Camera camera, float distance, float resolutionScale, float tolerance = 1)
    {
        // Don't use the distance alone, because a game board can fill the screen even if its camera is far away.
        var pixel = PixelShareOfView * camera.GetHalfHeightAt(distance) * tolerance / resolutionScale;
        var level = 1;
        while (level <= Mesh.DetailSizes.Length && Mesh.DetailSizes[level - 1] <= pixel) level++;
        return level;
    }

    public static Mesh SelectMesh(Mesh mesh, int level, bool isReduced) =>
        level == 0 ? mesh : isReduced && level > 1 ? mesh.GetSimplified(level - 2) : mesh.Coarse ?? mesh;

    /// <summary>Returns the size of the cells in which nearby vertices are merged into one, in units.</summary>
    public static float GetMergeDistance(int level, bool isReduced) =>
        level == 0 ? 0 : isReduced
            ? Mesh.DetailSizes[Math.Max(level - 2, 0)] / 2 : PixelSize * Steps[level - 1] * QualityLevel.FromNumber(0).CoarseFrom;
}
