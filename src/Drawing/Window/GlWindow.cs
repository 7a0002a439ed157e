using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Drawing;

/// <summary>A window of the system with OpenGL in it. It opens unseen.</summary>
internal sealed unsafe partial class GlWindow : IDisposable
{
    private const int UsualWidth = 1280, UsualHeight = 720;

    /// <summary>What a title and its edge take, on a screen of usual letters.</summary>
    private const int TitleHeight = 48;

    private SDL_GLContextState* context;

    private GlWindow(bool hasDepth, SDL_Window* handle)
    {
        HasDepth = hasDepth;
        Handle = handle;
        context = handle is null ? null : SDL_GL_CreateContext(handle);
    }

    public SDL_Window* Handle { get; }

    /// <summary>Solid things can be drawn into it; else only pictures.</summary>
    public bool HasDepth { get; }

    public bool IsFocused => Has(SDL_WindowFlags.SDL_WINDOW_INPUT_FOCUS);

    public bool IsMinimized => Has(SDL_WindowFlags.SDL_WINDOW_MINIMIZED);

    public bool IsX11 { get; } = SDL_GetCurrentVideoDriver() == "x11";

    /// <summary>How much larger than usual the player's system writes.</summary>
    public float LetterScale => MathF.Max(SDL_GetWindowDisplayScale(Handle), 1);

