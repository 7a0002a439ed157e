using System.Numerics;

namespace Engine;

/// <summary>The flat objects that a camera sees, in drawing order. Each consists of quads, which are shapes with four corners.</summary>
internal sealed class QuadList
{
    private FlatVertex[] vertices = new FlatVertex[1024];

    /// <summary>The corners of all quads. Each quad has four: upper left, upper right, lower left and lower right.</summary>
    public ReadOnlySpan<FlatVertex> Vertices => vertices.AsSpan(0, Count * 4);

    public int Count { get; private set; }

    /// <summary>The groups of quads and meshes, each of which is drawn with a single command.</summary>
    public List<Run> Runs { get; } = [];

    public void Clear()
    {
        Count = 0;
        Runs.Clear();
    }

    /// <summary>Adds copies of a mesh, which are drawn after the previous quads.</summary>
    /// <param name="first">The index of the first copy in the renderer's list.</param>
    public void Add(Mesh mesh, Sprite? picture, int first, int count) => Runs.Add(new Run(picture, mesh, first, count));

    /// <param name="right">A vector to the right, as long as half the quad's width.</param>
    /// <param name="up">A vector upwards, as long as half the quad's height.</param>
    /// <param name="uv">The left, top, right and bottom edge of the visible part of the picture, from 0 to 1.</param>
    public void Add(Sprite? picture, Vector3 center, Vector3 right, Vector3 up, Vector4 uv, uint color) => Add(
        picture,
        new FlatVertex(center - right + up, new Vector2(uv.X, uv.Y), color),
        new FlatVertex(center + right + up, new Vector2(uv.Z, uv.Y), color),
        new FlatVertex(center - right - up, new Vector2(uv.X, uv.W), color),
        new FlatVertex(center + right - up, new Vector2(uv.Z, uv.W), color));

    public void Add(Sprite? picture, in FlatVertex upperLeft, in FlatVertex upperRight, in FlatVertex lowerLeft, in FlatVertex lowerRight)
    {
        var index = Count * 4;
        if (index + 4 > vertices.Length) Array.Resize(ref vertices, vertices.Length * 2);
        vertices[index] = upperLeft;
        vertices[index + 1] = upperRight;
        vertices[index + 2] = lowerLeft;
        vertices[index + 3] = lowerRight;
        Count++;
        if (Runs.Count > 0 && Runs[^1] is { Solid: null } last && last.Picture == picture) Runs[^1] = last with { Count = last.Count + 1 };
        else Runs.Add(new Run(picture, null, Count - 1, 1));
    }

    /// <summary>Multiplies the opacity of all quads from an index to the end of the list.</summary>
    public void ReduceOpacity(int firstQuadIndex, float factor)
    {
        foreach (ref var vertex in vertices.AsSpan(firstQuadIndex * 4, (Count - firstQuadIndex) * 4))
        {
            uint color = 0;
            for (var shift = 0; shift < 32; shift += 8) color |= (uint)((vertex.Rgba >> shift & 255) * factor) << shift;
            vertex = vertex with { Rgba = color };
        }
    }

    /// <summary>Returns a colour in the format of <see cref="FlatVertex"/>.</summary>
    /// <param name="glows">Whether the colour brightens what is behind it, instead of covering it.</param>
    public static uint PackColor(Color color, bool glows = false) =>
        new Color(color.R * color.A, color.G * color.A, color.B * color.A, glows ? 0 : color.A).Rgba;

    /// <summary>A group of consecutive quads with the same picture, or of copies of the same mesh.</summary>
    public readonly record struct Run(Sprite? Picture, Mesh? Solid, int First, int Count);
}
