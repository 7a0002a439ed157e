using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;
using Engine;
using SDL;
using static SDL.SDL3;

namespace Drawing;

/// <summary>Takes what happens to the window: mouse, fingers, keys and text.</summary>
internal sealed unsafe class WindowInput(World world, GlWindow window)
{
    /// <summary>
    /// Some window managers hold a click back for a moment, and then it comes twice, at the same place. No hand is so quick; but what is
    /// clicked during a slow frame comes all at once.
    /// </summary>
    private const ulong Echo = 20 * SDL_NS_PER_MS;
    private const float EchoDistance = 20;

    private static readonly Dictionary<SDL_Scancode, Key> Keys = Map();

    private readonly StringBuilder text = new();
    private readonly List<Key> released = [];
    private (ulong Time, Vector2 Place) lastClick;
    private Vector2 mouse;

    /// <summary>The player has just asked the window to close.</summary>
    public bool IsClosing { get; private set; }

    public void Read(InputFrame frame)
    {
        foreach (var key in released) frame.Keys.Remove(key);
        released.Clear();
        frame.Strokes.Clear();
        frame.Wheel = 0;
        text.Clear();
        IsClosing = false;
        SDL_PumpEvents();
        SDL_Event next;
        // A button's turn ends the frame's events: a quick click is seen, and where it was, however slow the frames. So does an edit
        // after which more is written.
        while (Look(&next, SDL_EventAction.SDL_PEEKEVENT) && !(IsWriting(next, frame) && frame.Strokes.Exists(key => IsEdit(key, frame))))
        {
            Look(&next, SDL_EventAction.SDL_GETEVENT);
            if (Take(next, frame)) break;
        }
        frame.Pointer = world.Surface.FromWindow(mouse * window.Density);
        frame.Text = text.Length == 0 ? "" : text.ToString();
    }

    /// <summary>
    /// Text from an input method, done or still being composed. It takes its turn among the window's events: it comes of the keys before
    /// it, and not of those behind.
    /// </summary>
    public static void Tell(string text, bool isDone)
    {
        var told = GCHandle.ToIntPtr(GCHandle.Alloc((text, isDone)));
        var news = new SDL_Event { user = new SDL_UserEvent { type = (uint)SDL_EventType.SDL_EVENT_USER, data1 = told } };
        SDL_PushEvent(&news);
    }

    /// <summary>A key that an input method has kept and doesn't want after all. It takes its turn as its text does.</summary>
    public static void Tell(KeyStroke stroke)
    {
        var key = new SDL_KeyboardEvent { scancode = SDL_GetScancodeFromName(X11Keyboard.NameOf(stroke)) };
        foreach (var type in (ReadOnlySpan<SDL_EventType>)[SDL_EventType.SDL_EVENT_KEY_DOWN, SDL_EventType.SDL_EVENT_KEY_UP])
        {
            var news = new SDL_Event { key = key with { type = type } };
            SDL_PushEvent(&news);
        }
        if (stroke.Letter is { } letter) Tell($"{letter}", true);
    }

    /// <returns>Whether there is an event.</returns>
    private static bool Look(SDL_Event* next, SDL_EventAction action) =>
        SDL_PeepEvents(next, 1, action, (uint)SDL_EventType.SDL_EVENT_FIRST, (uint)SDL_EventType.SDL_EVENT_LAST) == 1;

    private static bool IsWriting(in SDL_Event news, InputFrame frame) =>
        news.Type is SDL_EventType.SDL_EVENT_TEXT_INPUT or SDL_EventType.SDL_EVENT_USER
        || news.Type == SDL_EventType.SDL_EVENT_KEY_DOWN && news.key.scancode == SDL_Scancode.SDL_SCANCODE_V && frame.Keys.Contains(Key.Control);

    /// <summary>A key that changes a text or the place in it without writing.</summary>
    private static bool IsEdit(Key key, InputFrame frame) =>
        key is >= Key.Enter and <= Key.End || key is Key.A or Key.X && frame.Keys.Contains(Key.Control);

