using System.Collections.Concurrent;
using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;
using Engine;
using SDL;
using static SDL.SDL3;

namespace Drawing;

/// <summary>Reads mouse, touch, keyboard and text input from the game's window.</summary>
internal sealed unsafe class WindowInput(World world, GlWindow window, InputMethod method)
{
    /// <summary>
    /// Two clicks at nearly the same position within this many nanoseconds count as one, because some window managers send clicks twice.
    /// </summary>
    private const ulong DuplicateClickTime = 20 * SDL_NS_PER_MS;
    private const float DuplicateClickDistance = 20;

    private static readonly Dictionary<SDL_Scancode, Key> Keys = Map();

    /// <summary>Input from the input method, which is handled before the window's next events.</summary>
    private static readonly ConcurrentQueue<SDL_Event> InputMethodEvents = new();

    private readonly StringBuilder text = new();
    private readonly List<Key> released = [];
    private (ulong Time, Vector2 Place) lastClick;
    private Vector2 mouse;

    /// <summary>The first and second fingers that are touching the window, or null if there are fewer.</summary>
    private SDL_FingerID? first, second;

    /// <summary>Whether the input method uses the last key. If so, the text that SDL reports for the key is ignored.</summary>
    private bool isUsedByInputMethod;
    private bool hasText;

    /// <summary>The number of waiting events from before the text field was selected. SDL reports no text for their keys.</summary>
    private int earlyEventCount;

    /// <summary>Whether the player has just tried to close the window.</summary>
    public bool IsClosing { get; private set; }

    public void ReadInput(InputFrame frame)
    {
        foreach (var key in released) frame.HeldKeys.Remove(key);
        released.Clear();
        frame.KeyStrokes.Clear();
        frame.PressedKeys.Clear();
        frame.Wheel = 0;
        text.Clear();
        IsClosing = false;
        var hadText = hasText;
        hasText = SDL_TextInputActive(window.Handle);
        if (hasText && !hadText) earlyEventCount = Look(null, int.MaxValue, SDL_EventAction.SDL_PEEKEVENT);
        SDL_PumpEvents();
        // Handle only one press or release of a mouse button per frame. Otherwise, quick clicks would be missed while frames are slow.
        for (var isFrameComplete = false; !isFrameComplete;)
        {
            var isFromInputMethod = InputMethodEvents.TryPeek(out var next);
            if (!isFromInputMethod && Look(&next, 1, SDL_EventAction.SDL_PEEKEVENT) != 1 || MustWaitForNextFrame(next, frame)) break;
            if (isFromInputMethod) InputMethodEvents.TryDequeue(out next);
            else Look(&next, 1, SDL_EventAction.SDL_GETEVENT);
            if (!isFromInputMethod && next.Type is SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP)
            {
                isUsedByInputMethod = method.TryHandleKey(next.key);
                if (!isUsedByInputMethod && earlyEventCount > 0) text.Append(GetCharacter(next.key, frame));
            }
            isFrameComplete = HandleEvent(next, frame, isUsedByInputMethod && !isFromInputMethod);
            if (!isFromInputMethod && earlyEventCount > 0) earlyEventCount--;
        }
        frame.PointerPosition = world.Surface.FromWindow(mouse * window.Density);
        frame.Text = text.Length == 0 ? "" : text.ToString();
    }

    /// <summary>Queues text from an input method. It is handled before the window's next events.</summary>
    /// <param name="isFinished">Whether the player has finished composing the text.</param>
    public static void QueueInput(string text, bool isFinished)
    {
        var told = GCHandle.ToIntPtr(GCHandle.Alloc((text, isFinished)));
        InputMethodEvents.Enqueue(new SDL_Event { user = new SDL_UserEvent { type = (uint)SDL_EventType.SDL_EVENT_USER, data1 = told } });
    }

    /// <summary>Queues a key that an input method didn't use. It is handled before the window's next events.</summary>
    public static void QueueInput(KeyStroke stroke)
    {
        var key = new SDL_KeyboardEvent { scancode = SDL_GetScancodeFromName(X11Keyboard.GetKeyName(stroke)) };
        foreach (var type in (ReadOnlySpan<SDL_EventType>)[SDL_EventType.SDL_EVENT_KEY_DOWN, SDL_EventType.SDL_EVENT_KEY_UP])
            InputMethodEvents.Enqueue(new SDL_Event { key = key with { type = type } });
        if (stroke.Character is { } letter) QueueInput($"{letter}", true);
    }

