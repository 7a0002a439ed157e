using System.Runtime.InteropServices;

namespace Drawing;

/// <summary>What draws the pictures: a card, or the processor in its place.</summary>
internal static partial class GraphicsCard
{
    private const int Renderer = 0x1F01;

    /// <summary>The quality that suits what draws; there must be a window.</summary>
    public static int SuitableQuality()
    {
        var name = Name();
        string[] software = ["llvmpipe", "softpipe", "swrast", "SwiftShader", "GDI Generic", "Basic Render"];
        return software.Any(known => name.Contains(known, StringComparison.OrdinalIgnoreCase)) ? 0 : QualityLevel.Usual;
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

    [LibraryImport("libGL.so.1", EntryPoint = "glGetString")]
    private static partial nint GetString(int name);

    [LibraryImport("opengl32.dll", EntryPoint = "glGetString")]
    private static partial nint GetWindowsString(int name);
}
