using System.Runtime.InteropServices;

namespace Drawing;

/// <summary>
/// What a window needs of the system. The window library takes it for granted and crashes without it. To be held until the
/// window is open: a screen that loses its last program begins anew, and answers nobody meanwhile.
/// </summary>
internal sealed partial class Desktop : IDisposable
{
    private readonly nint display;

    /// <exception cref="InvalidOperationException">What is missing, for the player to read.</exception>
    public Desktop()
    {
        if (!OperatingSystem.IsLinux()) return;
        if (!NativeLibrary.TryLoad("libX11.so.6", out _)) throw new InvalidOperationException("No window can open: libX11 is missing (Debian: libx11-6).");
        if (!NativeLibrary.TryLoad("libfontconfig.so.1", out _)) throw new InvalidOperationException("No window can open: libfontconfig is missing (Debian: libfontconfig1).");
        display = OpenDisplay(0);
        if (display == 0)
        {
            var name = Environment.GetEnvironmentVariable("DISPLAY");
            throw new InvalidOperationException(string.IsNullOrEmpty(name)
                ? "No window can open: there is no screen. Start the game on a desktop, or under \"xvfb-run -a\"."
                : $"No window can open: the screen \"{name}\" doesn't answer.");
        }
        if (QueryExtension(display, "GLX", out _, out _, out _) && NativeLibrary.TryLoad("libGL.so.1", out _)) return;
        Dispose();
        throw new InvalidOperationException("No window can open: OpenGL is missing (Debian: libgl1 libgl1-mesa-dri libglx-mesa0).");
    }

    public void Dispose()
    {
        if (display != 0) _ = CloseDisplay(display);
    }

    [LibraryImport("libX11.so.6", EntryPoint = "XOpenDisplay")]
    internal static partial nint OpenDisplay(nint name);

    [LibraryImport("libX11.so.6", EntryPoint = "XCloseDisplay")]
    internal static partial int CloseDisplay(nint display);

    [LibraryImport("libX11.so.6", EntryPoint = "XQueryExtension", StringMarshalling = StringMarshalling.Utf8)]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool QueryExtension(nint display, string name, out int opcode, out int firstEvent, out int firstError);
}