    private static int Look(SDL_Event* events, int maxCount, SDL_EventAction action) =>
        SDL_PeepEvents(events, maxCount, action, (uint)SDL_EventType.SDL_EVENT_FIRST, (uint)SDL_EventType.SDL_EVENT_LAST);

    /// <summary>
    /// Returns whether an event must wait for the next frame, because one frame can't keep the order of text and keys such as Backspace.
    /// </summary>
    private bool MustWaitForNextFrame(in SDL_Event next, InputFrame frame) =>
        AddsText(next, frame) && frame.KeyStrokes.Exists(key => IsEditingKey(key, frame))
        || next.Type == SDL_EventType.SDL_EVENT_KEY_DOWN && !next.key.repeat
        && (frame.KeyStrokes.Contains(Key.Enter) || released.Contains(Key.Control));

    private bool AddsText(in SDL_Event inputEvent, InputFrame frame) => inputEvent.Type switch
    {
        SDL_EventType.SDL_EVENT_TEXT_INPUT or SDL_EventType.SDL_EVENT_USER => true,
        SDL_EventType.SDL_EVENT_KEY_DOWN => earlyEventCount > 0 && GetCharacter(inputEvent.key, frame).Length > 0
            || inputEvent.key.scancode == SDL_Scancode.SDL_SCANCODE_V && frame.HeldKeys.Contains(Key.Control),
        _ => false,
    };

    /// <summary>Returns whether a key changes text or moves the caret, without typing anything.</summary>
    private static bool IsEditingKey(Key key, InputFrame frame) =>
        key is >= Key.Enter and <= Key.End || key is Key.A or Key.X && frame.HeldKeys.Contains(Key.Control);

    /// <summary>Handles an event. Returns whether a mouse button or a finger was pressed or released.</summary>
    private bool HandleEvent(in SDL_Event inputEvent, InputFrame frame, bool isUsedByInputMethod)
    {
        switch (inputEvent.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED: IsClosing = true; break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION: Point(frame, inputEvent.motion.x, inputEvent.motion.y); break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL: frame.Wheel += inputEvent.wheel.y; break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                Point(frame, inputEvent.button.x, inputEvent.button.y);
                if (!inputEvent.button.down) lastClick = (inputEvent.button.timestamp, mouse);
                else if (inputEvent.button.timestamp < lastClick.Time + DuplicateClickTime
                    && Vector2.Distance(mouse, lastClick.Place) < DuplicateClickDistance) break;
                return Press(frame, inputEvent.button.Button, inputEvent.button.down);
            case SDL_EventType.SDL_EVENT_FINGER_DOWN or SDL_EventType.SDL_EVENT_FINGER_MOTION
                or SDL_EventType.SDL_EVENT_FINGER_UP or SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                return Touch(frame, inputEvent.tfinger);
            case SDL_EventType.SDL_EVENT_KEY_DOWN when Keys.TryGetValue(inputEvent.key.scancode, out var key):
                released.Remove(key);
                frame.HeldKeys.Add(key);
                if (!inputEvent.key.repeat) frame.PressedKeys.Add(key);
                if (!isUsedByInputMethod && frame.Composition.Length == 0) Strike(frame, key, inputEvent.key.repeat);
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP when Keys.TryGetValue(inputEvent.key.scancode, out var key):
                // Don't release keys in a frame in which a key was pressed, because the game would miss quick presses and key combinations.
                if (frame.PressedKeys.Count > 0) released.Add(key);
                else frame.HeldKeys.Remove(key);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING: frame.Composition = inputEvent.edit.GetText() ?? ""; break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT when !isUsedByInputMethod:
                frame.Composition = "";
                text.Append(inputEvent.text.GetText());
                break;
            case SDL_EventType.SDL_EVENT_USER:
                var told = GCHandle.FromIntPtr(inputEvent.user.data1);
                var (composedText, isDone) = ((string, bool))told.Target!;
                told.Free();
                // Keep unfinished text when the player switches to another window, because the input method discards it.
                if (isDone || composedText.Length == 0 && !X11Keyboard.HasKeyboardFocus(window.Handle))
                    text.Append(isDone ? composedText : frame.Composition);
                frame.Composition = isDone ? "" : composedText;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                // Release the mouse buttons, because X11 doesn't report their release if another window now covers this one.
                frame.IsLeftButtonDown = frame.IsRightButtonDown = frame.IsMiddleButtonDown = false;
                text.Append(frame.Composition);
                frame.Composition = "";
                break;
        }
        return false;
    }

