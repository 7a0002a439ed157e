using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Drawing;

/// <summary>Records key events under X11 before SDL handles them, because SDL leaves out some of their data.</summary>
internal sealed unsafe partial class X11Keyboard : IDisposable
{
    private const int KeyPress = 2, KeyRelease = 3;

    private readonly GCHandle self;
    private readonly List<KeyStroke> strokes = [];

    public X11Keyboard()
    {
        self = GCHandle.Alloc(this);
        SDL_SetX11EventHook(&Pass, GCHandle.ToIntPtr(self));
    }

    /// <summary>Returns whether a window has the keyboard focus right now. SDL only knows this 0.2 seconds later.</summary>
    public static bool HasKeyboardFocus(SDL_Window* window)
    {
        var about = SDL_GetWindowProperties(window);
        nuint focus;
        int fallback;
        GetFocus(SDL_GetPointerProperty(about, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0), &focus, &fallback);
        return focus == (nuint)SDL_GetNumberProperty(about, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0);
    }

    /// <summary>Returns the name of a key, such as "a" or "Return".</summary>
    public static string? GetKeyName(KeyStroke stroke) => Marshal.PtrToStringUTF8(GetKeyName(stroke.Symbol));

    /// <summary>
    /// Returns the recorded key event that belongs to an event from SDL. Earlier ones are removed, because SDL has ignored them.
    /// </summary>
    public KeyStroke? TakeKeyStroke(SDL_KeyboardEvent key)
    {
        var at = strokes.FindIndex(stroke => stroke.Code == key.raw && stroke.IsDown == key.down);
        if (at < 0) return null;
        var found = strokes[at];
        strokes.RemoveRange(0, at + 1);
        return found;
    }

    public void Dispose()
    {
        SDL_SetX11EventHook(null, 0);
        self.Free();
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool Pass(nint keyboardHandle, nint eventPointer)
    {
        var key = (XKeyEvent*)eventPointer;
        if (key->Type is not (KeyPress or KeyRelease)) return true;
        nuint symbol;
        LookUp(key, null, 0, &symbol, null);
        ((X11Keyboard)GCHandle.FromIntPtr(keyboardHandle).Target!).strokes.Add(
            new KeyStroke((uint)symbol, key->Code, key->Modifiers, (uint)key->Time, key->Type == KeyPress));
        return true;
    }

    [LibraryImport("libX11.so.6", EntryPoint = "XLookupString")]
    private static partial int LookUp(XKeyEvent* key, byte* text, int room, nuint* symbol, void* composing);

    [LibraryImport("libX11.so.6", EntryPoint = "XKeysymToString")]
    private static partial nint GetKeyName(nuint symbol);

    [LibraryImport("libX11.so.6", EntryPoint = "XGetInputFocus")]
    private static partial int GetFocus(nint display, nuint* window, int* fallback);

    [StructLayout(LayoutKind.Sequential)]
    private struct XKeyEvent
    {
        public int Type;
        public nuint Serial;
        public int IsSent;
        public nint Display;
        public nuint Window, Root, Below, Time;
        public int X, Y, ScreenX, ScreenY;
        public uint Modifiers, Code;
        public int IsSameScreen;
    }
}
