using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Drawing;

/// <summary>A window on the player's screen that OpenGL can draw into. It is hidden at first.</summary>
internal sealed unsafe partial class GlWindow : IDisposable
{
    private const int DefaultWidth = 1280, DefaultHeight = 720;

    /// <summary>The height of a window's title bar and border in pixels, on a screen with text of normal size.</summary>
    private const int TitleHeight = 48;

    private SDL_GLContextState* context;

    private GlWindow(bool hasDepth, SDL_Window* handle)
    {
        HasDepth = hasDepth;
        Handle = handle;
        context = handle is null ? null : SDL_GL_CreateContext(handle);
    }

    public SDL_Window* Handle { get; }

    /// <summary>Whether the window has a depth buffer, which is necessary for drawing a 3D scene directly into it.</summary>
    public bool HasDepth { get; }

    public bool IsFocused => HasFlag(SDL_WindowFlags.SDL_WINDOW_INPUT_FOCUS);

    public bool IsMinimized => HasFlag(SDL_WindowFlags.SDL_WINDOW_MINIMIZED);

    public bool IsX11 { get; } = SDL_GetCurrentVideoDriver() == "x11";

    /// <summary>The text size in the player's system settings, where 1 is normal.</summary>
    public float TextScale => MathF.Max(SDL_GetWindowDisplayScale(Handle), 1);

