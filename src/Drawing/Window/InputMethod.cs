using Engine;
using SDL;
using Tmds.DBus.Protocol;
using static SDL.SDL3;

namespace Drawing;

/// <summary>Turns on the system's input method while the player is typing, and tells it where the text field is.</summary>
internal sealed unsafe class InputMethod : IDisposable
{
    /// <summary>The height of an input method's list of characters in pixels, with text of normal size.</summary>
    private const int ListHeight = 72;

    private readonly World world;
    private readonly GlWindow window;
    private readonly DesktopInputMethod? desktop;
    private readonly X11Keyboard? keys;
    private InputField? activeField;
    private bool isActive;
    private SDL_Rect place;

    public InputMethod(World world, GlWindow window)
    {
        (this.world, this.window) = (world, window);
        if (window.IsX11 && InputMethodDialect.FindSupported() is { Length: > 0 } dialects)
        {
            desktop = new DesktopInputMethod(DBusAddress.Session!, dialects, WindowInput.QueueInput, WindowInput.QueueInput);
            keys = new X11Keyboard();
        }
        // On Windows, the input method is on at first. Start and stop text input once to turn it off.
        SDL_StartTextInput(window.Handle);
        SDL_StopTextInput(window.Handle);
    }

    /// <summary>Passes a key to the input method. Returns whether the input method uses it.</summary>
    public bool TryHandleKey(in SDL_KeyboardEvent key) =>
        keys?.TakeKeyStroke(key) is { } stroke && (activeField is not null || !stroke.IsDown) && desktop!.TryHandleKey(stroke);

    /// <summary>Must be called after each frame of the world.</summary>
    public void Update()
    {
        var field = world.Input.Focus as InputField;
        if (field != activeField)
        {
            if (activeField is not null) SDL_StopTextInput(window.Handle);
            if (field is not null) SDL_StartTextInput(window.Handle);
            // Discard unfinished text, because the previous text field has already handled it.
            desktop?.DiscardUnfinishedText();
            world.Input.Frame.Composition = "";
            activeField = field;
        }
        if (field is not null) ReportCaretPosition(field);
        // Keep the input method active until all keys are released, because it must receive these releases too.
        isActive = field is not null || isActive && world.Input.IsAnyKeyDown;
        desktop?.Update(isActive && window.IsFocused ? ToScreenPosition(place) : null);
    }

    public void Dispose()
    {
        keys?.Dispose();
        desktop?.Dispose();
    }

    private void ReportCaretPosition(InputField field)
    {
        var (low, high) = field.CaretBox;
        var (from, to) = (world.Surface.ToWindow(low) / window.Density, world.Surface.ToWindow(high) / window.Density);
        var now = new SDL_Rect { x = (int)from.X, y = (int)to.Y, w = (int)(to.X - from.X), h = (int)(from.Y - to.Y) };
        // If there isn't enough room below the caret, report a higher position. Otherwise, the input method's list of characters would
        // cover the text field.
        var room = (int)(ListHeight * window.TextScale);
        if (window.IsX11 && desktop is null && window.GetScreenSpaceBelow(now.y + now.h) < room) (now.y, now.h) = (now.y - room, 0);
        if (now.Equals(place)) return;
        place = now;
        SDL_SetTextInputArea(window.Handle, &now, 0);
    }

    private SDL_Rect ToScreenPosition(SDL_Rect area)
    {
        int left, top;
        SDL_GetWindowPosition(window.Handle, &left, &top);
        return area with { x = area.x + left, y = area.y + top };
    }
}
