using System.ComponentModel;
using System.Diagnostics;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Drawing;

/// <summary>Shows error messages in a message box of the operating system, in case the game can't open a window.</summary>
public static unsafe partial class SystemMessage
{
    private const uint ErrorIcon = 0x10;

    /// <summary>Shows an error message, and waits until the player has closed it. Returns immediately if there is no screen.</summary>
    public static void Show(string title, string text)
    {
        // Don't use SDL on Windows, because its file may be missing.
        if (OperatingSystem.IsWindows()) _ = ShowBox(0, text, title, ErrorIcon);
        // Most Linux desktops have either zenity or kdialog.
        else if (!TryShowWithSdl(title, text) && !TryRunProgram("zenity", "--error", "--no-markup", "--title", title, "--text", text))
            TryRunProgram("kdialog", "--title", title, "--error", text);
    }

    private static bool TryShowWithSdl(string title, string text)
    {
        try
        {
            // On Linux, SDL needs another library to show a message box, but doesn't check whether it is installed.
            return SDL_WasInit(SDL_InitFlags.SDL_INIT_VIDEO) != 0
                && (!OperatingSystem.IsLinux() || NativeLibrary.TryLoad("libXrandr.so.2", out _))
                && SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, title, text, null);
        }
        catch (DllNotFoundException)
        {
            // SDL needs a library that is missing on old systems.
            return false;
        }
    }

    private static bool TryRunProgram(string name, params string[] arguments)
    {
        try
        {
            using var process = Process.Start(name, arguments);
            process.WaitForExit();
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
