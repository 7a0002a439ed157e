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
internal sealed record QualityLevel(
    float CoarseFrom, int ShadowSize, int ShadowEvery, SolidPrograms.Kind Light, bool Smoothing, float Sharpness = 1)
{
    /// <summary>The level for a machine with a graphics card of any kind.</summary>
    public const int Usual = 3;

    private static readonly QualityLevel[] All =
    [
        new(9, 1024, 2, SolidPrograms.Kind.Simple, false, 0.75f),
        new(12, 1024, 2, 0, false),
        new(25, 2048, 2, SolidPrograms.Kind.Soft, false),
        new(40, 2048, 1, SolidPrograms.Kind.Soft, true),
        new(70, 4096, 1, SolidPrograms.Kind.Soft | SolidPrograms.Kind.Shade, true),
        new(float.MaxValue, 4096, 1, SolidPrograms.Kind.Soft | SolidPrograms.Kind.Shade, true),
    ];

    /// <summary>Distant things throw shadows too, and the ground is darker under whatever stands on it.</summary>
    public bool HasShade => (Light & SolidPrograms.Kind.Shade) != 0;

    /// <summary>Corners are lit alone, and the driver compares what lies nearer to the sun.</summary>
    public bool IsSimple => (Light & SolidPrograms.Kind.Simple) != 0;

    /// <summary>Nothing has more triangles than can be told apart, and shaders leave out what doesn't show.</summary>
    public bool IsThin { get; private init; }

    /// <summary>The level for a machine without a graphics card: the lowest one is thin there.</summary>
    /// <param name="sharpness">A share of the level's own.</param>
    public QualityLevel WithoutCard(float sharpness) => IsSimple ? this with { IsThin = true, Sharpness = Sharpness * sharpness } : this;

    public static QualityLevel Of(int level) => All[Math.Clamp(level, 0, All.Length - 1)];
}
