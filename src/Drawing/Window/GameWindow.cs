using Engine;
using SkiaSharp;
using static SDL.SDL3;

namespace Drawing;

/// <summary>The game's window. It reads the player's input, runs the frames of a world, and shows them.</summary>
public sealed unsafe class GameWindow : IDisposable
{
    /// <summary>Frames per second while the player is using another window, and while this window is minimised.</summary>
    private const int BackgroundRate = 15, MinimizedRate = 10;

    /// <summary>Frames per second if the screen doesn't report its refresh rate.</summary>
    private const int DefaultRate = 60;

    private readonly World world;
    private readonly SharedWindow frame;
    private readonly bool ownsWindow;
    private readonly GlWindow window;
    private readonly WindowInput input;
    private readonly InputMethod inputMethod;
    private readonly ScenePainter scene;
    private readonly UiLayer ui;
    private readonly Action<SKCanvas> paintUi;
    private bool isPaused;
    private int rate = DefaultRate;
    private ulong frameStart;

    /// <summary>Opens the window.</summary>
    /// <param name="sharedWindow">Keeps the window on the screen open for the next world. If it is null, the window closes when this object
    /// is disposed.</param>
    /// <exception cref="InvalidOperationException">Thrown if there is no screen or no OpenGL. The message can be shown to the
    /// player.</exception>
    public GameWindow(World world, WindowSettings settings, SharedWindow? sharedWindow = null)
    {
        (this.world, this.frame, ownsWindow) = (world, sharedWindow ?? new SharedWindow(), sharedWindow is null);
        // The game can only detect a graphics card when a window is open. If the window then needs other settings, it's replaced.
        var isNew = this.frame.Window is null;
        window = this.frame.Window?.WithNewContext() ?? GlWindow.Open(settings);
        var isSlow = GraphicsCard.IsMissing;
        if (isSlow) GraphicsCard.KeepMemory();
        var quality = settings.Quality ?? (isSlow ? 0 : QualityLevel.DefaultLevel);
        if (isNew && QualityLevel.FromNumber(quality).Smoothing) window = window.WithSmoothedEdges(settings);
        else if (isNew && isSlow) window = window.WithoutDepthBuffer(settings);
        window.BeginDrawing();
        world.Visuals.Quality = quality;
        if (isNew) Show(settings);
        this.frame.Window = window;
        inputMethod = new InputMethod(world, window);
        input = new WindowInput(world, window, inputMethod);
        world.Input.CopyToClipboard = text => SDL_SetClipboardText(text);
        ui = new UiLayer(window.HasDepth);
        scene = new ScenePainter(world, ui, window.HasDepth);
        paintUi = PaintUi;
        UpdateSurfaceSize();
    }

    /// <summary>Controls the game instead of the player, for example with a script. It is null if the player is in control.</summary>
    public Action<InputFrame>? Hands { get; set; }

    /// <summary>Called when the player tries to close the window. Returns true if it must stay open.</summary>
    public Func<bool>? ShouldStayOpen { get; set; }

    /// <summary>Whether to limit the frame rate. If not, each frame starts as soon as the previous one has ended.</summary>
    public bool LimitsFrameRate { get; set; } = true;

    public int DrawCalls => scene.DrawCalls;

    /// <summary>Runs one frame and shows it. Returns whether the window is still open.</summary>
    public bool TryRunFrame()
    {
        input.ReadInput(world.Input.Frame);
        if (input.IsClosing)
        {
            if (ShouldStayOpen?.Invoke() != true) return false;
            window.Raise();
        }
        UpdateWindowState();
        UpdateSurfaceSize();
        Hands?.Invoke(world.Input.Frame);
        world.RunFrame();
        inputMethod.Update();
        if (!isPaused) Paint();
        Fences.AddFence();
        SDL_GL_SwapWindow(window.Handle);
        if (LimitsFrameRate) Wait();
        return true;
    }

    /// <summary>Saves the window's current content as a PNG file.</summary>
    public void SavePicture(string path)
    {
        Paint();
        using var picture = ui.CopyPixels();
        using var file = File.Create(path);
        picture.Encode(file, SKEncodedImageFormat.Png, 100);
    }

    public bool IsFullScreen => window.IsFullScreen;

    /// <summary>Hides the window at once, because closing the game can take a moment.</summary>
    public void Hide() => window.Hide();

    public void Dispose()
    {
        inputMethod.Dispose();
        scene.Dispose();
        ui.Dispose();
        if (ownsWindow) frame.Dispose();
    }

    private void Show(WindowSettings settings)
    {
        if (settings.IsFullScreen) window.ToggleFullScreen();
        // Windows already shows the program's own icon, unless the game was started with dotnet.exe.
        if (settings.Icon is { } icon && !(OperatingSystem.IsWindows() && Path.GetFileName(Environment.ProcessPath) != "dotnet.exe"))
            window.SetIcon(icon);
        SDL_ShowWindow(window.Handle);
    }

    private void UpdateSurfaceSize()
    {
        var (width, height) = window.Size;
        world.Surface.Resize(width, height, window.TextScale);
    }

    private void UpdateWindowState()
    {
        var (wasFocused, wasPaused) = (world.HasFocus, isPaused);
        world.HasFocus = window.IsFocused;
        if (window.IsMinimized != isPaused) world.NotifyPause(isPaused = !isPaused);
        // Check the refresh rate from time to time, because the player may have moved the window to another screen.
        if (world.HasFocus == wasFocused && isPaused == wasPaused && world.Time.Frame % DefaultRate != 0) return;
        // Allow slightly more frames than the screen can show, because the driver usually waits for the screen itself.
        rate = isPaused ? MinimizedRate
            : !world.HasFocus && Hands is null ? BackgroundRate
            : (window.RefreshRate is > 0 and var screen ? screen : DefaultRate) + 3;
    }

    private void Wait()
    {
        var (now, due) = (SDL_GetTicksNS(), frameStart + SDL_NS_PER_SECOND / (ulong)rate);
        if (!isPaused) scene.Resolution.RecordFrameTime((now - frameStart) / (float)SDL_NS_PER_SECOND);
        if (now < due) SDL_DelayNS(due - now);
        frameStart = SDL_GetTicksNS();
    }

    private void Paint()
    {
        var (corner, size) = (world.Surface.Corner, world.Surface.Pixels);
        var (width, height) = window.Size;
        scene.PaintScreen((int)corner.X, height - (int)(corner.Y + size.Y), (int)size.X, (int)size.Y);
        ui.Paint(width, height, paintUi);
    }

    private void PaintUi(SKCanvas canvas)
    {
        var surface = world.Surface;
        canvas.Save();
        canvas.Translate(surface.Corner.X, surface.Corner.Y);
        var inside = SKRect.Create(surface.Pixels.X, surface.Pixels.Y);
        // Paint the backdrop only in the margins, because it would hide the scene.
        canvas.Save();
        canvas.ClipRect(inside, SKClipOperation.Difference);
        canvas.Clear(ScenePainter.Nothing.ToSkia());
        world.Ui.PaintBackdrop(canvas, surface.PixelsPerUnit);
        canvas.Restore();
        canvas.ClipRect(inside);
        world.Ui.Paint(canvas, surface.PixelsPerUnit);
        canvas.Restore();
    }
}