    /// <returns>Whether a mouse button has gone down or up.</returns>
    private bool Take(in SDL_Event news, InputFrame frame)
    {
        switch (news.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED: IsClosing = true; break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION: Point(frame, news.motion.which, news.motion.x, news.motion.y); break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL: frame.Wheel += news.wheel.y; break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                Point(frame, news.button.which, news.button.x, news.button.y);
                if (!news.button.down) lastClick = (news.button.timestamp, mouse);
                else if (news.button.timestamp < lastClick.Time + Echo && Vector2.Distance(mouse, lastClick.Place) < EchoDistance) break;
                return Press(frame, news.button.Button, news.button.down);
            case SDL_EventType.SDL_EVENT_KEY_DOWN when frame.Composition.Length == 0 && Keys.TryGetValue(news.key.scancode, out var key):
                Strike(frame, key, news.key.repeat);
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP when Keys.TryGetValue(news.key.scancode, out var key):
                // Pressed and let go within a slow frame, it was pressed all the same; and so was what it was held with.
                if (frame.Strokes.Count > 0) released.Add(key);
                else frame.Keys.Remove(key);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING: frame.Composition = news.edit.GetText() ?? ""; break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                frame.Composition = "";
                text.Append(news.text.GetText());
                break;
            case SDL_EventType.SDL_EVENT_USER:
                var told = GCHandle.FromIntPtr(news.user.data1);
                var (said, isDone) = ((string, bool))told.Target!;
                told.Free();
                // An input method that turns to another window drops what it had begun here.
                if (isDone || said.Length == 0 && !X11Keyboard.Serves(window.Handle)) text.Append(isDone ? said : frame.Composition);
                frame.Composition = isDone ? "" : said;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                text.Append(frame.Composition);
                frame.Composition = "";
                break;
        }
        return false;
    }

    private void Point(InputFrame frame, SDL_MouseID device, float x, float y)
    {
        mouse = new Vector2(x, y);
        frame.IsFinger = device == SDL_TOUCH_MOUSEID;
    }

    private static bool Press(InputFrame frame, SDLButton button, bool isDown)
    {
        switch (button)
        {
            case SDLButton.SDL_BUTTON_LEFT when frame.LeftButton != isDown: frame.LeftButton = isDown; return true;
            case SDLButton.SDL_BUTTON_RIGHT when frame.RightButton != isDown: frame.RightButton = isDown; return true;
            case SDLButton.SDL_BUTTON_MIDDLE when frame.MiddleButton != isDown: frame.MiddleButton = isDown; return true;
            default: return false;
        }
    }

    private void Strike(InputFrame frame, Key key, bool isRepeated)
    {
        released.Remove(key);
        frame.Keys.Add(key);
        frame.Strokes.Add(key);
        if (key == Key.F11 && !isRepeated) window.ToggleFullScreen();
        if (key == Key.V && frame.Keys.Contains(Key.Control)) text.Append(SDL_GetClipboardText());
    }

    private static Dictionary<SDL_Scancode, Key> Map()
    {
        var keys = new Dictionary<SDL_Scancode, Key>
        {
            [SDL_Scancode.SDL_SCANCODE_LSHIFT] = Key.Shift, [SDL_Scancode.SDL_SCANCODE_RSHIFT] = Key.Shift,
            [SDL_Scancode.SDL_SCANCODE_LCTRL] = Key.Control, [SDL_Scancode.SDL_SCANCODE_RCTRL] = Key.Control,
            [SDL_Scancode.SDL_SCANCODE_LALT] = Key.Alt, [SDL_Scancode.SDL_SCANCODE_RALT] = Key.Alt,
            [SDL_Scancode.SDL_SCANCODE_RETURN] = Key.Enter, [SDL_Scancode.SDL_SCANCODE_KP_ENTER] = Key.Enter,
        };
        foreach (var key in Enum.GetValues<Key>())
        {
            var name = $"SDL_SCANCODE_{key.ToString().Replace("Digit", "")}";
            if (key != Key.None && Enum.TryParse<SDL_Scancode>(name, ignoreCase: true, out var code)) keys[code] = key;
        }
        return keys;
    }
}
