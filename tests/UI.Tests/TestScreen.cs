/*
 * Drives a World by hand: the constructor loads the project's content and one template, and then a
 * test sets input and advances a fake clock frame by frame. The pointer and key methods change the
 * world's current input and run frames themselves, so the input has been processed when they
 * return. Errors are collected all the while and checked in Dispose, so a test has to dispose its
 * screen.
 */
using System.Numerics;
using Engine;
using Microsoft.Extensions.Time.Testing;
using SkiaSharp;

namespace UI.Tests;

/// <summary>
/// Shows a single window in the game's own style, and simulates the mouse and the keyboard. Logged errors make the test fail.
/// </summary>
internal sealed class TestScreen : IDisposable
{
    private readonly FakeTimeProvider time = new();
    private readonly List<string> errors = [];
    private readonly World.Entry entry;

    private readonly double frameRate;

    /// <param name="xml">The window's template.</param>
    public TestScreen(string xml, double frameRate = 60)
    {
        this.frameRate = frameRate;
        World = new World(time, seed: 1);
        World.Log.Written += line =>
        {
            if (line.Kind >= LogKind.Error) errors.Add(line.Text);
        };
        World.Assets.ErrorFound += error => errors.Add(error.ToString());
        World.Assets.Add(new FolderSource(ProjectContent.Folder));
        // The scene objects below are created without naming a world, so the world is entered
        // before the first of them.
        entry = World.Enter();
        Canvas = new SceneObject("canvas");
        Canvas.Add<UICanvas>();
        var file = Path.Combine(folder.FullName, "window.prefab");
        File.WriteAllText(file, xml);
        World.Assets.Add(new FolderSource(folder.FullName));
        // If the template can't be loaded, the collected errors become the exception's message.
        Window = World.Assets.Find<Template>("Assets/window.prefab")?.CreateObject(Canvas)
            ?? throw new InvalidOperationException(string.Join('\n', errors));
        // One frame runs before the test starts, so that it can ask for the positions of elements.
        RunFrames();
    }

    /// <summary>
    /// Field initializers run before the constructor's body, so the folder exists when the template
    /// is written into it.
    /// </summary>
    private readonly DirectoryInfo folder = Directory.CreateTempSubdirectory("park-ui-");

    public World World { get; }

    public SceneObject Canvas { get; }

    public SceneObject Window { get; }

    private InputFrame Input => World.Input.Frame;

    public T FindComponent<T>(string name) where T : Component => Canvas.FindBelow(name)!.Get<T>()!;

    public void RunFrames(int frames = 1)
    {
        for (var i = 0; i < frames; i++)
        {
            time.Advance(TimeSpan.FromSeconds(1 / frameRate));
            World.RunFrame();
            // Text, key strokes and wheel movement last for one frame. The pointer's position, its
            // button and held keys stay until they are changed.
            Input.Text = "";
            Input.KeyStrokes.Clear();
            Input.Wheel = 0;
        }
    }

    /// <summary>Returns the position of an element's centre on the screen.</summary>
    public Vector2 GetCenter(string elementName)
    {
        var rect = FindComponent<UIRect>(elementName);
        return rect.ToSurface(rect.Corner + rect.Actual / 2);
    }

    public void PressPointer(Vector2 point)
    {
        // The pointer arrives in one frame and is pressed in the next, so the target is hovered
        // before the press.
        Input.PointerPosition = point;
        RunFrames();
        Input.IsLeftButtonDown = true;
        RunFrames();
    }

    public void MovePointer(Vector2 point)
    {
        Input.PointerPosition = point;
        RunFrames();
    }

    public void ReleasePointer()
    {
        Input.IsLeftButtonDown = false;
        RunFrames();
    }

    public void Click(string elementName)
    {
        PressPointer(GetCenter(elementName));
        ReleasePointer();
    }

    public void TypeText(string text)
    {
        Input.Text = text;
        RunFrames();
    }

    /// <summary>Presses a key while other keys are held down.</summary>
    public void PressKey(Key key, params Key[] heldKeys)
    {
        Input.HeldKeys.UnionWith(heldKeys);
        Input.KeyStrokes.Add(key);
        RunFrames();
        Input.HeldKeys.Clear();
    }

    public byte[] TakePicture()
    {
        using var paper = SKSurface.Create(new SKImageInfo((int)World.Surface.Width / 2, (int)World.Surface.Height / 2));
        World.Ui.Paint(paper.Canvas, 0.5f);
        using var image = paper.Snapshot();
        using var pixels = image.PeekPixels();
        return pixels.GetPixelSpan().ToArray();
    }

    public void Dispose()
    {
        // The check comes last, so that the folder is deleted even if errors were logged, and
        // errors from closing the world count too.
        World.Dispose();
        entry.Dispose();
        folder.Delete(recursive: true);
        Assert.Empty(errors);
    }
}
