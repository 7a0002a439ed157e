/*
 * Builds a park of separate scene objects under one root: camera, sky, ground, trees, a big wheel
 * and forty walkers. Build makes a private instance whose fields hold the shared meshes, the
 * random source and the root, then calls the adding methods in a fixed order. Those methods form
 * groups with Add and put visible parts in them with Show. Moving parts are handed to Turner and
 * Walker components, which animate them after the build.
 */
using System.Numerics;
using Engine;

namespace Workbench;

/// <summary>A small park to look at: paths, trees, a ferris wheel and walkers.</summary>
public sealed class ParkScene
{
    /// <summary>
    /// The code below picks from this array with a literal 6 and from Hair with a literal 4, so a
    /// change in either length must be made there too.
    /// </summary>
    private static readonly uint[] Bright = [0x5ab4f0, 0xffc94d, 0x8e7bea, 0xff8f5c, 0x62d2a2, 0xf26d9d];
    private static readonly uint[] Hair = [0x4a3328, 0x2b2b33, 0xb4743a, 0xe6c27a];

    private readonly Shapes shapes = new();
    /// <summary>
    /// The fixed seed gives the same park on each run. Trees and walkers draw from this one
    /// sequence, so an extra draw anywhere changes everything placed after it.
    /// </summary>
    private readonly Random random = new(4);
    private readonly SceneObject root = new("world");

    private ParkScene() { }

    /// <summary>Builds the scene in the current world.</summary>
    public static void Build()
    {
        var scene = new ParkScene();
        scene.AddCamera();
        scene.AddGround();
        for (var i = 0; i < 60; i++) scene.AddTree();
        scene.AddWheel();
        for (var i = 0; i < 40; i++) scene.AddWalker(i);
    }

    private SceneObject Add(string name, SceneObject parent, Vector3 place = default)
    {
        var thing = new SceneObject(name);
        thing.SetParent(parent);
        thing.Transform.LocalPosition = place;
        return thing;
    }

    /// <summary>
    /// The size is set on the object that holds the mesh, so a child of it would be stretched too.
    /// Callers therefore parent parts to plain groups from Add.
    /// </summary>
    private SceneObject Show(string name, SceneObject parent, Mesh mesh, uint color, Vector3 place, Vector3 size, Vector3 angles = default)
    {
        var thing = Add(name, parent, place);
        thing.Transform.LocalScale = size;
        thing.Transform.LocalAngles = angles;
        var model = thing.Add<Model>();
        model.Color = Shapes.Rgb(color);
        model.Mesh = mesh;
        return thing;
    }

    private void AddCamera()
    {
        var camera = Add("Camera", root, new Vector3(9, 6.5f, -17));
        camera.Transform.LookAt(new Vector3(0, 2.6f, 0));
        camera.Add<Camera>();
        root.Add<Sky>();
    }

    private void AddGround()
    {
        var ground = Add("Ground", root);
        Show("Grass", ground, shapes.Box, 0x8fcf6f, new Vector3(0, -0.5f, 0), new Vector3(90, 1, 90));
        var path = Shapes.Join((mesh, sides) =>
        {
            // A ring of quads, a little raised so that it never flickers with the grass.
            var disc = Solids.Disc(sides * 3);
            mesh.Add(disc, Shapes.At(new Vector3(0, 0.02f, 0), new Vector3(26, 1, 26)), Shapes.Rgb(0xf0dcae));
            // This smaller disc has the colour of the grass and lies above the sand disc, so only
            // a ring of sand stays visible. Its colour must match the grass.
            mesh.Add(disc, Shapes.At(new Vector3(0, 0.04f, 0), new Vector3(18, 1, 18)), Shapes.Rgb(0x8fcf6f));
        });
        Show("Path", ground, path, 0xffffff, default, Vector3.One).Get<Model>()!.CastsShadow = false;
    }

    private void AddTree()
    {
        var turn = random.NextSingle() * MathF.Tau;
        // Distances run from 18 to just under 40. That clears the path and the wheel, and stays on
        // the grass, which ends 45 from the centre.
        var place = new Vector3(MathF.Cos(turn), 0, MathF.Sin(turn)) * (18 + random.NextSingle() * 22);
        var size = 0.8f + random.NextSingle() * 0.7f;
        var blossom = random.Next(4) == 0;
        var tree = Add("Tree", root, place);
        // Scaling the group scales the offsets of its parts as well, so trunk and crown stay
        // joined at any size.
        tree.Transform.LocalScale = new Vector3(size);
        Show("Trunk", tree, shapes.Cylinder, 0x9a6a45, new Vector3(0, 0.8f, 0), new Vector3(0.5f, 1.6f, 0.5f));
        // The u suffix is needed: without it the conditional would be an int, which does not
        // convert implicitly to uint.
        Show("Crown", tree, shapes.Ball, blossom ? 0xf7a8c4u : 0x57b368u, new Vector3(0, 2.6f, 0), new Vector3(2.6f, 2.4f, 2.6f));
        Show("Top", tree, shapes.Ball, blossom ? 0xf7b8cfu : 0x6cc47au, new Vector3(0.7f, 3.2f, 0.3f), new Vector3(1.7f, 1.6f, 1.7f));
    }

