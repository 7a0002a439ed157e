using System.Numerics;
using System.Text;
using Engine;
using Microsoft.Extensions.Time.Testing;
using SkiaSharp;

namespace Drawing.Tests;

/// <summary>
/// A game window for tests, with a camera at the origin that looks along the z axis. Time passes only when the test runs frames.
/// </summary>
internal sealed class TestWindow : IDisposable
{
    private readonly FakeTimeProvider time = new();
    private readonly World.Entry entry;
    private readonly GameWindow window;

    public TestWindow(int quality = 0, int width = 640, int height = 360, SharedWindow? frame = null)
    {
        World = new World(time, seed: 1);
        World.Log.Written += line => Assert.True(line.Kind < LogKind.Error, line.Text);
        entry = World.Enter();
        window = new GameWindow(World, new WindowSettings { Size = (width, height), Quality = quality }, frame) { LimitsFrameRate = false };
        Camera = new SceneObject("camera").Add<Camera>();
        Camera.Background = Color.Black;
    }

    public World World { get; }

    public Camera Camera { get; }

    public static Color Red { get; } = new(1, 0, 0);

    public static Color Green { get; } = new(0, 1, 0);

    public static SceneObject AddModel(Mesh mesh, Color color, Vector3 position, float size = 1)
    {
        var sceneObject = new SceneObject("model");
        sceneObject.Transform.Position = position;
        sceneObject.Transform.LocalScale = new Vector3(size);
        var model = sceneObject.Add<Model>();
        model.Color = color;
        model.Mesh = mesh;
        return sceneObject;
    }

    /// <summary>Creates a mesh from XML, as in the content files.</summary>
    public Mesh ReadMesh(string xml) =>
        Mesh.Read(new AssetFile("Assets/test.mesh", Encoding.UTF8.GetBytes(xml), World.Assets, error => Assert.Fail(error.ToString())))!;

    /// <summary>Runs some frames and returns a picture of the window.</summary>
    public SKBitmap RunFrames(int frames = 2)
    {
        for (var i = 0; i < frames; i++)
        {
            time.Advance(TimeSpan.FromSeconds(1 / 60.0));
            window.TryRunFrame();
        }
        var file = Path.GetTempFileName();
        window.SavePicture(file);
        var picture = SKBitmap.Decode(file);
        File.Delete(file);
        return picture;
    }

    public void Dispose()
    {
        window.Dispose();
        World.Dispose();
        entry.Dispose();
    }
}
