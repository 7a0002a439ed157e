using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Puts a mesh together from others, each in its place and colour.</summary>
public sealed class MeshBuilder
{
    private readonly List<Vertex> vertices = [];
    private readonly List<ushort> indices = [];

    internal Span<Vertex> Vertices => CollectionsMarshal.AsSpan(vertices);

    internal ReadOnlySpan<ushort> Indices => CollectionsMarshal.AsSpan(indices);

    public MeshBuilder Add(Mesh part, Matrix4x4 place, Color color)
    {
        var first = vertices.Count;
        if (!HasRoomFor(part)) throw new InvalidOperationException("A mesh holds at most 65535 corners.");
        // Normals of a stretched solid turn the other way than its corners.
        var normals = Matrix4x4.Invert(place, out var inverse) ? Matrix4x4.Transpose(inverse) : place;
        var tint = color.Rgba;
        foreach (var vertex in part.Vertices)
        {
            vertices.Add(new Vertex(
                Vector3.Transform(vertex.Position, place),
                vertex.Matter,
                Vector3.Normalize(Vector3.TransformNormal(vertex.Normal, normals)),
                vertex.Uv,
                Multiply(vertex.Rgba, tint)));
        }
        var mirrored = place.GetDeterminant() < 0;
        for (var i = 0; i < part.Indices.Length; i += 3)
        {
            indices.Add((ushort)(first + part.Indices[i]));
            indices.Add((ushort)(first + part.Indices[mirrored ? i + 2 : i + 1]));
            indices.Add((ushort)(first + part.Indices[mirrored ? i + 1 : i + 2]));
        }
        return this;
    }

    public Mesh Build(Mesh? coarse = null) => new([.. vertices], [.. indices]) { Coarse = coarse };

    internal bool HasRoomFor(Mesh part) => vertices.Count + part.Vertices.Length <= ushort.MaxValue;

    internal void Clear()
    {
        vertices.Clear();
        indices.Clear();
    }

    private static uint Multiply(uint a, uint b)
    {
        if (b == uint.MaxValue) return a;
        uint product = 0;
        for (var shift = 0; shift < 32; shift += 8) product |= ((a >> shift & 255) * (b >> shift & 255) + 127) / 255 << shift;
        return product;
    }
}
