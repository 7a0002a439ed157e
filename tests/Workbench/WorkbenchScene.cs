/*
 * Builds the demo park and its user interface in the current world. Build creates a private
 * instance and fills its root in a fixed order, passing the shared meshes and random source on to
 * the helpers for the wheel, avatars, gate and effects. AddUi is separate and should run after
 * Build, because the portrait looks up an avatar by name and is skipped if there is none.
 */
using System.Numerics;
using Engine;

namespace Workbench;

/// <summary>A small park for trying out the engine, with walking avatars, a gate, a pile of balls and a window with every widget.</summary>
public sealed class WorkbenchScene
{
    private static readonly uint[] BrightColors = [0x5ab4f0, 0xffc94d, 0x8e7bea, 0xff8f5c, 0x62d2a2, 0xf26d9d];

    private readonly Shapes shapes = new();
    /// <summary>
    /// Trees, avatars and balls share this seeded sequence, so a given tree count repeats the same
    /// park, while another count also changes the avatars and balls.
    /// </summary>
    private readonly Random random = new(4);
    private readonly SceneObject root = new("world");

    private WorkbenchScene() { }

    /// <summary>Builds the park in the current world.</summary>
    /// <param name="treeCount">The number of trees. A large number is useful for measuring the frame rate.</param>
    public static void Build(int treeCount = 60)
    {
        var scene = new WorkbenchScene();
        scene.AddCameraAndSun();
        scene.AddGround();
        // Up to 60 trees stand 18 to 40 from the centre, and larger counts spread out to 148,
        // still on the grass. The square root favours the outer distances, where there is more
        // room: a draw of 0.25 gives 18 + 22 * 0.5 = 29.
        for (var i = 0; i < treeCount; i++) scene.AddTree(18 + (treeCount > 60 ? 130 : 22) * MathF.Sqrt(scene.random.NextSingle()));
        FerrisWheel.AddFerrisWheel(scene.root, scene.shapes, BrightColors);
        for (var i = 0; i < 40; i++)
            Avatar.AddAvatar(scene.root, scene.shapes, scene.random, i, BrightColors[scene.random.Next(BrightColors.Length)]);
        Gate.AddGate(scene.root, scene.shapes);
        scene.AddBalls();
        Effects.AddEffects(scene.root, scene.shapes);
    }

    /// <summary>Adds the user interface, with a button that opens a window with every widget.</summary>
    public static void AddUi()
    {
        var canvas = new SceneObject("canvas");
        canvas.Add<UIRect>();
        canvas.Add<UICanvas>();
        var assets = World.Current.Assets;
        // Both templates are needed. If either is missing, the canvas stays empty and the park
        // still runs.
        if (assets.Find<Template>("Assets/overlay.prefab") is not { } open
            || assets.Find<Template>("Assets/widgets.prefab") is not { } widgets) return;
        var overlay = open.CreateObject(canvas);
        ShowPortrait(overlay.FindBelow("portrait")?.Get<Picture>());
        var window = widgets.CreateObject(canvas);
        // The window is created once and hidden. The buttons only switch it on and off, and a
        // button that is not found is skipped.
        window.IsActive = false;
        overlay.FindBelow("open")?.Get<Button>()?.Click.Add(() => window.IsActive = true);
        window.FindBelow("close")?.Get<Button>()?.Click.Add(() => window.IsActive = false);
    }

    /// <summary>Shows one of the avatars in a small picture, filmed by a separate camera.</summary>
    private static void ShowPortrait(Picture? picture)
    {
        if (picture is null || World.Current.FindByName("Avatar 0") is not { } avatar) return;
        // As a child of the avatar, the camera moves and turns with it. From this offset, the
        // direction below leads to (0, 1.2, 0), a point on the avatar's own axis.
        var camera = Shapes.AddObject("Portrait", avatar, new Vector3(0.8f, 1.5f, 2.6f)).Add<Camera>();
        camera.Transform.LocalRotation = Angle.Look(new Vector3(-0.8f, -0.3f, -2.6f));
        camera.FieldOfView = 40;
        // Both sides must share one picture: the camera draws into it and the widget shows it.
        picture.Source = camera.Target = new CameraPicture(256, 256);
    }

