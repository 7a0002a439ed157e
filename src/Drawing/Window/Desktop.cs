using System.Runtime.InteropServices;

namespace Drawing;

/// <summary>What a window needs of the system. The window library takes it for granted and crashes without it.</summary>
internal static partial class Desktop
{
    /// <exception cref="InvalidOperationException">What is missing, for the player to read.</exception>
    public static void Check()
    {
        if (!OperatingSystem.IsLinux()) return;
        if (!NativeLibrary.TryLoad("libX11.so.6", out _)) throw new InvalidOperationException("No window can open: libX11 is missing (Debian: libx11-6).");
        var display = OpenDisplay(0);
        if (display == 0)
        {
            var name = Environment.GetEnvironmentVariable("DISPLAY");
            throw new InvalidOperationException(string.IsNullOrEmpty(name)
                ? "No window can open: there is no screen. Start the game on a desktop, or under \"xvfb-run -a\"."
                : $"No window can open: the screen \"{name}\" doesn't answer.");
        }
        var hasGlx = QueryExtension(display, "GLX", out _, out _, out _);
        _ = CloseDisplay(display);
        if (!hasGlx || !NativeLibrary.TryLoad("libGL.so.1", out _))
            throw new InvalidOperationException("No window can open: OpenGL is missing (Debian: libgl1 libgl1-mesa-dri libglx-mesa0).");
    }

    [LibraryImport("libX11.so.6", EntryPoint = "XOpenDisplay")]
    private static partial nint OpenDisplay(nint name);

    [LibraryImport("libX11.so.6", EntryPoint = "XCloseDisplay")]
    private static partial int CloseDisplay(nint display);

    [LibraryImport("libX11.so.6", EntryPoint = "XQueryExtension", StringMarshalling = StringMarshalling.Utf8)]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool QueryExtension(nint display, string name, out int opcode, out int firstEvent, out int firstError);
}
