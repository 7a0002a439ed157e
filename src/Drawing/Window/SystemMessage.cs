using System.ComponentModel;
using System.Diagnostics;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Drawing;

/// <summary>A box of the system itself, for when the game has no window to speak in.</summary>
public static unsafe partial class SystemMessage
{
    private const uint ErrorSign = 0x10;

    /// <summary>Returns once the player has read it, or at once where there is no screen.</summary>
    public static void Show(string title, string text)
    {
        // Windows needs none of the game's own files for it: they may be what is missing.
        if (OperatingSystem.IsWindows()) _ = ShowBox(0, text, title, ErrorSign);
        // Most Linux desktops have one or the other.
        else if (!HasShown(title, text) && !HasRun("zenity", "--error", "--no-markup", "--title", title, "--text", text))
            HasRun("kdialog", "--title", title, "--error", text);
    }

    private static bool HasShown(string title, string text)
    {
        try
        {
            // On Linux the library draws the box with another one, and never looks whether that is there.
            return SDL_WasInit(SDL_InitFlags.SDL_INIT_VIDEO) != 0
                && (!OperatingSystem.IsLinux() || NativeLibrary.TryLoad("libXrandr.so.2", out _))
                && SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, title, text, null);
        }
        catch (DllNotFoundException)
        {
            // An old system lacks what the library needs itself.
            return false;
        }
    }

    private static bool HasRun(string name, params string[] arguments)
    {
        try
        {
            using var speaker = Process.Start(name, arguments);
            speaker.WaitForExit();
            return true;
        }
        catch (Win32Exception)
        {
            return false;
        }
    }

    [LibraryImport("user32.dll", EntryPoint = "MessageBoxW", StringMarshalling = StringMarshalling.Utf16)]
    private static partial int ShowBox(nint window, string text, string title, uint kind);
}
