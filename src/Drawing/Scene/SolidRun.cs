using Engine;

namespace Drawing;

/// <summary>Copies of one mesh that are drawn in one go.</summary>
/// <param name="IsMirrored">The copies are scaled by less than nothing, which turns their triangles round.</param>
/// <param name="Size">The radius of the largest copy.</param>
internal readonly record struct SolidRun(Mesh Mesh, Sprite? Picture, bool IsMirrored, int First, int Count, float Size = 0)
{
    /// <summary>Only these triangles; all without it.</summary>
    public Range? Part { get; init; }

    /// <summary>What its shaders can leave out: <see cref="SolidPrograms.Kind.Open"/> and <see cref="SolidPrograms.Kind.Clear"/>.</summary>
    public SolidPrograms.Kind Without { get; init; }

    public bool CastsShadow { get; init; } = true;
}