    private void AddCameraAndSun()
    {
        var camera = Shapes.AddObject("Camera", root, new Vector3(9, 6.5f, -17));
        camera.Transform.LookAt(new Vector3(0, 2.6f, 0));
        camera.Add<Camera>();
        var sun = Shapes.AddObject("Sun", root);
        // The sun stays at the origin, so this target point also serves as its direction, steeply
        // downwards.
        sun.Transform.LookAt(new Vector3(-0.55f, -1, 0.45f));
        sun.Add<Sun>();
    }

    private void AddGround()
    {
        var grass = Shapes.AddModel("Grass", root, shapes.Box, 0x8fcf6f, new Vector3(0, -0.5f, 0), new Vector3(400, 1, 400));
        grass.Add<BoxCollider>();
        var path = Shapes.CreateMesh((mesh, sides) =>
        {
            // Raise the path a little above the grass. Otherwise, the two would flicker.
            var disc = Solids.Disc(sides * 3);
            mesh.Add(disc, Shapes.CreateMatrix(new Vector3(0, 0.02f, 0), new Vector3(26, 1, 26)), Shapes.ToColor(0xf0dcae));
            // The smaller disc hides the middle of the sand disc under the grass colour, which
            // leaves a ring.
            mesh.Add(disc, Shapes.CreateMatrix(new Vector3(0, 0.04f, 0), new Vector3(18, 1, 18)), Shapes.ToColor(0x8fcf6f));
        });
        Shapes.AddModel("Path", root, path, 0xffffff, default, Vector3.One).Get<Model>()!.CastsShadow = false;
    }

    private void AddTree(float distanceFromCenter)
    {
        var (sin, cos) = MathF.SinCos(random.NextSingle() * MathF.Tau);
        var blossom = random.Next(4) == 0;
        var tree = Shapes.AddObject("Tree", root, new Vector3(cos, 0, sin) * distanceFromCenter);
        tree.Transform.LocalScale = new Vector3(0.8f + random.NextSingle() * 0.7f);
        // The top ball sits off centre, so a random turn makes the trees look different.
        tree.Transform.LocalAngles = new Vector3(0, random.NextSingle() * 360, 0);
        Shapes.AddModel("Trunk", tree, shapes.Cylinder, 0x9a6a45, default, new Vector3(0.5f, 1.7f, 0.5f));
        Shapes.AddModel(
            "Crown", tree, shapes.Ball, blossom ? 0xf7a8c4u : 0x57b368u, new Vector3(0, 2.6f, 0), new Vector3(2.6f, 2.4f, 2.6f));
        Shapes.AddModel(
            "Top", tree, shapes.Ball, blossom ? 0xf7b8cfu : 0x6cc47au, new Vector3(0.7f, 3.2f, 0.3f), new Vector3(1.7f, 1.6f, 1.7f));
    }

    private void AddBalls()
    {
        var pool = Shapes.AddObject("Balls", root);
        for (var i = 0; i < 4; i++)
        {
            // One turn both carries the wall to its side and rotates it to face the middle. The
            // four walls form a square pen with inner faces 1.3 from the centre.
            var turn = Angle.YawToRotation(i * 90);
            var wall = Shapes.AddModel(
                "Wall", pool, shapes.Box, 0xfff3d6, Vector3.Transform(new Vector3(0, 0.35f, 1.4f), turn), new Vector3(3, 0.7f, 0.2f));
            wall.Transform.LocalRotation = turn;
            wall.Add<BoxCollider>();
        }
        for (var i = 0; i < 60; i++)
        {
            // Balls start within 0.8 of the centre on each axis, and their radius of 0.225 keeps
            // them clear of the walls. Heights rise from 1 to 18.7, so they drop in one after
            // another.
            var place = new Vector3((random.NextSingle() - 0.5f) * 1.6f, 1 + i * 0.3f, (random.NextSingle() - 0.5f) * 1.6f);
            var ball = Shapes.AddModel("Ball", pool, shapes.Ball, BrightColors[i % BrightColors.Length], place, new Vector3(0.45f));
            ball.Add<SphereCollider>().Bounce = 0.2f;
            ball.Add<Body>();
        }
    }
}
