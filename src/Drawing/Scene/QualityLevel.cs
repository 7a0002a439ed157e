namespace Drawing;

/// <summary>The drawing settings of one quality level.</summary>
/// <param name="CoarseFrom">The distance at which objects begin to lose detail.</param>
/// <param name="ShadowSize">The width and height of the sun's shadow map, in pixels.</param>
/// <param name="ShadowInterval">The number of frames between two updates of the shadow map.</param>
/// <param name="Light">How the light on solid objects is calculated.</param>
/// <param name="Smoothing">Whether the edges of objects are smoothed. This can't be changed while the window is open.</param>
/// <param name="ResolutionScale">The scene's resolution, as a fraction of the window's resolution. The UI always has the full
/// resolution.</param>
internal sealed record QualityLevel(
    float CoarseFrom, int ShadowSize, int ShadowInterval, SolidPrograms.Kind Light, bool Smoothing, float ResolutionScale = 1)
{
    /// <summary>The default level on computers with a graphics card.</summary>
    public const int DefaultLevel = 3;

    private static readonly QualityLevel[] All =
    [
        new(9, 1024, 2, SolidPrograms.Kind.Simple, false, 0.75f),
        new(12, 1024, 2, 0, false),
        new(25, 2048, 2, SolidPrograms.Kind.Soft, false),
        new(40, 2048, 1, SolidPrograms.Kind.Soft, true),
        new(70, 4096, 1, SolidPrograms.Kind.Soft | SolidPrograms.Kind.Shade, true),
        new(float.MaxValue, 4096, 1, SolidPrograms.Kind.Soft | SolidPrograms.Kind.Shade, true),
    ];

    /// <summary>Whether distant objects cast shadows too, and the ground is darker around objects.</summary>
    public bool HasShade => (Light & SolidPrograms.Kind.Shade) != 0;

    /// <summary>Whether light is calculated only for the vertices of objects instead of for each pixel, which is faster.</summary>
    public bool LightsOnlyVertices => (Light & SolidPrograms.Kind.Simple) != 0;

    /// <summary>Whether to draw fewer triangles and fewer effects, because the computer has no graphics card.</summary>
    public bool IsReduced { get; private init; }

    /// <summary>Returns the settings for a computer without a graphics card. Only the lowest quality level is different.</summary>
    /// <param name="resolutionFactor">The factor by which the level's resolution is multiplied.</param>
    public QualityLevel WithoutGraphicsCard(float resolutionFactor) =>
        LightsOnlyVertices ? this with { IsReduced = true, ResolutionScale = ResolutionScale * resolutionFactor } : this;

    public static QualityLevel FromNumber(int level) => All[Math.Clamp(level, 0, All.Length - 1)];
}
