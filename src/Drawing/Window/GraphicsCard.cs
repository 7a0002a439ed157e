using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Drawing;

/// <summary>Finds out whether the game is drawn by a graphics card or by the processor.</summary>
internal static unsafe partial class GraphicsCard
{
    private const int Renderer = 0x1F01;
    private const int TrimThreshold = -1;

    // Without a static constructor, .NET could check for a graphics card before a window is open.
    static GraphicsCard()
    {
    }

    /// <summary>
    /// Whether there is no graphics card, so that the processor draws the game. It can only be read after a window has opened.
    /// </summary>
    public static bool IsMissing { get; } = DetectSoftwareRenderer();

    /// <summary>
    /// Makes the program keep freed memory. Without a graphics card, requesting it again can take half of the drawing time.
    /// </summary>
    public static void KeepMemory()
    {
        if (!OperatingSystem.IsLinux()) return;
        try
        {
            _ = SetHeapOption(TrimThreshold, 256 << 20);
        }
        catch (EntryPointNotFoundException)
        {
            // Some systems have a C library without this option.
        }
    }

    private static bool DetectSoftwareRenderer()
    {
        var getString = (delegate* unmanaged<int, nint>)SDL_GL_GetProcAddress("glGetString"u8);
        var name = Marshal.PtrToStringUTF8(getString(Renderer)) ?? "";
        string[] software = ["llvmpipe", "softpipe", "swrast", "SwiftShader", "GDI Generic", "Basic Render"];
        return software.Any(known => name.Contains(known, StringComparison.OrdinalIgnoreCase));
    }

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetHeapOption(int option, int value);
}
