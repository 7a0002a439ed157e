using Engine;
using SkiaSharp;
using static SDL.SDL3;

namespace Drawing;

/// <summary>The game's window: it feeds the player's input to a world, runs its frames and shows them.</summary>
public sealed unsafe class GameWindow : IDisposable
{
    /// <summary>Frames a second while the player looks at something else, and while there is nothing to be seen.</summary>
    private const int RateAside = 15, RateHidden = 10;

    /// <summary>For a screen that doesn't tell its own.</summary>
    private const int UsualRate = 60;

    private readonly World world;
    private readonly WindowFrame frame;
    private readonly bool ownsFrame;
    private readonly GlWindow window;
    private readonly WindowInput input;
    private readonly InputMethod inputMethod;
    private readonly ScenePainter scene;
    private readonly UiLayer ui;
    private readonly Action<SKCanvas> paintWindows;
    private bool isPaused;
    private int rate = UsualRate;
    private ulong began;

    /// <param name="frame">Where another world was shown before, or will be after this one.</param>
    /// <exception cref="InvalidOperationException">There is no screen or no OpenGL; the message is for the player.</exception>
    public GameWindow(World world, WindowSettings settings, WindowFrame? frame = null)
    {
        (this.world, this.frame, ownsFrame) = (world, frame ?? new WindowFrame(), frame is null);
        // Only an open window tells what draws, and only a new one can get smoothed edges.
        var isNew = this.frame.Window is null;
        window = this.frame.Window?.Cleared() ?? GlWindow.Open(settings);
        var isSlow = GraphicsCard.IsMissing;
        if (isSlow) GraphicsCard.KeepMemory();
        var quality = settings.Quality ?? (isSlow ? 0 : QualityLevel.Usual);
        if (isNew && QualityLevel.Of(quality).Smoothing) window = window.Smoothed(settings);
        else if (isNew && isSlow) window = window.Flat(settings);
        window.BeginDrawing();
        world.Visuals.Quality = quality;
        if (isNew) Show(settings);
        this.frame.Window = window;
        inputMethod = new InputMethod(world, window);
        input = new WindowInput(world, window, inputMethod);
        world.Input.Copy = text => SDL_SetClipboardText(text);
        ui = new UiLayer(window.HasDepth);
        scene = new ScenePainter(world, ui, window.HasDepth);
        paintWindows = PaintWindows;
        Fit();
    }

    /// <summary>Set to let something other than the player's hands fill the input.</summary>
    public Action<InputFrame>? Hands { get; set; }

    /// <summary>Asked when the player closes the window: it stays open for a question that they still have to answer.</summary>
    public Func<bool>? Stays { get; set; }

    /// <summary>Frames wait for their time; else each follows at once on the one before.</summary>
    public bool KeepsPace { get; set; } = true;

    /// <summary>Draw calls in the last frame.</summary>
    public int DrawCalls => scene.DrawCalls;

    /// <summary>Runs and shows one frame, in time with the screen; false once the player has closed the window.</summary>
    public bool RunFrame()
    {
        input.Read(world.Input.Frame);
        if (input.IsClosing)
        {
            if (Stays?.Invoke() != true) return false;
            window.Raise();
        }
        TellState();
        Fit();
        Hands?.Invoke(world.Input.Frame);
        world.RunFrame();
        inputMethod.Follow();
        if (!isPaused) Paint();
        Fences.Keep();
        SDL_GL_SwapWindow(window.Handle);
        if (KeepsPace) Wait();
        return true;
    }

    /// <summary>Saves what the window shows as a PNG file.</summary>
    public void SavePicture(string path)
    {
        Paint();
        using var picture = ui.Read();
        using var file = File.Create(path);
        picture.Encode(file, SKEncodedImageFormat.Png, 100);
    }

    public bool IsFullScreen => window.IsFullScreen;

    /// <summary>Takes the window from the screen at once, whatever is still to be tidied up.</summary>
    public void Hide() => window.Hide();

    public void Dispose()
    {
        inputMethod.Dispose();
        scene.Dispose();
        ui.Dispose();
        if (ownsFrame) frame.Dispose();
    }

    private void Show(WindowSettings settings)
    {
        if (settings.IsFullScreen) window.ToggleFullScreen();
        // Windows takes the program's own, which is another one where the game is run by .NET's program.
        if (settings.Icon is { } icon && !(OperatingSystem.IsWindows() && Path.GetFileName(Environment.ProcessPath) != "dotnet.exe"))
            window.SetIcon(icon);
        SDL_ShowWindow(window.Handle);
    }

    private void Fit()
    {
        var (width, height) = window.Size;
        world.Surface.Resize(width, height, window.LetterScale);
    }

    private void TellState()
    {
        var (wasFocused, wasPaused) = (world.HasFocus, isPaused);
        world.HasFocus = window.IsFocused;
        if (window.IsMinimized != isPaused) world.TellPause(isPaused = !isPaused);
        // The window may have been moved to another screen.
        if (world.HasFocus == wasFocused && isPaused == wasPaused && world.Time.Frame % UsualRate != 0) return;
        // The screen sets the time; a limit just above its rate holds where drivers don't wait for it.
        rate = isPaused ? RateHidden
            : !world.HasFocus && Hands is null ? RateAside
            : (window.RefreshRate is > 0 and var screen ? screen : UsualRate) + 3;
    }

    private void Wait()
    {
        var (now, due) = (SDL_GetTicksNS(), began + SDL_NS_PER_SECOND / (ulong)rate);
        if (!isPaused) scene.Sharpening.Follow((now - began) / (float)SDL_NS_PER_SECOND);
        if (now < due) SDL_DelayNS(due - now);
        began = SDL_GetTicksNS();
    }

    private void Paint()
    {
        var (corner, size) = (world.Surface.Corner, world.Surface.Pixels);
        var (width, height) = window.Size;
        scene.PaintScreen((int)corner.X, height - (int)(corner.Y + size.Y), (int)size.X, (int)size.Y);
        ui.Paint(width, height, paintWindows);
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
        on.Clear(ScenePainter.Nothing.ToSkia());
        world.Ui.PaintBackdrop(on, surface.PixelsPerUnit);
        on.Restore();
        on.ClipRect(inside);
        world.Ui.Paint(on, surface.PixelsPerUnit);
        on.Restore();
    }
}
