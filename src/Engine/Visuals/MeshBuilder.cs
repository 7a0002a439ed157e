using System.Numerics;

namespace Engine;

/// <summary>Puts a mesh together from others, each in its place and colour.</summary>
public sealed class MeshBuilder
{
    private readonly List<Vertex> vertices = [];
    private readonly List<ushort> indices = [];

    public MeshBuilder Add(Mesh part, Matrix4x4 place, Color color)
    {
        var first = vertices.Count;
        if (first + part.Vertices.Length > ushort.MaxValue) throw new InvalidOperationException("A mesh holds at most 65535 corners.");
        Matrix4x4.Invert(place, out var inverse);
        // Normals of a stretched solid turn the other way than its corners.
        var normals = Matrix4x4.Transpose(inverse);
        foreach (var vertex in part.Vertices)
        {
            vertices.Add(new Vertex(
                Vector3.Transform(vertex.Position, place),
                Vector3.Normalize(Vector3.TransformNormal(vertex.Normal, normals)),
                vertex.Uv,
                (color * Unpack(vertex.Rgba)).Rgba));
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

    private static Color Unpack(uint rgba) =>
        new((rgba & 255) / 255f, (rgba >> 8 & 255) / 255f, (rgba >> 16 & 255) / 255f, (rgba >> 24) / 255f);
}
