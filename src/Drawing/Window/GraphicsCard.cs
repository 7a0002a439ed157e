using System.Runtime.InteropServices;

namespace Drawing;

/// <summary>What draws the pictures: a card, or the processor in its place.</summary>
internal static partial class GraphicsCard
{
    private const int Renderer = 0x1F01;
    private const int TrimThreshold = -1;

    /// <summary>Whether the processor draws, for want of a card; there must be a window.</summary>
    public static bool IsMissing()
    {
        var name = Name();
        string[] software = ["llvmpipe", "softpipe", "swrast", "SwiftShader", "GDI Generic", "Basic Render"];
        return software.Any(known => name.Contains(known, StringComparison.OrdinalIgnoreCase));
    }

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

    private static string Name()
    {
        try
        {
            return Marshal.PtrToStringUTF8(OperatingSystem.IsWindows() ? GetWindowsString(Renderer) : GetString(Renderer)) ?? "";
        }
        catch (Exception failure) when (failure is DllNotFoundException or EntryPointNotFoundException)
        {
            return "";
        }
    }

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetHeapOption(int option, int value);

    [LibraryImport("libGL.so.1", EntryPoint = "glGetString")]
    private static partial nint GetString(int name);

    [LibraryImport("opengl32.dll", EntryPoint = "glGetString")]
    private static partial nint GetWindowsString(int name);
}
