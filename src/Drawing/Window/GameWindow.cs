using System.Numerics;
using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>The game's window: it feeds the player's input to a world, runs its frames and shows them.</summary>
public sealed class GameWindow : IDisposable
{
    private const int FramesPerSecond = 60;

    private readonly World world;
    private readonly WindowInput input;
    private readonly SceneDrawer scene;
    private readonly WindowCanvas canvas;
    private readonly Action<SkiaSharp.SKCanvas> paintWindows;
    private bool isFocused = true;
    private bool isPaused;

    public GameWindow(World world, string title, int width, int height, int? quality = null)
    {
        this.world = world;
        Raylib.SetTraceLogLevel(TraceLogLevel.Warning);
        var isSmooth = quality is { } level ? level >= 2 : GraphicsCard.IsLikely;
        Raylib.SetConfigFlags(ConfigFlags.ResizableWindow | ConfigFlags.AlwaysRunWindow | (isSmooth ? ConfigFlags.Msaa4xHint : 0));
        Raylib.InitWindow(width, height, title);
        if (!Raylib.IsWindowReady()) throw new InvalidOperationException("The window could not be opened. Is there a screen, and OpenGL 3.3?");
        Raylib.SetExitKey(KeyboardKey.Null);
        Raylib.SetTargetFPS(FramesPerSecond);
        Quality = quality ?? GraphicsCard.SuitableQuality();
        scene = new SceneDrawer(world, Quality);
        input = new WindowInput(world);
        canvas = new WindowCanvas();
        paintWindows = PaintWindows;
    }

    public int Quality { get; }

    /// <summary>Set to let something other than the player's hands fill the input.</summary>
    public Action<InputFrame>? Hands { get; set; }

    public SceneDrawer Scene => scene;

    /// <summary>Runs and shows one frame; false once the player has closed the window.</summary>
    public bool RunFrame()
    {
        if (Raylib.WindowShouldClose()) return false;
        TellState();
        world.Surface.Resize(Raylib.GetScreenWidth(), Raylib.GetScreenHeight());
        if (Hands is { } hands) hands(world.Input.Frame);
        else input.Read(world.Input.Frame);
        world.RunFrame();
        Draw();
        return true;
    }

    /// <summary>Keeps the window as it looks now.</summary>
    public static void TakePicture(string file)
    {
        var image = Raylib.LoadImageFromScreen();
        Raylib.ExportImage(image, file);
        Raylib.UnloadImage(image);
    }

    public void Dispose()
    {
        canvas.Dispose();
        Raylib.CloseWindow();
    }

    private void Draw()
    {
        var surface = world.Surface;
        var size = surface.Size * surface.PixelsPerUnit;
        Raylib.BeginDrawing();
        Raylib.ClearBackground(new Raylib_cs.Color(28, 34, 52, 255));
        scene.Draw((int)surface.Corner.X, (int)surface.Corner.Y, (int)size.X, (int)size.Y, Raylib.GetScreenHeight());
        canvas.Paint(Raylib.GetScreenWidth(), Raylib.GetScreenHeight(), paintWindows);
        Raylib.EndDrawing();
    }

    private void PaintWindows(SkiaSharp.SKCanvas on)
    {
        var surface = world.Surface;
        on.Save();
        on.Translate(surface.Corner.X, surface.Corner.Y);
        on.ClipRect(SkiaSharp.SKRect.Create(surface.Width * surface.PixelsPerUnit, surface.Height * surface.PixelsPerUnit));
        world.Ui.Paint(on, surface.PixelsPerUnit);
        on.Restore();
    }

    private void TellState()
    {
        if (Raylib.IsKeyPressed(KeyboardKey.F11)) Raylib.ToggleBorderlessWindowed();
        bool focused = Raylib.IsWindowFocused();
        if (focused != isFocused) world.TellFocus(isFocused = focused);
        bool paused = Raylib.IsWindowMinimized();
        if (paused != isPaused) world.TellPause(isPaused = paused);
    }
}
