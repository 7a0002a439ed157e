using Engine;
using Raylib_cs;
using SkiaSharp;

namespace Drawing;

/// <summary>The game's window: it feeds the player's input to a world, runs its frames and shows them.</summary>
public sealed unsafe class GameWindow : IDisposable
{
    /// <summary>Frames a second while the player looks at something else, and while there is nothing to be seen.</summary>
    private const int RateAside = 15, RateHidden = 10;

    /// <summary>For a screen that doesn't tell its own.</summary>
    private const int UsualRate = 60;

    private readonly World world;
    private readonly WindowInput input;
    private readonly ScenePainter scene;
    private readonly UiLayer ui;
    private readonly Action<SKCanvas> paintWindows;
    private readonly SKPaint opaque;
    private bool isFocused = true;
    private bool isPaused;
    private int rate;

    /// <exception cref="InvalidOperationException">There is no screen or no OpenGL; the message is for the player.</exception>
    public GameWindow(World world, WindowSettings settings)
    {
        this.world = world;
        using var desktop = new Desktop();
        Raylib.SetTraceLogLevel(TraceLogLevel.Warning);
        // Only an open window tells what draws, and only a new one can get smoothed edges: the first stays hidden.
        Open(settings, ConfigFlags.HiddenWindow);
        var isSlow = GraphicsCard.IsMissing();
        if (isSlow) GraphicsCard.KeepMemory();
        var quality = settings.Quality ?? (isSlow ? 0 : QualityLevel.Usual);
        if (QualityLevel.Of(quality).Smoothing)
        {
            Raylib.CloseWindow();
            Open(settings, ConfigFlags.HiddenWindow | ConfigFlags.Msaa4xHint);
        }
        Raylib.ClearWindowState(ConfigFlags.HiddenWindow);
        world.Visuals.Quality = quality;
        Raylib.SetExitKey(KeyboardKey.Null);
        if (settings.IsFullScreen) Raylib.ToggleBorderlessWindowed();
        input = new WindowInput(world);
        world.Input.Copy = Raylib.SetClipboardText;
        ui = new UiLayer();
        scene = new ScenePainter(world, ui);
        paintWindows = PaintWindows;
        opaque = new SKPaint { BlendMode = SKBlendMode.Src };
        Fit();
    }

    /// <summary>Set to let something other than the player's hands fill the input.</summary>
    public Action<InputFrame>? Hands { get; set; }

    /// <summary>Draw calls in the last frame.</summary>
    public int DrawCalls => scene.DrawCalls;

    /// <summary>Runs and shows one frame, in time with the screen; false once the player has closed the window.</summary>
    public bool RunFrame()
    {
        if (Raylib.WindowShouldClose()) return false;
        TellState();
        Fit();
        if (Hands is { } hands) hands(world.Input.Frame);
        else input.Read(world.Input.Frame);
        world.RunFrame();
        Raylib.BeginDrawing();
        if (!isPaused) Paint();
        Raylib.EndDrawing();
        return true;
    }

    /// <summary>Saves what the window shows as a PNG file.</summary>
    public void SavePicture(string path)
    {
        Paint();
        var info = new SKImageInfo(Raylib.GetRenderWidth(), Raylib.GetRenderHeight(), SKColorType.Rgba8888, SKAlphaType.Opaque);
        var pixels = Rlgl.ReadScreenPixels(info.Width, info.Height);
        using var image = SKImage.FromPixelCopy(info, (IntPtr)pixels);
        Raylib.MemFree(pixels);
        using var png = image.Encode(SKEncodedImageFormat.Png, 100);
        using var file = File.Create(path);
        png.SaveTo(file);
    }

    public void Dispose()
    {
        input.Dispose();
        scene.Dispose();
        ui.Dispose();
        Raylib.CloseWindow();
    }

    private static void Open(WindowSettings settings, ConfigFlags flags)
    {
        Raylib.SetConfigFlags(ConfigFlags.ResizableWindow | ConfigFlags.AlwaysRunWindow | ConfigFlags.VSyncHint | flags);
        using (new WindowWatch()) Raylib.InitWindow(settings.Width, settings.Height, settings.Title);
        if (!Raylib.IsWindowReady()) throw new InvalidOperationException("The window could not be opened. Is there a screen, and OpenGL 3.3?");
    }

    private void Fit()
    {
        // There the window is measured in larger pixels already.
        var letters = OperatingSystem.IsMacOS() ? 1 : MathF.Max(Raylib.GetWindowScaleDPI().Y, 1);
        world.Surface.Resize(Raylib.GetScreenWidth(), Raylib.GetScreenHeight(), letters);
    }

    private void TellState()
    {
        if (Raylib.IsKeyPressed(KeyboardKey.F11)) Raylib.ToggleBorderlessWindowed();
        var (wasFocused, wasPaused) = (isFocused, isPaused);
        bool focused = Raylib.IsWindowFocused();
        if (focused != isFocused) world.TellFocus(isFocused = focused);
        bool paused = Raylib.IsWindowMinimized();
        if (paused != isPaused) world.TellPause(isPaused = paused);
        // The window may have been moved to another screen.
        if (focused != wasFocused || paused != wasPaused || world.Time.Frame % UsualRate == 0) Pace();
    }

    private void Pace()
    {
        var screen = Raylib.GetMonitorRefreshRate(Raylib.GetCurrentMonitor());
        // The screen sets the time; a limit just above its rate holds where drivers don't wait for it.
        var wanted = isPaused ? RateHidden : !isFocused && Hands is null ? RateAside : (screen > 0 ? screen : UsualRate) + 3;
        if (wanted != rate) Raylib.SetTargetFPS(rate = wanted);
    }

    private void Paint()
    {
        var (corner, size) = (world.Surface.Corner, world.Surface.Pixels);
        Rlgl.ClearColor(28, 34, 52, 255);
        Rlgl.ClearScreenBuffers();
        scene.PaintScreen((int)corner.X, Raylib.GetRenderHeight() - (int)(corner.Y + size.Y), (int)size.X, (int)size.Y);
        Rlgl.Viewport(0, 0, Raylib.GetRenderWidth(), Raylib.GetRenderHeight());
        ui.Paint(Raylib.GetRenderWidth(), Raylib.GetRenderHeight(), paintWindows);
    }

    private void PaintWindows(SKCanvas on)
    {
        var surface = world.Surface;
        on.Save();
        on.Translate(surface.Corner.X, surface.Corner.Y);
        var inside = SKRect.Create(surface.Pixels.X, surface.Pixels.Y);
        // Only in the margins: it would hide the scene.
        on.Save();
        on.ClipRect(inside, SKClipOperation.Difference);
        world.Ui.PaintBackdrop(on, surface.PixelsPerUnit);
        on.Restore();
        on.ClipRect(inside);
        if (scene.Small is { } picture) on.DrawImage(picture, inside, new SKSamplingOptions(SKFilterMode.Linear), opaque);
        world.Ui.Paint(on, surface.PixelsPerUnit);
        on.Restore();
    }
}
