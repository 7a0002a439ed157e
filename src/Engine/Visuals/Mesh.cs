using System.Numerics;

namespace Engine;

/// <summary>A shape made of triangles that share their corners. It never changes; many objects show the same one.</summary>
public sealed partial class Mesh
{
    public Mesh(Vertex[] vertices, ushort[] indices)
    {
        Vertices = vertices;
        Indices = indices;
        if (vertices.Length == 0) return;
        Min = new Vector3(float.MaxValue);
        Max = new Vector3(float.MinValue);
        foreach (var vertex in vertices)
        {
            Min = Vector3.Min(Min, vertex.Position);
            Max = Vector3.Max(Max, vertex.Position);
            HasSurface |= vertex.Matter >= Engine.Matter.Ground;
        }
        foreach (var vertex in vertices) Radius = MathF.Max(Radius, Vector3.Distance(Center, vertex.Position));
    }

    public Vertex[] Vertices { get; }

    /// <summary>Three for each triangle, turned so that their cross product points outward.</summary>
    public ushort[] Indices { get; }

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
}