    /// <summary>The refresh rate of the window's screen in frames per second, or 0 if it is unknown.</summary>
    public int RefreshRate
    {
        get
        {
            var mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(Handle));
            return mode is null ? 0 : (int)MathF.Round(mode->refresh_rate);
        }
    }

    /// <summary>The number of screen pixels per unit of the system's window coordinates.</summary>
    public float Density => SDL_GetWindowPixelDensity(Handle);

    /// <summary>The window's size in screen pixels.</summary>
    public (int Width, int Height) Size
    {
        get
        {
            int width, height;
            SDL_GetWindowSizeInPixels(Handle, &width, &height);
            return (width, height);
        }
    }

    /// <summary>Opens a hidden window.</summary>
    /// <exception cref="InvalidOperationException">Thrown if the window can't be opened. The message can be shown to the
    /// player.</exception>
    public static GlWindow Open(WindowSettings settings)
    {
        Begin();
        // On Wayland, the taskbar shows this ID instead of the window's title.
        if (SDL_GetCurrentVideoDriver() == "wayland") SDL_SetHint(SDL_HINT_APP_ID, settings.Title);
        var window = CreateWindow(settings);
        if (window.context is not null) return window;
        var reason = SDL_GetError();
        window.Dispose();
        var advice = OperatingSystem.IsLinux() ? "，或者安装缺少的软件包（Debian：libgl1 libgl1-mesa-dri libglx-mesa0）"
            : OperatingSystem.IsWindows() ? "，或者在微软应用商店搜索并安装 OpenGL Compatibility Pack"
            : "";
        throw new InvalidOperationException($"打不开游戏窗口：显卡驱动不支持 OpenGL 3.3。\n请更新显卡驱动{advice}。\n（{reason}）");
    }

    /// <summary>
    /// Replaces this window with one that smooths the edges of objects. Returns this window if the driver doesn't support that.
    /// </summary>
    public GlWindow WithSmoothedEdges(WindowSettings settings) => KeepWorkingWindow(CreateWindow(settings, isSmooth: true));

    /// <summary>Replaces this window with one without a depth buffer. Returns this window if the driver doesn't support that.</summary>
    public GlWindow WithoutDepthBuffer(WindowSettings settings) => KeepWorkingWindow(CreateWindow(settings, hasDepth: false));

    private GlWindow KeepWorkingWindow(GlWindow newWindow)
    {
        var (best, other) = newWindow.context is null ? (this, newWindow) : (newWindow, this);
        other.Dispose();
        return best;
    }

    /// <summary>Gives the window a new OpenGL context, so that nothing is left of the previous world.</summary>
    public GlWindow WithNewContext()
    {
        SDL_GL_DestroyContext(context);
        context = SDL_GL_CreateContext(Handle);
        return this;
    }

    /// <summary>Makes OpenGL draw into this window from now on.</summary>
    public void BeginDrawing()
    {
        SDL_GL_MakeCurrent(Handle, context);
        Fences.Begin();
        SDL_GL_SetSwapInterval(1);
    }

    public void SetIcon(byte[] file)
    {
        using var picture = SKImage.FromEncodedData(file);
        var info = new SKImageInfo(picture.Width, picture.Height, SKColorType.Bgra8888, SKAlphaType.Unpremul);
        using var pixels = new SKBitmap(info);
        picture.ReadPixels(info, pixels.GetPixels());
        var icon = SDL_CreateSurfaceFrom(info.Width, info.Height, SDL_PIXELFORMAT_BGRA32, pixels.GetPixels(), info.RowBytes);
        SDL_SetWindowIcon(Handle, icon);
        SDL_DestroySurface(icon);
    }

    /// <summary>Returns how much of the screen is below a vertical position in the window, in window coordinates.</summary>
    public int GetScreenSpaceBelow(int windowY)
    {
        SDL_Rect screen;
        int left, top;
        SDL_GetDisplayBounds(SDL_GetDisplayForWindow(Handle), &screen);
        SDL_GetWindowPosition(Handle, &left, &top);
        return screen.y + screen.h - top - windowY;
    }

    public void Hide() => SDL_HideWindow(Handle);

    /// <summary>Brings the window to the front, even if it was minimised.</summary>
    public void Raise()
    {
        if (IsMinimized) SDL_RestoreWindow(Handle);
        SDL_RaiseWindow(Handle);
    }

    public bool IsFullScreen => HasFlag(SDL_WindowFlags.SDL_WINDOW_FULLSCREEN);

    public void ToggleFullScreen() => SDL_SetWindowFullscreen(Handle, !IsFullScreen);

    public void Dispose()
    {
        if (context is not null) SDL_GL_DestroyContext(context);
        if (Handle is not null) SDL_DestroyWindow(Handle);
    }

    /// <summary>
    /// Starts SDL, and keeps it running until the program ends. Otherwise, a virtual screen could restart between two windows, and stop
    /// responding for a while.
    /// </summary>
    private static void Begin()
    {
        // Text fields show unfinished text themselves. The input method only shows its list of characters.
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition"u8);
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"u8);
        // Don't treat touches as mouse events, because the game couldn't tell several fingers apart.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"u8);
        // A click that activates the window also counts in the game. This helps two players who share a mouse, each with their own window.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"u8);
        // Don't turn off the desktop's screen saver or its visual effects.
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1"u8);
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"u8);
        SDL_SetHint(SDL_HINT_APP_ID, AppDomain.CurrentDomain.FriendlyName);
        if (OperatingSystem.IsLinux()) SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11,wayland"u8);
        // Start SDL only once, even if the game opens several windows.
        if (SDL_WasInit(SDL_InitFlags.SDL_INIT_VIDEO) != 0 || TryStartVideo()) return;
        var screen = Environment.GetEnvironmentVariable("DISPLAY");
        throw new InvalidOperationException(string.IsNullOrEmpty(screen)
            ? "打不开游戏窗口：没有屏幕。请在桌面上打开游戏，或者用 xvfb-run -a。"
            : $"打不开游戏窗口：屏幕 {screen} 没有回应。（{SDL_GetError()}）");
    }

    private static bool TryStartVideo()
    {
        if (InputMethodDialect.FindSupported().Length == 0) return SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
        // Start SDL without its own connection to input methods, which would crash the game when an input method ends.
        const string Choice = InputMethodDialect.EnvironmentVariable;
        SDL_setenv_unsafe(Choice, "@im=none", 1);
        var hasBegun = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
        if (Environment.GetEnvironmentVariable(Choice) is { } choice) SDL_setenv_unsafe(Choice, choice, 1);
        else SDL_unsetenv_unsafe(Choice);
        return hasBegun;
    }

    private static GlWindow CreateWindow(WindowSettings settings, bool isSmooth = false, bool hasDepth = true)
    {
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, hasDepth ? 24 : 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, hasDepth ? 8 : 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_MULTISAMPLEBUFFERS, isSmooth ? 1 : 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_MULTISAMPLESAMPLES, isSmooth ? 4 : 0);
        var (width, height) = settings.Size is { } pixels ? ToWindowSize(pixels) : GetDefaultSize();
        var isX11 = SDL_GetCurrentVideoDriver() == "x11";
        // Ignore errors from X11 while the window opens. Otherwise, a missing graphics driver would end the game without a message.
        var handler = isX11 ? XSetErrorHandler(&IgnoreError) : 0;
        var window = new GlWindow(hasDepth, SDL_CreateWindow(settings.Title, width, height,
            SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_HIDDEN | SDL_WindowFlags.SDL_WINDOW_RESIZABLE
            | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY));
        if (isX11) XSetErrorHandler((delegate* unmanaged<nint, nint, int>)handler);
        return window;
    }

    [UnmanagedCallersOnly]
    private static int IgnoreError(nint display, nint error) => 0;

    [LibraryImport("libX11.so.6")]
    private static partial nint XSetErrorHandler(delegate* unmanaged<nint, nint, int> handler);

    /// <summary>Converts a size in screen pixels to the system's window coordinates.</summary>
    private static (int Width, int Height) ToWindowSize((int Width, int Height) pixels)
    {
        var density = SDL_GetDesktopDisplayMode(SDL_GetPrimaryDisplay())->pixel_density;
        return ((int)MathF.Round(pixels.Width / density), (int)MathF.Round(pixels.Height / density));
    }

    /// <summary>Returns the default size of a window. It is larger on screens with large text, if there is enough room.</summary>
    private static (int Width, int Height) GetDefaultSize()
    {
        var screen = SDL_GetPrimaryDisplay();
        var letters = MathF.Max(SDL_GetDisplayContentScale(screen), 1);
        SDL_Rect free;
        if (!SDL_GetDisplayUsableBounds(screen, &free)) return (DefaultWidth, DefaultHeight);
        var scale = MathF.Min(letters, MathF.Min(free.w / (float)DefaultWidth, (free.h - TitleHeight * letters) / DefaultHeight));
        return ((int)(DefaultWidth * scale), (int)(DefaultHeight * scale));
    }

    private bool HasFlag(SDL_WindowFlags flag) => (SDL_GetWindowFlags(Handle) & flag) != 0;
}
