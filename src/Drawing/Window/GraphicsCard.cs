using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Drawing;

/// <summary>What draws the pictures: a card, or the processor in its place.</summary>
internal static unsafe partial class GraphicsCard
{
    private const int Renderer = 0x1F01;
    private const int TrimThreshold = -1;

    // Keeps the question from being asked before there is a window.
    static GraphicsCard()
    {
    }

    /// <summary>Whether the processor draws, for want of a card; there must be a window.</summary>
    public static bool IsMissing { get; } = FindNone();

    /// <summary>
    /// Lets the driver keep the memory that it works with. When the processor draws, it takes megabytes for each draw call and
    /// gives them back, and the system clears them anew each time: half of what a picture with many see-through things costs.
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
            // Another C library, with a heap of its own kind.
        }
    }

    private static bool FindNone()
    {
        var ask = (delegate* unmanaged<int, nint>)SDL_GL_GetProcAddress("glGetString"u8);
        var name = Marshal.PtrToStringUTF8(ask(Renderer)) ?? "";
        string[] software = ["llvmpipe", "softpipe", "swrast", "SwiftShader", "GDI Generic", "Basic Render"];
        return software.Any(known => name.Contains(known, StringComparison.OrdinalIgnoreCase));
    }

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetHeapOption(int option, int value);
}
