using Engine;

namespace Drawing;

/// <summary>Copies of one mesh that are drawn together.</summary>
/// <param name="IsMirrored">Whether the copies are mirrored, which swaps the front and back of their triangles.</param>
/// <param name="Size">The radius of the largest copy.</param>
internal readonly record struct SolidRun(Mesh Mesh, Sprite? Picture, bool IsMirrored, int FirstInstance, int Count, float Size = 0)
{
    /// <summary>The range of vertex indices to draw, or null for the whole mesh.</summary>
    public Range? Part { get; init; }

    /// <summary>The effects that these copies don't need, such as shadows if they are in the sun.</summary>
    public SolidPrograms.Kind UnneededEffects { get; init; }

    public bool CastsShadow { get; init; } = true;
}
