using System.Numerics;

namespace Engine;

/// <summary>A shape made of triangles that share their corners. It never changes; many objects show the same one.</summary>
public sealed partial class Mesh
{
    private readonly int[] starts;

    /// <param name="starts">Where in the indices each part begins; without them the mesh is one.</param>
    public Mesh(Vertex[] vertices, ushort[] indices, int[]? starts = null)
    {
        Vertices = vertices;
        Indices = indices;
        this.starts = starts is { Length: > 0 } ? starts : [0];
        if (vertices.Length == 0) return;
        Min = new Vector3(float.MaxValue);
        Max = new Vector3(float.MinValue);
        foreach (var vertex in vertices)
        {
            Min = Vector3.Min(Min, vertex.Position);
            Max = Vector3.Max(Max, vertex.Position);
            HasSurface |= vertex.Matter >= Engine.Material.Ground;
        }
        foreach (var vertex in vertices) Radius = MathF.Max(Radius, Vector3.Distance(Center, vertex.Position));
    }

    public Vertex[] Vertices { get; }

    /// <summary>Three for each triangle, turned so that their cross product points outward.</summary>
    public ushort[] Indices { get; }

    /// <summary>
    /// What was written side by side, such as the posts and the roof of a house. Whoever stands behind one of them doesn't need the others
    /// to make way.
    /// </summary>
    internal MeshPart[] Parts => field ??= [.. starts.Zip([.. starts[1..], Indices.Length], (start, end) => PartOf(start..end))];

    /// <summary>The corner of the box around the mesh with the smallest values.</summary>
    public Vector3 Min { get; }

    public Vector3 Max { get; }

    internal Vector3 Center => (Min + Max) / 2;

    /// <summary>The radius of the ball around the mesh.</summary>
    internal float Radius { get; }

    /// <summary>Some of it is ground or water, which take more to draw.</summary>
    internal bool HasSurface { get; }

    /// <summary>The same shape with fewer corners, drawn from afar and on machines without a GPU.</summary>
    public Mesh? Coarse { get; init; }

    private MeshPart PartOf(Range range)
    {
        var (min, max) = (new Vector3(float.MaxValue), new Vector3(float.MinValue));
        foreach (var index in Indices.AsSpan(range))
        {
            min = Vector3.Min(min, Vertices[index].Position);
            max = Vector3.Max(max, Vertices[index].Position);
        }
        return new MeshPart(range, min, max);
    }
}
