using System.Numerics;
using Drawing;
using Engine;

namespace App;

public static class Program
{
    public static int Main(string[] arguments)
    {
        var world = new World();
        using var _ = world.Enter();
        world.Log.Written += line => Console.Error.WriteLine($"{line.Kind} {line.Text}\n{line.Stack}");
        Look(world);
        world.Assets.Faulty += error => Console.Error.WriteLine(error);
        world.Assets.Add(new FolderSource("/work/main/content"));
        var canvas = new SceneObject("canvas"); canvas.Add<UIRect>(); canvas.Add<UICanvas>();
        var w = world.Assets.Find<Template>("Assets/Workbench/widgets.prefab")!.Make(canvas);
        using var window = new GameWindow(world, "星屿游苑", 1280, 720);
        Console.WriteLine($"quality {window.Quality}");
        var watch = System.Diagnostics.Stopwatch.StartNew();
        for (var i = 0; i < 60; i++) window.RunFrame();
        Console.WriteLine($"{watch.ElapsedMilliseconds / 60.0} ms, {window.Scene.DrawnModels} models, {window.Scene.DrawCalls} calls");
        GameWindow.TakePicture("look.png");
        return 0;
    }

    private static void Look(World world)
    {
        var meshes = new Dictionary<string, Mesh>();
        void Make(string name, Action<MeshBuilder> build) { var b = new MeshBuilder(); build(b); meshes[name] = b.Build(); }
        Make("ball", b => b.Ball()); Make("cyl", b => b.Cylinder()); Make("box", b => b.Box()); Make("torus", b => b.Torus(0.14f, 48)); Make("rbox", b => b.Box(new Vector3(0.15f)));
        void Put(string m, uint rgb, Vector3 pos, Vector3 scale, float yaw = 0, float pitch = 0, float roll = 0)
        {
            var o = new SceneObject(m); o.Transform.LocalPosition = pos; o.Transform.LocalScale = scale; o.Transform.LocalAngles = new Vector3(pitch, yaw, roll) * Angle.ToDegrees;
            var model = o.Add<Model>(); model.Mesh = meshes[m]; model.Color = new Color((rgb >> 16 & 255) / 255f, (rgb >> 8 & 255) / 255f, (rgb & 255) / 255f);
        }
        var rnd = new Random(4);
        Put("box", 0x8fcf6f, new(0, -0.5f, 0), new(90, 1, 90));
        for (var i = 0; i < 40; i++) { var a = i / 40f * MathF.Tau; Put("cyl", 0xf0dcae, new(MathF.Cos(a) * 11, -0.02f + 0.001f * i, MathF.Sin(a) * 11), new(4, 0.05f, 4)); }
        for (var i = 0; i < 60; i++) { float a = (float)rnd.NextDouble() * MathF.Tau, r = 18 + (float)rnd.NextDouble() * 22; var p = new Vector3(MathF.Cos(a) * r, 0, MathF.Sin(a) * r); var s = 0.8f + (float)rnd.NextDouble() * 0.7f; Put("cyl", 0x9a6a45, p, new(0.5f * s, 1.6f * s, 0.5f * s)); Put("ball", rnd.Next(4) == 0 ? 0xf7a8c4u : 0x57b368u, p + new Vector3(0, 2.6f * s, 0), new Vector3(2.6f, 2.4f, 2.6f) * s); }
        Put("torus", 0xff7a8a, new(0, 7.5f, 12), new Vector3(6, 6, 6), 0, MathF.PI / 2);
        uint[] cab = [0x5ab4f0, 0xffc94d, 0x8e7bea, 0xff8f5c, 0x62d2a2, 0xf26d9d];
        for (var i = 0; i < 12; i++) { var a = i / 12f * MathF.Tau; Put("ball", cab[i % 6], new Vector3(MathF.Cos(a) * 6f, 7.5f + MathF.Sin(a) * 6f, 12), new(1.5f)); }
        Put("rbox", 0xffffff, new(4, 1, 0), new(2, 2, 2), 0.5f);
        void Avatar(Vector3 p, float yaw, uint shirt, uint hair, float ph)
        {
            var r = Matrix4x4.CreateRotationY(yaw); Vector3 L(float x, float y, float z) => p + Vector3.Transform(new(x, y, z), r);
            var sw = MathF.Sin(ph) * 0.5f; Put("cyl", 0x3d4a66, L(-0.13f, 0, 0.10f * sw), new(0.2f, 0.5f, 0.2f), yaw, sw * 0.6f); Put("cyl", 0x3d4a66, L(0.13f, 0, -0.10f * sw), new(0.2f, 0.5f, 0.2f), yaw, -sw * 0.6f); Put("ball", shirt, L(0, 0.78f, 0), new(0.62f, 0.78f, 0.5f), yaw); Put("ball", 0xffdcc2, L(0, 1.45f, 0), new(0.82f, 0.78f, 0.78f), yaw); Put("ball", hair, L(0, 1.58f, -0.06f), new(0.9f, 0.72f, 0.86f), yaw);
            Put("ball", 0x2a2a35, L(-0.15f, 1.45f, 0.36f), new(0.09f, 0.13f, 0.06f), yaw); Put("ball", 0x2a2a35, L(0.15f, 1.45f, 0.36f), new(0.09f, 0.13f, 0.06f), yaw);
        }
        for (var i = 0; i < 40; i++) { float a = (float)rnd.NextDouble() * MathF.Tau, r = 3 + (float)rnd.NextDouble() * 11; Avatar(new(MathF.Cos(a) * r, 0, MathF.Sin(a) * r + 2), (float)rnd.NextDouble() * 6, cab[rnd.Next(6)], new[] { 0x4a3328u, 0x2b2b33u, 0xb4743au, 0xe6c27au }[rnd.Next(4)], (float)rnd.NextDouble() * 6); }
        var cam = new SceneObject("camera"); cam.Transform.Position = new(9, 6.5f, -17); cam.Transform.LookAt(new(0, 2.6f, 0)); cam.Add<Camera>().FieldOfView = 48;
        var sun = new SceneObject("sun"); sun.Transform.LookAt(new Vector3(0.55f, -1, 0.45f)); sun.Add<Sun>();
    }
}
