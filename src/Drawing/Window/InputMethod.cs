using Engine;
using SDL;
using Tmds.DBus.Protocol;
using static SDL.SDL3;

namespace Drawing;

/// <summary>Turns the system's input method on while a text field has the keys, and shows it where the field writes.</summary>
internal sealed unsafe class InputMethod : IDisposable
{
    /// <summary>What a row of characters to choose from takes, with the pinyin above it, where letters are of the usual size.</summary>
    private const int ListHeight = 72;

    private readonly World world;
    private readonly GlWindow window;
    private readonly DesktopInputMethod? desktop;
    private readonly X11Keyboard? keys;
    private InputField? served;
    private bool isThere;
    private SDL_Rect place;

    public InputMethod(World world, GlWindow window)
    {
        (this.world, this.window) = (world, window);
        if (window.IsX11 && InputMethodDialect.Find() is { Length: > 0 } dialects)
        {
            desktop = new DesktopInputMethod(DBusAddress.Session!, dialects, WindowInput.Tell, WindowInput.Tell);
            keys = new X11Keyboard();
        }
        // Windows begins with it on.
        SDL_StartTextInput(window.Handle);
        SDL_StopTextInput(window.Handle);
    }

    /// <summary>Shows it a key whose turn has come.</summary>
    /// <returns>Whether it keeps the key to itself.</returns>
    public bool Takes(in SDL_KeyboardEvent key) =>
        keys?.Find(key) is { } stroke && (served is not null || !stroke.IsDown) && desktop!.Take(stroke);

    /// <summary>Called after each frame of the world.</summary>
    public void Follow()
    {
        var field = world.Input.Focus as InputField;
        if (field != served)
        {
            if (served is not null) SDL_StopTextInput(window.Handle);
            if (field is not null) SDL_StartTextInput(window.Handle);
            // What was begun there is its own to keep or to drop.
            desktop?.Reset();
            world.Input.Frame.Composition = "";
            served = field;
        }
        if (field is not null) Place(field);
        // It has to see how the keys that ended the text are let go: else it takes the next word's first letter for one of them.
        isThere = field is not null || isThere && world.Input.IsAnyKeyDown;
        desktop?.Follow(isThere && window.IsFocused ? OnScreen(place) : null);
    }

    public void Dispose()
    {
        keys?.Dispose();
        desktop?.Dispose();
    }

    private void Place(InputField field)
    {
        var (low, high) = field.CaretBox;
        var (from, to) = (world.Surface.ToWindow(low) / window.Density, world.Surface.ToWindow(high) / window.Density);
        var now = new SDL_Rect { x = (int)from.X, y = (int)to.Y, w = (int)(to.X - from.X), h = (int)(from.Y - to.Y) };
        // The window library tells it a point alone under X11, the lower end: it would lay a list that has no room below over the field.
        var room = (int)(ListHeight * window.LetterScale);
        if (window.IsX11 && desktop is null && window.RoomBelow(now.y + now.h) < room) (now.y, now.h) = (now.y - room, 0);
        if (now.Equals(place)) return;
        place = now;
        SDL_SetTextInputArea(window.Handle, &now, 0);
    }

    private SDL_Rect OnScreen(SDL_Rect area)
    {
        int left, top;
        SDL_GetWindowPosition(window.Handle, &left, &top);
        return area with { x = area.x + left, y = area.y + top };
    }
}
