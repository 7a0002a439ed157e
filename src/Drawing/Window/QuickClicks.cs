using System.Runtime.InteropServices;
using Raylib_cs;

namespace Drawing;

/// <summary>
/// Notices clicks that begin and end between two frames, as a tap on some touchpads does, and on a slow machine many a click.
/// The window library only tells how the buttons stand now.
/// </summary>
internal sealed unsafe partial class QuickClicks : IDisposable
{
    private const int GenericEvent = 35, RawPress = 15, AllPointers = 1;

    private readonly nint display;
    private readonly List<MouseButton> pressed = [];

    public QuickClicks()
    {
        if (!OperatingSystem.IsLinux() || !NativeLibrary.TryLoad("libXi.so.6", out _)) return;
        display = Desktop.OpenDisplay(0);
        var (major, minor) = (2, 2);
        if (display == 0 || QueryVersion(display, ref major, ref minor) != 0) return;
        var kinds = 1 << RawPress;
        SelectEvents(display, RootWindow(display), new EventMask(AllPointers, sizeof(int), &kinds), 1);
    }

    /// <summary>The buttons that were pressed over the window since the last call.</summary>
    public List<MouseButton> Take()
    {
        pressed.Clear();
        if (OperatingSystem.IsWindows())
        {
            // The lowest bit tells of a press since the last question.
            if ((AsyncKeyState(1) & 1) != 0) pressed.Add(MouseButton.Left);
            if ((AsyncKeyState(2) & 1) != 0) pressed.Add(MouseButton.Right);
        }
        while (display != 0 && Pending(display) > 0)
        {
            Event next;
            NextEvent(display, &next);
            if (next.Type != GenericEvent || !GetEventData(display, &next)) continue;
            // Higher numbers are turns of the wheel.
            if (next.Data->Button <= 3) pressed.Add(next.Data->Button switch { 1 => MouseButton.Left, 2 => MouseButton.Middle, _ => MouseButton.Right });
            FreeEventData(display, &next);
        }
        // Those over other windows are told as well.
        if (!Raylib.IsCursorOnScreen()) pressed.Clear();
        return pressed;
    }

    public void Dispose()
    {
        if (display != 0) _ = Desktop.CloseDisplay(display);
    }

    [LibraryImport("user32.dll", EntryPoint = "GetAsyncKeyState")]
    private static partial short AsyncKeyState(int key);

    [LibraryImport("libX11.so.6", EntryPoint = "XDefaultRootWindow")]
    private static partial nint RootWindow(nint display);

    [LibraryImport("libX11.so.6", EntryPoint = "XPending")]
    private static partial int Pending(nint display);

    [LibraryImport("libX11.so.6", EntryPoint = "XNextEvent")]
    private static partial void NextEvent(nint display, Event* into);

    [LibraryImport("libX11.so.6", EntryPoint = "XGetEventData")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool GetEventData(nint display, Event* of);

    [LibraryImport("libX11.so.6", EntryPoint = "XFreeEventData")]
    private static partial void FreeEventData(nint display, Event* of);

    [LibraryImport("libXi.so.6", EntryPoint = "XIQueryVersion")]
    private static partial int QueryVersion(nint display, ref int major, ref int minor);

    [LibraryImport("libXi.so.6", EntryPoint = "XISelectEvents")]
    private static partial void SelectEvents(nint display, nint window, in EventMask wanted, int count);

    private readonly struct EventMask(int device, int length, int* kinds)
    {
        public readonly int Device = device, Length = length;
        public readonly int* Kinds = kinds;
    }

    [StructLayout(LayoutKind.Explicit, Size = 192)]
    private struct Event
    {
        [FieldOffset(0)] public int Type;
        [FieldOffset(48)] public Press* Data;
    }

    [StructLayout(LayoutKind.Explicit)]
    private struct Press
    {
        [FieldOffset(56)] public int Button;
    }
}
