using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Drawing;

/// <summary>
/// Listens while a window opens. Where the graphics driver refuses, the window library tells of it and then crashes: the
/// program ends before that, with a word for the player.
/// </summary>
internal sealed unsafe class WindowWatch : IDisposable
{
    /// <summary>No OpenGL, none that is new enough, or no picture format that fits.</summary>
    private static readonly string[] Refusals = ["GLFW: Error: 65542 ", "GLFW: Error: 65543 ", "GLFW: Error: 65545 "];

    public WindowWatch() => Raylib.SetTraceLogCallback(&Hear);

    public void Dispose() => Raylib.SetTraceLogCallback(null);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Hear(int level, sbyte* text, sbyte* values)
    {
        var line = Logging.GetLogMessage((nint)text, (nint)values);
        Console.Error.WriteLine(line);
        if (!Array.Exists(Refusals, line.StartsWith)) return;
        Console.Error.WriteLine("No window can open: the graphics driver has no OpenGL 3.3 (Debian: libgl1-mesa-dri).");
        Environment.Exit(1);
    }
}
