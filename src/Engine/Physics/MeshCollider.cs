/*
 * Bakes Center and scale into the mesh's vertices, then wraps each triangle in its own shape.
 */
using System.Numerics;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>A collider made of the triangles of a mesh, for ground and buildings that don't move.</summary>
public sealed class MeshCollider : Collider
{
    public Mesh? Mesh { get; set; }

    /// <summary>
    /// AddShapes doesn't get here, because CreateMeshShapes returns a sequence even without a mesh.
    /// </summary>
    private protected override RigidBodyShape CreateShape(Vector3 scale, out Vector3 center) => throw new NotSupportedException();

    private protected override IEnumerable<RigidBodyShape> CreateMeshShapes(Vector3 scale)
    {
        if (Mesh is not { } source) return [];
        // Center is scaled too: x 1 with Center 1 and scale 2 gives 4.
        var corners = Array.ConvertAll(source.Vertices, vertex => (JVector)((vertex.Position + Center) * scale));
        var mesh = new TriangleMesh(corners, source.Indices, ignoreDegenerated: true);
        return Enumerable.Range(0, mesh.Indices.Length).Select(index => new MeshTriangleShape(this, mesh, index));
    }
}
