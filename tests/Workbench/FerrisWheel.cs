/*
 * Assembles a Ferris wheel from a fixed stand and a turning ring with cabins. The legs and the
 * ring are each merged into one mesh by a method that CreateMesh calls, while the cabins stay
 * separate objects, because the Turner treats them as hanging from the ring.
 */
using System.Numerics;
using Engine;

namespace Workbench;

internal static class FerrisWheel
{
    /// <summary>
    /// Cabins and spokes both use this count and the same angles, so a spoke ends at every cabin.
    /// </summary>
    private const int CabinCount = 12;

    public static void AddFerrisWheel(SceneObject root, Shapes shapes, uint[] colors)
    {
        var stand = Shapes.AddObject("Wheel", root, new Vector3(0, 7.5f, 12));
        Shapes.AddModel("Legs", stand, Shapes.CreateMesh(AddLegs), 0xffffff, default, Vector3.One);
        var ring = Shapes.AddModel("Ring", stand, Shapes.CreateMesh(AddRing), 0xffffff, default, Vector3.One);
        var turner = ring.Add<Turner>();
        for (var i = 0; i < CabinCount; i++)
        {
            // Twelve cabins are 30 degrees apart. Number 0 is on the right and number 3 at the
            // top.
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / CabinCount);
            var cabin = Shapes.AddObject("Cabin", ring, new Vector3(cos, sin, 0) * 6);
            // The colours repeat when there are fewer than cabins, but the array must not be
            // empty.
            Shapes.AddModel("Body", cabin, shapes.Ball, colors[i % colors.Length], new Vector3(0, -0.7f, 0), new Vector3(1.5f));
            Shapes.AddModel("Roof", cabin, shapes.Cylinder, 0xffffff, new Vector3(0, -0.15f, 0), new Vector3(1.6f, 0.15f, 1.6f));
            turner.HangingObjects.Add(cabin);
        }
    }

    private static void AddLegs(MeshBuilder mesh, int sidesPerCircle)
    {
        // The sign of the lean mirrors both the place and the tilt, so the two legs on a side form
        // a symmetrical pair.
        foreach (var side in new[] { -1, 1 })
            foreach (var lean in new[] { -1, 1 })
                mesh.Add(
                    Solids.Box(),
                    Shapes.CreateMatrix(
                        new Vector3(2.2f * lean, -3.8f, 1.2f * side), new Vector3(0.35f, 8.6f, 0.35f), new Vector3(0, 0, 16.6f * lean)),
                    Color.White);
    }

    private static void AddRing(MeshBuilder mesh, int sidesPerCircle)
    {
        foreach (var side in new[] { -0.7f, 0.7f })
        {
            mesh.Add(
                Solids.Torus(0.12f, sidesPerCircle * 2),
                Shapes.CreateMatrix(new Vector3(0, 0, side), new Vector3(6.5f, 2.6f, 6.5f), new Vector3(90, 0, 0)),
                Shapes.ToColor(0xff7a8a));
            for (var i = 0; i < CabinCount; i++)
            {
                // The order matters: the box is first moved so that it starts at the hub, then
                // stretched to 6, turned, and pushed to its side. Moving it after stretching would
                // leave it almost centred on the hub.
                var spoke = Matrix4x4.CreateTranslation(0.5f, 0, 0) * Matrix4x4.CreateScale(6, 0.12f, 0.12f)
                    * Matrix4x4.CreateRotationZ(i * MathF.Tau / CabinCount) * Matrix4x4.CreateTranslation(0, 0, side);
                mesh.Add(Solids.Box(), spoke, Shapes.ToColor(0xfff3d6));
            }
        }
        mesh.Add(
            Solids.Cylinder(sidesPerCircle),
            Shapes.CreateMatrix(new Vector3(0, 0, -1.4f), new Vector3(0.8f, 2.8f, 0.8f), new Vector3(90, 0, 0)),
            Shapes.ToColor(0xff7a8a));
    }
}
