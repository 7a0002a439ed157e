using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Builds a mesh from other meshes, each with its own position and colour.</summary>
public sealed class MeshBuilder
{
    private readonly List<Vertex> vertices = [];
    private readonly List<ushort> indices = [];
    private readonly List<int> starts = [];

    // Working memory for merging vertices. It is reused to avoid allocations.
    private readonly Dictionary<(int, int, int), Vector3> spots = [];
    private readonly Dictionary<(Vector3 Spot, Vector3 Normal, float Matter, uint Rgba), ushort> known = [];
    private readonly List<Vertex> corners = [];

    internal Span<Vertex> Vertices => CollectionsMarshal.AsSpan(vertices);

    internal ReadOnlySpan<ushort> Indices => CollectionsMarshal.AsSpan(indices);

    public MeshBuilder Add(Mesh part, Matrix4x4 transform, Color color)
    {
        var first = vertices.Count;
        if (!HasRoomFor(part)) throw new InvalidOperationException("A mesh holds at most 65535 corners.");
        // Use a separate matrix for normals. Otherwise, they would point in the wrong directions on a stretched mesh.
        var normals = Matrix4x4.Invert(transform, out var inverse) ? Matrix4x4.Transpose(inverse) : transform;
        var tint = color.Rgba;
        foreach (var vertex in part.Vertices)
        {
            vertices.Add(new Vertex(
                Vector3.Transform(vertex.Position, transform),
                vertex.Matter,
                Vector3.Normalize(Vector3.TransformNormal(vertex.Normal, normals)),
                vertex.Uv,
                MultiplyColors(vertex.Rgba, tint)));
        }
        var mirrored = transform.GetDeterminant() < 0;
        for (var i = 0; i < part.Indices.Length; i += 3)
        {
            indices.Add((ushort)(first + part.Indices[i]));
            indices.Add((ushort)(first + part.Indices[mirrored ? i + 2 : i + 1]));
            indices.Add((ushort)(first + part.Indices[mirrored ? i + 1 : i + 2]));
        }
        return this;
    }

    /// <summary>Starts a new part of the mesh. Everything that is added afterwards belongs to it.</summary>
    public void BeginPart()
    {
        if (starts is not [.., var last] || last < indices.Count) starts.Add(indices.Count);
    }

    public Mesh Build(Mesh? coarse = null) => new([.. vertices], [.. indices], [.. starts]) { Coarse = coarse };

    internal bool HasRoomFor(Mesh part) => vertices.Count + part.Vertices.Length <= ushort.MaxValue;

    /// <summary>Merges similar vertices that are close together, and removes triangles that shrink to nothing.</summary>
    /// <param name="cellSize">The size of the cells in which vertices are merged, in units.</param>
    internal void MergeVertices(float cellSize)
    {
        spots.Clear();
        known.Clear();
        corners.Clear();
        corners.AddRange(vertices);
        vertices.Clear();
        var left = 0;
        for (var i = 0; i < indices.Count; i += 3)
        {
            Vector3 a = GetMergedPosition(i), b = GetMergedPosition(i + 1), c = GetMergedPosition(i + 2);
            if (a == b || b == c || c == a) continue;
            indices[left++] = AddMergedVertex(i, a);
            indices[left++] = AddMergedVertex(i + 1, b);
            indices[left++] = AddMergedVertex(i + 2, c);
        }
        indices.RemoveRange(left, indices.Count - left);

        Vector3 GetMergedPosition(int index)
        {
            var at = corners[indices[index]].Position;
            // Shift the cells. Otherwise, rounding errors could separate identical vertices at whole coordinates.
            var place = at / cellSize + new Vector3(0.37f);
            var key = ((int)MathF.Floor(place.X), (int)MathF.Floor(place.Y), (int)MathF.Floor(place.Z));
            return spots.TryGetValue(key, out var spot) ? spot : spots[key] = at;
        }

        ushort AddMergedVertex(int index, Vector3 spot)
        {
            var corner = corners[indices[index]];
            var key = (spot, Vector3.Round(corner.Normal), corner.Matter, corner.Rgba);
            if (known.TryGetValue(key, out var same)) return same;
            vertices.Add(corner with { Position = spot });
            return known[key] = (ushort)(vertices.Count - 1);
        }
    }

    internal void Clear()
    {
        vertices.Clear();
        indices.Clear();
        starts.Clear();
    }

    private static uint MultiplyColors(uint a, uint b)
    {
        if (b == uint.MaxValue) return a;
        uint product = 0;
        for (var shift = 0; shift < 32; shift += 8) product |= ((a >> shift & 255) * (b >> shift & 255) + 127) / 255 << shift;
        return product;
    }
}
