/*
 * Pushes made-up SDL events into the event queue, lets a TestWindow run frames and then checks the
 * input field, the pointer, the keys or the touches. Events sent between two calls of RunFrames
 * arrive together, which imitates a slow frame, and RunFrames(1) then shows how the input is
 * spread over the following frames. The helpers at the end build the events, and OpenField creates
 * the field that receives text. The window must exist before a field is opened or an event is
 * sent.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Engine;
using SDL;
using static SDL.SDL3;

namespace Drawing.Tests;

/// <summary>Tests mouse, touch and keyboard input by sending the window the same events as the operating system.</summary>
[Collection("window")]
public sealed unsafe class InputTests
{
    [WindowFact]
    public void Editing_keys_do_not_change_finished_text_while_a_word_is_composed()
    {
        using var window = new TestWindow();
        var field = OpenField();
        window.RunFrames().Dispose();

        SendText("你");
        SendComposition("hao");
        // While "hao" is unfinished, these keys belong to the input method: the field must not
        // delete, submit or lose its focus.
        PressKeys(SDL_Scancode.SDL_SCANCODE_BACKSPACE, SDL_Scancode.SDL_SCANCODE_RETURN, SDL_Scancode.SDL_SCANCODE_ESCAPE);
        window.RunFrames().Dispose();
        Assert.Equal(("你", "你hao", true), (field.Value, field.Label.Value, field.IsFocused));

        // Finished text replaces the composition, so "hao" disappears and "好" follows "你".
        SendText("好");
        window.RunFrames().Dispose();
        Assert.Equal(("你好", "你好"), (field.Value, field.Label.Value));
        PressKeys(SDL_Scancode.SDL_SCANCODE_BACKSPACE);
        window.RunFrames().Dispose();
        Assert.Equal("你", field.Value);

        // While the player is composing a word, letter keys must not edit the text.
        SendComposition("w");
        // The key counts as held, for example for walking, but gives no key stroke that could edit
        // the text.
        SendEvent(CreateKeyEvent(SDL_Scancode.SDL_SCANCODE_W, isDown: true));
        window.RunFrames().Dispose();
        Assert.True(window.World.Input.IsDown(Key.W));
        Assert.Empty(window.World.Input.Frame.KeyStrokes);

        SendComposition("hao");
        // Losing the window's focus turns the composition into finished text: "你hao". The
        // backspace afterwards removes one letter and leaves "你ha".
        SendEvent(new SDL_Event { window = new SDL_WindowEvent { type = SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST } });
        window.RunFrames().Dispose();
        PressKeys(SDL_Scancode.SDL_SCANCODE_BACKSPACE);
        window.RunFrames().Dispose();
        Assert.Equal("你ha", field.Value);
    }

    [WindowFact]
    public void Ctrl_applies_only_to_keys_pressed_with_it_when_the_frame_is_slow()
    {
        using var window = new TestWindow();
        var field = OpenField();
        SendText("你好");
        SendEvent(CreateKeyEvent(SDL_Scancode.SDL_SCANCODE_LCTRL, isDown: true));
        window.RunFrames().Dispose();
        // Ctrl is released between A and X within one frame. A must still select everything, while
        // X must not cut the selection.
        PressKeys(SDL_Scancode.SDL_SCANCODE_A);
        SendEvent(CreateKeyEvent(SDL_Scancode.SDL_SCANCODE_LCTRL, isDown: false));
        PressKeys(SDL_Scancode.SDL_SCANCODE_X);
        window.RunFrames(1).Dispose();
        Assert.Equal((0, 2), (field.SelectionAnchor, field.Caret));
        window.RunFrames().Dispose();
        Assert.Equal("你好", field.Value);
        // Without Ctrl, A leaves the selection as it is, so one backspace deletes both characters.
        // Without a selection, "你" would remain.
        PressKeys(SDL_Scancode.SDL_SCANCODE_A, SDL_Scancode.SDL_SCANCODE_BACKSPACE);
        window.RunFrames().Dispose();
        Assert.Equal("", field.Value);
    }

    [WindowFact]
    public void Edits_and_typed_text_are_applied_in_order_when_the_frame_is_slow()
    {
        using var window = new TestWindow();
        var field = OpenField();
        SendText("你好");
        PressKeys(SDL_Scancode.SDL_SCANCODE_BACKSPACE);
        SendText("们");
        SendEvent(CreateKeyEvent(SDL_Scancode.SDL_SCANCODE_LCTRL, isDown: true));
        PressKeys(SDL_Scancode.SDL_SCANCODE_A);
        SendEvent(CreateKeyEvent(SDL_Scancode.SDL_SCANCODE_LCTRL, isDown: false));
        // In order, the events give "你好", "你", "你们" and then a selection of everything. If Ctrl+A
        // overtook the typing, the text or the selection would be different.
        window.RunFrames(2).Dispose();
        Assert.Equal("你们", field.Value);
        // The new text replaces the whole selection, which proves that Ctrl+A came last.
        SendText("大家好");
        window.RunFrames().Dispose();
        Assert.Equal("大家好", field.Value);
    }

    [WindowFact]
    public void Letters_typed_right_after_Enter_appear_in_the_field_that_it_opens()
    {
        using var window = new TestWindow();
        var field = OpenField();
        // OpenField has focused the field, so the focus is removed here to let Enter open it.
        window.World.Input.Focus = null;
        field.Object.Add<FieldOpener>().Field = field;
        window.RunFrames().Dispose();
        // No text events are sent, so the letters have to come from the keys themselves. Typed as
        // W, O, backspace and A, they give "wa".
        PressKeys(
            SDL_Scancode.SDL_SCANCODE_RETURN,
            SDL_Scancode.SDL_SCANCODE_W,
            SDL_Scancode.SDL_SCANCODE_O,
            SDL_Scancode.SDL_SCANCODE_BACKSPACE);
        PressKeys(SDL_Scancode.SDL_SCANCODE_A);
        window.RunFrames(1).Dispose();
        // After the first frame, W still waits, because the field gets its focus at the end of the
        // frame that handles Enter.
        Assert.False(window.World.Input.IsDown(Key.W));
        window.RunFrames(2).Dispose();
        Assert.Equal("wa", field.Value);
    }

    [WindowFact]
    public void Input_method_list_appears_above_a_field_without_room_below()
    {
        using var window = new TestWindow(width: 640, height: 360);
        // Other systems place the input method's list themselves, so there is nothing to test.
        if (SDL_GetCurrentVideoDriver() != "x11") return;
        OpenField();
        SDL_Rect screen;
        SDL_GetDisplayBounds(SDL_GetPrimaryDisplay(), &screen);
        // At the top of the screen there is room below the window, so the area ends at the
        // window's lower edge, 360. At the bottom of the screen, the area must end above the
        // window, where y is negative.
        Assert.Equal(360, GetLowerEdge(top: 0));
        Assert.InRange(GetLowerEdge(top: screen.h - 360), -360, -50);

        int GetLowerEdge(int top)
        {
            var handle = SDL_GL_GetCurrentWindow();
            SDL_SetWindowPosition(handle, 0, top);
            // The window system moves windows with a delay, so wait for it before asking for the
            // area.
            SDL_SyncWindow(handle);
            window.RunFrames().Dispose();
            SDL_Rect area;
            SDL_GetTextInputArea(handle, &area, null);
            return area.y + area.h;
        }
    }

    [WindowFact]
    public void Click_keeps_its_position_when_the_pointer_moves_on_within_a_slow_frame()
    {
        using var window = new TestWindow();
        window.RunFrames().Dispose();
        var input = window.World.Input;
        // Send the click twice, as some window managers do.
        for (var i = 0; i < 2; i++)
        {
            SendMouseButton(true, 100, 50);
            SendMouseButton(false, 100, 50);
        }
        SendEvent(new SDL_Event { motion = new SDL_MouseMotionEvent { type = SDL_EventType.SDL_EVENT_MOUSE_MOTION, x = 300, y = 200 } });
        PressKeys(SDL_Scancode.SDL_SCANCODE_W);
        window.RunFrames(1).Dispose();
        // The press comes first, at the place where it happened, although the pointer has already
        // moved on.
        Assert.Equal((true, window.World.Surface.FromWindow(new Vector2(100, 50))), (input.Frame.IsLeftButtonDown, input.PointerPosition));
        window.RunFrames(1).Dispose();
        Assert.False(input.Frame.IsLeftButtonDown);
        window.RunFrames(1).Dispose();
        // The third frame already shows W and the new position. If the repeated click counted, the
        // button would be down again at (100, 50).
        Assert.Equal((true, window.World.Surface.FromWindow(new Vector2(300, 200))), (input.IsDown(Key.W), input.PointerPosition));
        window.RunFrames(1).Dispose();
        Assert.False(input.IsDown(Key.W));
    }

    [WindowFact]
    public void Two_fingers_can_press_at_once_and_a_third_is_ignored()
    {
        using var window = new TestWindow();
        window.RunFrames().Dispose();
        var (input, touched) = (window.World.Input, new List<string>());
        // All these touches arrive within one slow frame.
        Touch(1, SDL_EventType.SDL_EVENT_FINGER_DOWN, 0.25f);
        // Finger 3 comes while two others are down and is ignored. Finger 4 comes after finger 1
        // has left and takes over its number, 0.
        Touch(2, SDL_EventType.SDL_EVENT_FINGER_DOWN, 0.75f);
        Touch(3, SDL_EventType.SDL_EVENT_FINGER_DOWN, 0.5f);
        Touch(1, SDL_EventType.SDL_EVENT_FINGER_UP, 0.25f);
        Touch(2, SDL_EventType.SDL_EVENT_FINGER_MOTION, 0.5f);
        Touch(4, SDL_EventType.SDL_EVENT_FINGER_DOWN, 0.25f);
        Touch(2, SDL_EventType.SDL_EVENT_FINGER_UP, 0.5f);
        Touch(4, SDL_EventType.SDL_EVENT_FINGER_UP, 0.25f);
        for (var i = 0; i < 7; i++)
        {
            window.RunFrames(1).Dispose();
            touched.Add(string.Join(
                ' ', input.Touches.Select(touch => $"{touch.Id}{touch.Phase} {touch.Position.X / window.World.Surface.Width:0.00}")));
        }
        // Each string is one frame. A touch is seen as begun before it ends, and number 0 begins
        // again one frame after it ended, so no press is swallowed.
        Assert.Equal(
            ["0Began 0.25", "0Stationary 0.25 1Began 0.75", "0Ended 0.25 1Stationary 0.75", "0Began 0.25 1Moved 0.50",
                "0Stationary 0.25 1Ended 0.50", "0Ended 0.25", ""], touched);
        // Touches must not be mistaken for a mouse.
        Assert.False(input.HasMouse);

        // SDL gives finger positions as shares of the window, from 0 to 1, so 0.25 is a quarter of
        // its width.
        static void Touch(ulong finger, SDL_EventType type, float x) => SendEvent(new SDL_Event
        {
            tfinger = new SDL_TouchFingerEvent { type = type, fingerID = (SDL_FingerID)finger, x = x, y = 0.5f },
        });
    }

    /// <summary>Opens an input field that is as large as the window and has the focus.</summary>
    internal static InputField OpenField()
    {
        // The constructor takes no world, so callers create their TestWindow first.
        var thing = new SceneObject("field");
        thing.Add<UICanvas>();
        var label = new SceneObject("label");
        label.SetParent(thing);
        var field = thing.Add<InputField>();
        field.Label = label.Add<Text>();
        field.Focus();
        return field;
    }

    /// <summary>
    /// Focuses the field at the end of a frame in which Enter was pressed. Field must be set before
    /// that frame.
    /// </summary>
    private sealed class FieldOpener : Component
    {
        public InputField Field { get; set; } = null!;

        protected override void OnAfterFrame()
        {
            if (World.Input.WasPressed(Key.Enter)) Field.Focus();
        }
    }

    private static void SendMouseButton(bool isDown, float x, float y) => SendEvent(new SDL_Event
    {
        button = new SDL_MouseButtonEvent
        {
            type = isDown ? SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN : SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP,
            button = (byte)SDLButton.SDL_BUTTON_LEFT,
            down = isDown,
            x = x,
            y = y,
        },
    });

    /// <summary>
    /// Queues a press and a release for each key in turn, so a key is up again before the next one
    /// goes down.
    /// </summary>
    private static void PressKeys(params SDL_Scancode[] keys)
    {
        foreach (var key in keys)
        {
            SendEvent(CreateKeyEvent(key, isDown: true));
            SendEvent(CreateKeyEvent(key, isDown: false));
        }
    }

    /// <summary>
    /// Members other than the type and the scancode stay zero, modifiers included, so Ctrl has to
    /// be sent as a key of its own.
    /// </summary>
    private static SDL_Event CreateKeyEvent(SDL_Scancode key, bool isDown) => new()
    {
        key = new SDL_KeyboardEvent { type = isDown ? SDL_EventType.SDL_EVENT_KEY_DOWN : SDL_EventType.SDL_EVENT_KEY_UP, scancode = key },
    };

    private static void SendText(string text) =>
        SendEvent(new SDL_Event { text =
            new SDL_TextInputEvent { type = SDL_EventType.SDL_EVENT_TEXT_INPUT, text = CopyToUnmanagedMemory(text) } });

    /// <summary>
    /// Sends the unfinished word, which the field shows after its text without adding it to its
    /// value.
    /// </summary>
    private static void SendComposition(string text) =>
        SendEvent(new SDL_Event { edit =
            new SDL_TextEditingEvent { type = SDL_EventType.SDL_EVENT_TEXT_EDITING, text = CopyToUnmanagedMemory(text) } });

    /// <summary>Copies text to unmanaged memory, because the window reads it only after this method has returned.</summary>
    private static byte* CopyToUnmanagedMemory(string text) => (byte*)Marshal.StringToCoTaskMemUTF8(text);

    /// <summary>
    /// SDL copies the event into its queue, so the address of a parameter is enough. The event is
    /// handled when frames run next.
    /// </summary>
    private static void SendEvent(SDL_Event inputEvent) => SDL_PushEvent(&inputEvent);
}
