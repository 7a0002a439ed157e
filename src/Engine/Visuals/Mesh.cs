using System.Numerics;

namespace Engine;

/// <summary>A shape that consists of triangles. It never changes, so that many objects can share it.</summary>
public sealed partial class Mesh
{
    private readonly int[] starts;

    /// <param name="partStarts">The position in <see cref="Indices"/> at which each part of the mesh begins, or null for a mesh with only one
    /// part.</param>
    public Mesh(Vertex[] vertices, ushort[] indices, int[]? partStarts = null)
    {
        Vertices = vertices;
        Indices = indices;
        this.starts = partStarts is { Length: > 0 } ? partStarts : [0];
        if (vertices.Length == 0) return;
        Min = new Vector3(float.MaxValue);
        Max = new Vector3(float.MinValue);
        foreach (var vertex in vertices)
        {
            Min = Vector3.Min(Min, vertex.Position);
            Max = Vector3.Max(Max, vertex.Position);
            HasSpecialMaterial |= vertex.Matter >= Engine.Material.Ground;
        }
        foreach (var vertex in vertices) Radius = MathF.Max(Radius, Vector3.Distance(Center, vertex.Position));
    }

    public Vertex[] Vertices { get; }

    /// <summary>Three vertex indexes for each triangle, in such an order that the cross product of its edges points outwards.</summary>
    public ushort[] Indices { get; }

    /// <summary>
    /// The parts of the mesh, such as the posts and the roof of a house. In large meshes, only the parts that hide the camera's subject are
    /// faded out.
    /// </summary>
    internal MeshPart[] Parts => field ??= [.. starts.Zip([.. starts[1..], Indices.Length], (start, end) => CreatePart(start..end))];

    /// <summary>The corner with the smallest coordinates of the box around the mesh.</summary>
    public Vector3 Min { get; }

    public Vector3 Max { get; }

    internal Vector3 Center => (Min + Max) / 2;

    /// <summary>The radius of the sphere around the mesh.</summary>
    internal float Radius { get; }

    /// <summary>Whether part of the mesh has a special material, such as ground or water, which takes longer to draw.</summary>
    internal bool HasSpecialMaterial { get; }

    /// <summary>A simplified version of the mesh. It is drawn at long distances, and on machines without a graphics card.</summary>
    public Mesh? Coarse { get; init; }

    private MeshPart CreatePart(Range indexRange)
    {
        var (min, max) = (new Vector3(float.MaxValue), new Vector3(float.MinValue));
        foreach (var index in Indices.AsSpan(indexRange))
        {
            min = Vector3.Min(min, Vertices[index].Position);
            max = Vector3.Max(max, Vertices[index].Position);
        }
        return new MeshPart(indexRange, min, max);
    }
}
