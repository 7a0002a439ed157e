using System.Runtime.InteropServices;
using Engine;
using Raylib_cs;
using SkiaSharp;

namespace Drawing;

/// <summary>The window that shows one world and hands on what the player does.</summary>
public sealed unsafe class GameWindow : IDisposable
{
    private static readonly Engine.Color Margin = new(0.09f, 0.12f, 0.2f);

    private readonly World world;
    private readonly WindowInput input = new();
    private readonly ScenePainter scene;
    private readonly UiLayer ui;
    private bool hadFocus = true;
    private bool wasHidden;

    /// <exception cref="InvalidOperationException">There is no screen or no OpenGL; the message is for the player.</exception>
    public GameWindow(World world, WindowSettings settings)
    {
        this.world = world;
        Raylib.SetTraceLogLevel(TraceLogLevel.Warning);
        Open(settings, QualityLevel.Of(settings.Quality ?? 3).Smoothing);
        var software = IsSoftware(Renderer);
        if (software && settings.Quality is null)
        {
            // Smoothed edges are dear without a graphics card, and a window can't do without them later.
            Raylib.CloseWindow();
            Open(settings, false);
        }
        world.Visuals.Quality = settings.Quality ?? (software ? 0 : 3);
        Raylib.SetExitKey(KeyboardKey.Null);
        Raylib.SetTargetFPS(60);
        if (settings.IsFullScreen) Raylib.ToggleBorderlessWindowed();
        scene = new ScenePainter(world);
        ui = new UiLayer();
        scene.Share = ui.Share;
        scene.Unshare = ui.Forget;
        Fit();
    }

    /// <summary>Paints the windows of the world, in pixels of this window.</summary>
    public Action<SKCanvas, World> Painter { get; set; } = (_, _) => { };

    /// <summary>The graphics card's name for itself.</summary>
    public string Renderer { get; private set; } = "";

    public bool IsClosing => Raylib.WindowShouldClose();

    /// <summary>Reads the player's input, runs the world for one frame and shows it. Waits, so that 60 frames a second are not passed.</summary>
    /// <param name="alter">Changes the input before the world sees it.</param>
    public void RunFrame(Action<InputFrame>? alter = null)
    {
        Fit();
        TellChanges();
        input.Read(world);
        if (world.Input.Frame.Strokes.Contains(Key.F11)) Raylib.ToggleBorderlessWindowed();
        alter?.Invoke(world.Input.Frame);
        world.RunFrame();
        Raylib.BeginDrawing();
        if (!wasHidden) Paint();
        Raylib.EndDrawing();
    }

    /// <summary>Saves what the window shows now as a PNG file.</summary>
    public void SavePicture(string path)
    {
        Paint();
        Rlgl.DrawRenderBatchActive();
        var (width, height) = (Raylib.GetRenderWidth(), Raylib.GetRenderHeight());
        var pixels = Rlgl.ReadScreenPixels(width, height);
        var info = new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Opaque);
        using var image = SKImage.FromPixelCopy(info, (IntPtr)pixels);
        Raylib.MemFree(pixels);
        using var png = image.Encode(SKEncodedImageFormat.Png, 100);
        using var file = File.Create(path);
        png.SaveTo(file);
    }

    public void Dispose()
    {
        ui.Dispose();
        scene.Dispose();
        Raylib.CloseWindow();
    }

    private static bool IsSoftware(string renderer) =>
        renderer.Contains("llvmpipe", StringComparison.OrdinalIgnoreCase) || renderer.Contains("softpipe", StringComparison.OrdinalIgnoreCase)
        || renderer.Contains("software", StringComparison.OrdinalIgnoreCase) || renderer.Contains("GDI Generic", StringComparison.OrdinalIgnoreCase)
        || renderer.Contains("Basic Render", StringComparison.OrdinalIgnoreCase);

    private void Open(WindowSettings settings, bool smooth)
    {
        var flags = ConfigFlags.ResizableWindow | ConfigFlags.AlwaysRunWindow;
        if (smooth) flags |= ConfigFlags.Msaa4xHint;
        Raylib.SetConfigFlags(flags);
        Raylib.InitWindow(settings.Width, settings.Height, settings.Title);
        if (!Raylib.IsWindowReady()) throw new InvalidOperationException("No window opens: there is no screen, or no OpenGL 3.3 on it.");
        Renderer = ReadRenderer();
    }

    private void Fit() => world.Surface.Resize(Raylib.GetScreenWidth(), Raylib.GetScreenHeight());

    private void TellChanges()
    {
        var focus = Raylib.IsWindowFocused();
        if (focus != hadFocus) world.TellFocus(hadFocus = focus);
        var hidden = Raylib.IsWindowMinimized();
        if (hidden != wasHidden) world.TellPause(wasHidden = hidden);
    }

    private void Paint()
    {
        var surface = world.Surface;
        var (width, height) = (Raylib.GetRenderWidth(), Raylib.GetRenderHeight());
        Rlgl.ClearColor((byte)(Margin.R * 255), (byte)(Margin.G * 255), (byte)(Margin.B * 255), 255);
        Rlgl.ClearScreenBuffers();
        var shown = surface.Size * surface.PixelsPerUnit;
        scene.PaintScreen(
            (int)MathF.Round(surface.Corner.X), (int)MathF.Round(surface.Corner.Y), (int)MathF.Round(shown.X), (int)MathF.Round(shown.Y));
        Rlgl.Viewport(0, 0, width, height);
        ui.Paint(Painter, world, width, height);
    }

    /// <summary>The window library doesn't tell which card draws, OpenGL itself does.</summary>
    private static string ReadRenderer()
    {
        const int Renderer = 0x1f01;
        try
        {
            var library = NativeLibrary.Load(
                OperatingSystem.IsWindows() ? "opengl32.dll" : OperatingSystem.IsMacOS() ? "/System/Library/Frameworks/OpenGL.framework/OpenGL" : "libGL.so.1");
            var getString = (delegate* unmanaged<uint, IntPtr>)NativeLibrary.GetExport(library, "glGetString");
            return Marshal.PtrToStringUTF8(getString(Renderer)) ?? "";
        }
        catch (Exception failure) when (failure is DllNotFoundException or EntryPointNotFoundException)
        {
            return "";
        }
    }
}
