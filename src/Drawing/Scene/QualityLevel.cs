namespace Drawing;

/// <summary>What a quality level stands for.</summary>
/// <param name="CoarseFrom">The distance from which on things are drawn with fewer corners.</param>
/// <param name="ShadowSize">Width and height of the shadow map.</param>
/// <param name="ShadowEvery">Frames for which a shadow map is kept.</param>
/// <param name="Light">How the light on solid things is worked out.</param>
/// <param name="Smoothing">Asks for smoothed edges. Counts when the window opens.</param>
/// <param name="Sharpness">
/// The share of the window's pixels, each way, that the scene is drawn with; the windows over it stay sharp.
/// </param>
/// <param name="IsThin">Nothing has more triangles than can be told apart, for machines without a graphics card.</param>
internal sealed record QualityLevel(
    float CoarseFrom, int ShadowSize, int ShadowEvery, SolidPrograms.Kind Light, bool Smoothing, float Sharpness = 1,
    bool IsThin = false)
{
    /// <summary>The level for a machine with a graphics card of any kind.</summary>
    public const int Usual = 3;

    private static readonly QualityLevel[] All =
    [
        new(9, 1024, 2, SolidPrograms.Kind.Simple, false, 0.75f, true),
        new(12, 1024, 2, 0, false),
        new(25, 2048, 2, SolidPrograms.Kind.Soft, false),
        new(40, 2048, 1, SolidPrograms.Kind.Soft, true),
        new(70, 4096, 1, SolidPrograms.Kind.Soft | SolidPrograms.Kind.Shade, true),
        new(float.MaxValue, 4096, 1, SolidPrograms.Kind.Soft | SolidPrograms.Kind.Shade, true),
    ];

    /// <summary>Distant things throw shadows too, and the ground is darker under whatever stands on it.</summary>
    public bool HasShade => (Light & SolidPrograms.Kind.Shade) != 0;

    /// <summary>The level with a share of its sharpness, where that isn't the window's own.</summary>
    public QualityLevel Sharpened(float share) => Sharpness < 1 ? this with { Sharpness = Sharpness * share } : this;

    public static QualityLevel Of(int level) => All[Math.Clamp(level, 0, All.Length - 1)];
}