    private void Point(InputFrame frame, float mouseX, float mouseY)
    {
        mouse = new Vector2(mouseX, mouseY);
        frame.IsFinger = false;
    }

    /// <summary>Handles a finger. The first one acts as the mouse, unless a mouse button is held. A third finger is ignored.</summary>
    private bool Touch(InputFrame frame, in SDL_TouchFingerEvent finger)
    {
        // Ignore pens and touchpads, because they also move the mouse.
        if (finger.touchID is SDL_PEN_TOUCHID or SDL_MOUSE_TOUCHID
            || SDL_GetTouchDeviceType(finger.touchID) is SDL_TouchDeviceType.SDL_TOUCH_DEVICE_INDIRECT_ABSOLUTE
                or SDL_TouchDeviceType.SDL_TOUCH_DEVICE_INDIRECT_RELATIVE) return false;
        var (width, height) = window.Size;
        var place = new Vector2(finger.x * width, finger.y * height);
        var isDown = finger.type is SDL_EventType.SDL_EVENT_FINGER_DOWN or SDL_EventType.SDL_EVENT_FINGER_MOTION;
        var isNew = finger.type == SDL_EventType.SDL_EVENT_FINGER_DOWN;
        if (isNew && first is null && !frame.IsLeftButtonDown) first = finger.fingerID;
        else if (isNew && second is null) second = finger.fingerID;
        if (first == finger.fingerID)
        {
            (mouse, frame.IsFinger, frame.IsLeftButtonDown) = (place / window.Density, true, isDown);
            if (!isDown) first = null;
            return isNew || !isDown;
        }
        if (second != finger.fingerID) return false;
        frame.SecondFinger = isDown ? world.Surface.FromWindow(place) : null;
        if (!isDown) second = null;
        return isNew || !isDown;
    }

    private static bool Press(InputFrame frame, SDLButton button, bool isDown)
    {
        switch (button)
        {
            case SDLButton.SDL_BUTTON_LEFT when frame.IsLeftButtonDown != isDown: frame.IsLeftButtonDown = isDown; return true;
            case SDLButton.SDL_BUTTON_RIGHT when frame.IsRightButtonDown != isDown: frame.IsRightButtonDown = isDown; return true;
            case SDLButton.SDL_BUTTON_MIDDLE when frame.IsMiddleButtonDown != isDown: frame.IsMiddleButtonDown = isDown; return true;
            default: return false;
        }
    }

    private void Strike(InputFrame frame, Key key, bool isRepeated)
    {
        frame.KeyStrokes.Add(key);
        if (key == Key.F11 && !isRepeated) window.ToggleFullScreen();
        if (key == Key.V && frame.HeldKeys.Contains(Key.Control)) text.Append(SDL_GetClipboardText());
    }

    /// <summary>Returns the character that a key types, or an empty string if it types none.</summary>
    private static string GetCharacter(in SDL_KeyboardEvent key, InputFrame frame)
    {
        var isCommand = frame.HeldKeys.Contains(Key.Control) || frame.HeldKeys.Contains(Key.Alt)
            || (key.mod & SDL_Keymod.SDL_KMOD_GUI) != 0;
        if (key.type == SDL_EventType.SDL_EVENT_KEY_UP || isCommand) return "";
        var letter = (int)SDL_GetKeyFromScancode(key.scancode, key.mod, false);
        return Rune.IsValid(letter) && !Rune.IsControl(new Rune(letter)) ? char.ConvertFromUtf32(letter) : "";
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