    private void AddWheel()
    {
        var stand = Add("Wheel", root, new Vector3(0, 7.5f, 12));
        var legs = Shapes.Join((mesh, _) =>
        {
            // Four legs stand at 1.1 to either side, outside the rims at 0.7. Tilted by 16.6
            // degrees, a leg of 8.6 reaches about 4.1 up and down from its centre, so it ends
            // slightly below the ground.
            foreach (var side in new[] { -1, 1 })
                foreach (var lean in new[] { -1, 1 })
                    mesh.Add(Solids.Box(), Shapes.At(new Vector3(2.2f * lean, -3.8f, 1.1f * side), new Vector3(0.35f, 8.6f, 0.35f), new Vector3(0, 0, 16.6f * lean)), Color.White);
        });
        Show("Legs", stand, legs, 0xffffff, default, Vector3.One);
        var ring = Shapes.Join((mesh, sides) =>
        {
            foreach (var side in new[] { -0.7f, 0.7f })
            {
                mesh.Add(Solids.Torus(0.12f, sides * 2), Shapes.At(new Vector3(0, 0, side), new Vector3(6.5f, 2.6f, 6.5f), new Vector3(90, 0, 0)), Shapes.Rgb(0xff7a8a));
                for (var i = 0; i < 12; i++)
                {
                    // The order matters: the shift by 0.5 makes the box start at the hub, the
                    // scale stretches it to 6, and only then is it rotated. For i = 3 the spoke
                    // points straight up.
                    var spoke = Matrix4x4.CreateTranslation(0.5f, 0, 0) * Matrix4x4.CreateScale(6, 0.12f, 0.12f)
                        * Matrix4x4.CreateRotationZ(i * MathF.Tau / 12) * Matrix4x4.CreateTranslation(0, 0, side);
                    mesh.Add(Solids.Box(), spoke, Shapes.Rgb(0xfff3d6));
                }
            }
            mesh.Add(Solids.Cylinder(sides), Shapes.At(default, new Vector3(0.8f, 2.8f, 0.8f), new Vector3(90, 0, 0)), Shapes.Rgb(0xff7a8a));
        });
        var turning = Show("Ring", stand, ring, 0xffffff, default, Vector3.One);
        var turner = turning.Add<Turner>();
        for (var i = 0; i < 12; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / 12);
            // The angle and the radius of 6 match the spokes, so each cabin's origin sits at a
            // spoke's end. The body is placed below that origin and so hangs from it.
            var cabin = Add("Cabin", turning, new Vector3(cos, sin, 0) * 6);
            Show("Body", cabin, shapes.Ball, Bright[i % 6], new Vector3(0, -0.7f, 0), new Vector3(1.5f));
            Show("Roof", cabin, shapes.Cylinder, 0xffffff, new Vector3(0, -0.08f, 0), new Vector3(1.6f, 0.15f, 1.6f));
            turner.Hanging.Add(cabin);
        }
    }

    private void AddWalker(int number)
    {
        var shirt = Bright[random.Next(6)];
        var avatar = Add($"Walker {number}", root);
        var walker = avatar.Add<Walker>();
        walker.Distance = 2.5f + random.NextSingle() * 11;
        walker.Start = random.NextSingle() * 360;
        // One walker in four stands still. The others get a speed from 0.8 to just under 1.8, and
        // the last factor is -1 or 1 for the direction.
        walker.Speed = random.Next(4) == 0 ? 0 : (0.8f + random.NextSingle()) * (random.Next(2) * 2 - 1);
        var hair = Shapes.Rgb(Hair[random.Next(4)]);
        // Shirt and hair colours are part of the mesh, so each walker needs its own.
        var body = Shapes.Join((mesh, sides) =>
        {
            mesh.Add(Solids.Ball(sides), Shapes.At(new Vector3(0, 0.78f, 0), new Vector3(0.62f, 0.78f, 0.5f)), Shapes.Rgb(shirt));
            mesh.Add(Solids.Ball(sides), Shapes.At(new Vector3(0, 1.45f, 0), new Vector3(0.82f, 0.78f, 0.78f)), Shapes.Rgb(0xffdcc2));
            mesh.Add(Solids.Ball(sides), Shapes.At(new Vector3(0, 1.58f, -0.06f), new Vector3(0.9f, 0.72f, 0.86f)), hair);
            foreach (var side in new[] { -0.15f, 0.15f })
                mesh.Add(Solids.Ball(8), Shapes.At(new Vector3(side, 1.45f, 0.36f), new Vector3(0.09f, 0.13f, 0.06f)), Shapes.Rgb(0x2a2a35));
        });
        Show("Body", avatar, body, 0xffffff, default, Vector3.One);
        foreach (var side in new[] { -1, 1 })
        {
            // The leg's origin is the hip and its shape hangs below, so rotating the leg swings it
            // from the top. The arms work the same way.
            var leg = Add("Leg", avatar, new Vector3(0.13f * side, 0.5f, 0));
            Show("Shape", leg, shapes.Cylinder, 0x3d4a66, new Vector3(0, -0.25f, 0), new Vector3(0.2f, 0.5f, 0.2f));
            walker.Legs.Add(leg);
            var arm = Add("Arm", avatar, new Vector3(0.33f * side, 1.02f, 0));
            Show("Shape", arm, shapes.Ball, shirt, new Vector3(0.05f * side, -0.2f, 0), new Vector3(0.2f, 0.5f, 0.2f));
            walker.Arms.Add(arm);
        }
    }
}
