/*
 * Checks the geometry of generated meshes: their size, the direction of their triangles and
 * whether they are closed. AllSolids pairs each mesh with its expected extents, and one theory
 * checks them all. Flat shapes have a height of 0, which exempts them from the test for holes.
 */
using System.Numerics;

namespace Engine.Tests;

public class SolidsTests
{
    /// <summary>
    /// The arrow lists its corners clockwise and the triangle before it counterclockwise, so Plate
    /// must accept both. The arrow also has an inward corner. Scaling by -2 mirrors the cone, which
    /// turns its triangles inside out unless the builder reverses their corners.
    /// </summary>
    public static TheoryData<string, Mesh, Vector3> AllSolids => new()
    {
        { "ball", Solids.Ball(), new(1) },
        { "coarse ball", Solids.Ball(Solids.Coarse), new(1) },
        { "ball, long and bent to half a ring", Solids.Bend(Solids.Ball(), new(0.1f, 1, 0.1f), 180), new(1, 0.64f, 3.7f) },
        { "cylinder", Solids.Cylinder(), new(1) },
        { "cone", Solids.Cylinder(top: 0), new(1) },
        { "dome", Solids.Dome(), new(1, 0.5f, 1) },
        { "capsule", Solids.Capsule(3), new(1, 3, 1) },
        { "torus", Solids.Torus(), new(1, 0.2f, 1) },
        { "disc", Solids.Disc(), new(1, 0, 1) },
        { "sheet", Solids.Sheet(), new(1, 0, 1) },
        { "box", Solids.Box(), new(1) },
        { "rounded box", Solids.RoundedBox(new(0.1f, 0.3f, 0.2f)), new(1) },
        { "plate", Solids.Plate([new(-0.5f, -0.5f), new(0.5f, -0.5f), new(0, 0.5f)], 0.2f), new(1, 1, 0.2f) },
        {
            "arrow, drawn the other way round", Solids.Plate([new(0, 0.5f), new(0.5f, -0.5f), new(0, -0.2f), new(-0.5f, -0.5f)], 0.2f),
            new(1, 1, 0.2f)
        },
        { "ball from afar", CreateDistantMesh(Solids.Ball()), new(1) },
        { "mirrored", new MeshBuilder().Add(Solids.Cylinder(top: 0), Matrix4x4.CreateScale(-2, 1, 1), Color.White).Build(), new(2, 1, 1) },
    };

    [Theory, MemberData(nameof(AllSolids))]
    public void Solid_is_closed_and_its_triangles_face_outward(string name, Mesh mesh, Vector3 size)
    {
        Assert.True((mesh.Max - mesh.Min - size).Length() < 0.05f, $"{name} is {mesh.Max - mesh.Min}");
        var area = Vector3.Zero;
        for (var i = 0; i < mesh.Indices.Length; i += 3)
        {
            var (a, b, c) = (mesh.Vertices[mesh.Indices[i]], mesh.Vertices[mesh.Indices[i + 1]], mesh.Vertices[mesh.Indices[i + 2]]);
            // The cross product points to the side from which the corners run counterclockwise,
            // and its length is twice the triangle's area.
            var facing = Vector3.Cross(b.Position - a.Position, c.Position - a.Position);
            // A triangle without area gives 0 and fails too.
            Assert.True(Vector3.Dot(facing, a.Normal + b.Normal + c.Normal) > 0, $"{name}: triangle {i / 3} is turned");
            area += facing;
        }
        // The triangles of a closed solid face in all directions, so the sum of their areas as vectors is zero.
        if (size.Y > 0) Assert.True(area.Length() < 1e-3f, $"{name} has a hole");
    }

    /// <summary>Creates a simplified mesh of a solid with a tiny ball beside it, as shown from far away.</summary>
    private static Mesh CreateDistantMesh(Mesh solid)
    {
        // The tiny ball has to vanish in the merge: at 0.9 it would stretch the mesh far beyond
        // the expected size of 1.
        var builder = new MeshBuilder().Add(solid, Matrix4x4.Identity, Color.White)
            .Add(Solids.Ball(), Matrix4x4.CreateScale(0.05f) * Matrix4x4.CreateTranslation(0.9f, 0.9f, 0.9f), Color.White);
        builder.MergeVertices(0.1f);
        // Comparing with the solid alone, without the ball's triangles, shows that the solid
        // itself became simpler.
        Assert.True(builder.Indices.Length < solid.Indices.Length);
        return builder.Build();
    }
}