    /// <summary>Pictures a second of the screen that the window is on; 0 for one that doesn't tell.</summary>
    public int RefreshRate
    {
        get
        {
            var mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(Handle));
            return mode is null ? 0 : (int)MathF.Round(mode->refresh_rate);
        }
    }

    /// <summary>How many of the screen's pixels make one of those in which the system tells places in the window.</summary>
    public float Density => SDL_GetWindowPixelDensity(Handle);

    /// <summary>In the screen's pixels.</summary>
    public (int Width, int Height) Size
    {
        get
        {
            int width, height;
            SDL_GetWindowSizeInPixels(Handle, &width, &height);
            return (width, height);
        }
    }

    /// <exception cref="InvalidOperationException">What is missing, for the player to read.</exception>
    public static GlWindow Open(WindowSettings settings)
    {
        Begin();
        // Wayland's bars show it as the program's name; others have the title.
        if (SDL_GetCurrentVideoDriver() == "wayland") SDL_SetHint(SDL_HINT_APP_ID, settings.Title);
        var window = Make(settings);
        if (window.context is not null) return window;
        var reason = SDL_GetError();
        window.Dispose();
        var advice = OperatingSystem.IsLinux() ? "，或者安装缺少的软件包（Debian：libgl1 libgl1-mesa-dri libglx-mesa0）"
            : OperatingSystem.IsWindows() ? "，或者在微软应用商店搜索并安装 OpenGL Compatibility Pack"
            : "";
        throw new InvalidOperationException($"打不开游戏窗口：显卡驱动不支持 OpenGL 3.3。\n请更新显卡驱动{advice}。\n（{reason}）");
    }

    /// <summary>The same window with smoothed edges, where the driver offers them.</summary>
    public GlWindow Smoothed(WindowSettings settings) => OrBetter(Make(settings, isSmooth: true));

    /// <summary>The same window for pictures alone, where the driver offers it.</summary>
    public GlWindow Flat(WindowSettings settings) => OrBetter(Make(settings, hasDepth: false));

    private GlWindow OrBetter(GlWindow window)
    {
        var (best, other) = window.context is null ? (this, window) : (window, this);
        other.Dispose();
        return best;
    }

    /// <summary>The same window with nothing drawn yet, as new.</summary>
    public GlWindow Cleared()
    {
        SDL_GL_DestroyContext(context);
        context = SDL_GL_CreateContext(Handle);
        return this;
    }

    /// <summary>Lets OpenGL draw into this window.</summary>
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

    /// <summary>How much of the screen lies below a height in the window.</summary>
    public int RoomBelow(int height)
    {
        SDL_Rect screen;
        int left, top;
        SDL_GetDisplayBounds(SDL_GetDisplayForWindow(Handle), &screen);
        SDL_GetWindowPosition(Handle, &left, &top);
        return screen.y + screen.h - top - height;
    }

    public void Hide() => SDL_HideWindow(Handle);

    /// <summary>Puts it before the player, wherever it was.</summary>
    public void Raise()
    {
        if (IsMinimized) SDL_RestoreWindow(Handle);
        SDL_RaiseWindow(Handle);
    }

    public bool IsFullScreen => Has(SDL_WindowFlags.SDL_WINDOW_FULLSCREEN);

    public void ToggleFullScreen() => SDL_SetWindowFullscreen(Handle, !IsFullScreen);

    public void Dispose()
    {
        if (context is not null) SDL_GL_DestroyContext(context);
        if (Handle is not null) SDL_DestroyWindow(Handle);
    }

    /// <summary>Never ended: a virtual screen that loses its last program begins anew, and answers nobody meanwhile.</summary>
    private static void Begin()
    {
        // Fields show what is being composed; the list of characters is the input method's own.
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition"u8);
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"u8);
        // Fingers are told by themselves: as a mouse there would be only one.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"u8);
        // Two who share a mouse play side by side: the click that comes over to a window counts there.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"u8);
        // The rest of the desktop keeps its looks and its rest.
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1"u8);
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"u8);
        SDL_SetHint(SDL_HINT_APP_ID, AppDomain.CurrentDomain.FriendlyName);
        if (OperatingSystem.IsLinux()) SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11,wayland"u8);
        // Once is enough, and another thread may just be beginning or ending the library's sound.
        if (SDL_WasInit(SDL_InitFlags.SDL_INIT_VIDEO) != 0 || BeginVideo()) return;
        var screen = Environment.GetEnvironmentVariable("DISPLAY");
        throw new InvalidOperationException(string.IsNullOrEmpty(screen)
            ? "打不开游戏窗口：没有屏幕。请在桌面上打开游戏，或者用 xvfb-run -a。"
            : $"打不开游戏窗口：屏幕 {screen} 没有回应。（{SDL_GetError()}）");
    }

    private static bool BeginVideo()
    {
        if (InputMethodDialect.Find().Length == 0) return SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
        // The library's own way to an input method takes the game along when that ends. It is chosen at this moment.
        const string Choice = InputMethodDialect.Choice;
        SDL_setenv_unsafe(Choice, "@im=none", 1);
        var hasBegun = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
        if (Environment.GetEnvironmentVariable(Choice) is { } choice) SDL_setenv_unsafe(Choice, choice, 1);
        else SDL_unsetenv_unsafe(Choice);
        return hasBegun;
    }

    private static GlWindow Make(WindowSettings settings, bool isSmooth = false, bool hasDepth = true)
    {
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, hasDepth ? 24 : 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, hasDepth ? 8 : 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_MULTISAMPLEBUFFERS, isSmooth ? 1 : 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_MULTISAMPLESAMPLES, isSmooth ? 4 : 0);
        var (width, height) = settings.Size is { } pixels ? InWindow(pixels) : Fitting();
        var isX11 = SDL_GetCurrentVideoDriver() == "x11";
        // Where the driver is missing, the screen's answer to a first try would end the game without a word.
        var handler = isX11 ? XSetErrorHandler(&PassOver) : 0;
        var window = new GlWindow(hasDepth, SDL_CreateWindow(settings.Title, width, height,
            SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_HIDDEN | SDL_WindowFlags.SDL_WINDOW_RESIZABLE
            | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY));
        if (isX11) XSetErrorHandler((delegate* unmanaged<nint, nint, int>)handler);
        return window;
    }

    [UnmanagedCallersOnly]
    private static int PassOver(nint display, nint error) => 0;

    [LibraryImport("libX11.so.6")]
    private static partial nint XSetErrorHandler(delegate* unmanaged<nint, nint, int> handler);

    /// <summary>A size in the screen's pixels, as the system counts it.</summary>
    private static (int Width, int Height) InWindow((int Width, int Height) pixels)
    {
        var density = SDL_GetDesktopDisplayMode(SDL_GetPrimaryDisplay())->pixel_density;
        return ((int)MathF.Round(pixels.Width / density), (int)MathF.Round(pixels.Height / density));
    }

    /// <summary>As large as letters on this screen ask for, as far as there is room.</summary>
    private static (int Width, int Height) Fitting()
    {
        var screen = SDL_GetPrimaryDisplay();
        var letters = MathF.Max(SDL_GetDisplayContentScale(screen), 1);
        SDL_Rect free;
        if (!SDL_GetDisplayUsableBounds(screen, &free)) return (UsualWidth, UsualHeight);
        var scale = MathF.Min(letters, MathF.Min(free.w / (float)UsualWidth, (free.h - TitleHeight * letters) / UsualHeight));
        return ((int)(UsualWidth * scale), (int)(UsualHeight * scale));
    }

    private bool Has(SDL_WindowFlags flag) => (SDL_GetWindowFlags(Handle) & flag) != 0;
}
