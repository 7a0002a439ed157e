using System.Numerics;

namespace Engine;

/// <summary>The flat things that one camera sees, as four corners each, in the order in which they are drawn.</summary>
internal sealed class QuadList
{
    private FlatVertex[] vertices = new FlatVertex[1024];

    /// <summary>Four for each quad: upper left, upper right, lower left, lower right.</summary>
    public ReadOnlySpan<FlatVertex> Vertices => vertices.AsSpan(0, Count * 4);

    public int Count { get; private set; }

    /// <summary>What is drawn in one go each, in its order.</summary>
    public List<Run> Runs { get; } = [];

    public void Clear()
    {
        Count = 0;
        Runs.Clear();
    }

    /// <summary>Places solids between the quads.</summary>
    /// <param name="first">The first one's number among the things that the drawer keeps.</param>
    public void Add(Mesh solid, Sprite? picture, int first, int count) => Runs.Add(new Run(picture, solid, first, count));

    /// <param name="right">Half the quad's width, as a way to the right.</param>
    /// <param name="up">Half the quad's height, as a way up.</param>
    /// <param name="uv">Left, top, right and bottom of the picture's part.</param>
    public void Add(Sprite? picture, Vector3 center, Vector3 right, Vector3 up, Vector4 uv, uint color) => Add(
        picture,
        new FlatVertex(center - right + up, new Vector2(uv.X, uv.Y), color),
        new FlatVertex(center + right + up, new Vector2(uv.Z, uv.Y), color),
        new FlatVertex(center - right - up, new Vector2(uv.X, uv.W), color),
        new FlatVertex(center + right - up, new Vector2(uv.Z, uv.W), color));

    public void Add(Sprite? picture, in FlatVertex upperLeft, in FlatVertex upperRight, in FlatVertex lowerLeft, in FlatVertex lowerRight)
    {
        var at = Count * 4;
        if (at + 4 > vertices.Length) Array.Resize(ref vertices, vertices.Length * 2);
        vertices[at] = upperLeft;
        vertices[at + 1] = upperRight;
        vertices[at + 2] = lowerLeft;
        vertices[at + 3] = lowerRight;
        Count++;
        if (Runs.Count > 0 && Runs[^1] is { Solid: null } last && last.Picture == picture) Runs[^1] = last with { Count = last.Count + 1 };
        else Runs.Add(new Run(picture, null, Count - 1, 1));
    }

    /// <summary>Shows only a share of the quads from a number on.</summary>
    public void Fade(int first, float share)
    {
        foreach (ref var vertex in vertices.AsSpan(first * 4, (Count - first) * 4))
        {
            uint color = 0;
            for (var shift = 0; shift < 32; shift += 8) color |= (uint)((vertex.Rgba >> shift & 255) * share) << shift;
            vertex = vertex with { Rgba = color };
        }
    }

    /// <summary>A colour as the corners carry it.</summary>
    /// <param name="glows">Adds its light to what lies behind instead of covering it.</param>
    public static uint Pack(Color color, bool glows = false) =>
        new Color(color.R * color.A, color.G * color.A, color.B * color.A, glows ? 0 : color.A).Rgba;

    /// <summary>Quads that follow one another with the same picture, or copies of one solid.</summary>
    public readonly record struct Run(Sprite? Picture, Mesh? Solid, int First, int Count);
}
