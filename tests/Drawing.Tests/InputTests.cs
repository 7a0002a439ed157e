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
    public void A_word_is_composed_in_a_field_and_its_keys_leave_the_finished_text_alone()
    {
        using var window = new TestWindow();
        var field = OpenField();
        window.Run().Dispose();

        Write("你");
        Compose("hao");
        Strike(SDL_Scancode.SDL_SCANCODE_BACKSPACE, SDL_Scancode.SDL_SCANCODE_RETURN, SDL_Scancode.SDL_SCANCODE_ESCAPE);
        window.Run().Dispose();
        Assert.Equal(("你", "你hao", true), (field.Value, field.Label.Value, field.IsFocused));

        Write("好");
        window.Run().Dispose();
        Assert.Equal(("你好", "你好"), (field.Value, field.Label.Value));
        Strike(SDL_Scancode.SDL_SCANCODE_BACKSPACE);
        window.Run().Dispose();
        Assert.Equal("你", field.Value);

        // A key that composes text is held down, so that the player can walk with it, but it doesn't edit the text.
        Compose("w");
        Push(Move(SDL_Scancode.SDL_SCANCODE_W, isDown: true));
        window.Run().Dispose();
        Assert.True(window.World.Input.IsDown(Key.W));
        Assert.Empty(window.World.Input.Frame.Strokes);

        Compose("hao");
        Push(new SDL_Event { window = new SDL_WindowEvent { type = SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST } });
        window.Run().Dispose();
        Strike(SDL_Scancode.SDL_SCANCODE_BACKSPACE);
        window.Run().Dispose();
        Assert.Equal("你ha", field.Value);
    }

    [WindowFact]
    public void Keys_pressed_together_count_together_however_slow_the_frame()
    {
        using var window = new TestWindow();
        var field = OpenField();
        Write("你好");
        Push(Move(SDL_Scancode.SDL_SCANCODE_LCTRL, isDown: true));
        window.Run().Dispose();
        Strike(SDL_Scancode.SDL_SCANCODE_A);
        Push(Move(SDL_Scancode.SDL_SCANCODE_LCTRL, isDown: false));
        Strike(SDL_Scancode.SDL_SCANCODE_X);
        window.Run(1).Dispose();
        Assert.Equal((0, 2), (field.Mark, field.Caret));
        window.Run().Dispose();
        Assert.Equal("你好", field.Value);
        Strike(SDL_Scancode.SDL_SCANCODE_A, SDL_Scancode.SDL_SCANCODE_BACKSPACE);
        window.Run().Dispose();
        Assert.Equal("", field.Value);
    }

    [WindowFact]
    public void What_is_written_after_an_edit_stands_behind_it_however_slow_the_frame()
    {
        using var window = new TestWindow();
        var field = OpenField();
        Write("你好");
        Strike(SDL_Scancode.SDL_SCANCODE_BACKSPACE);
        Write("们");
        Push(Move(SDL_Scancode.SDL_SCANCODE_LCTRL, isDown: true));
        Strike(SDL_Scancode.SDL_SCANCODE_A);
        Push(Move(SDL_Scancode.SDL_SCANCODE_LCTRL, isDown: false));
        window.Run(2).Dispose();
        Assert.Equal("你们", field.Value);
        Write("大家好");
        window.Run().Dispose();
        Assert.Equal("大家好", field.Value);
    }

    [WindowFact]
    public void What_is_typed_at_once_after_the_key_that_opens_a_field_stands_in_it()
    {
        using var window = new TestWindow();
        var field = OpenField();
        window.World.Input.Focus = null;
        field.Object.Add<Opener>().Field = field;
        window.Run().Dispose();
        Strike(
            SDL_Scancode.SDL_SCANCODE_RETURN,
            SDL_Scancode.SDL_SCANCODE_W,
            SDL_Scancode.SDL_SCANCODE_O,
            SDL_Scancode.SDL_SCANCODE_BACKSPACE);
        Strike(SDL_Scancode.SDL_SCANCODE_A);
        window.Run(1).Dispose();
        Assert.False(window.World.Input.IsDown(Key.W));
        window.Run(2).Dispose();
        Assert.Equal("wa", field.Value);
    }

    [WindowFact]
    public void Input_method_is_sent_above_a_field_that_has_no_room_below()
    {
        using var window = new TestWindow(width: 640, height: 360);
        // Only on X11 does the game have to keep the list of characters off the field. Other systems are told where the field is.
        if (SDL_GetCurrentVideoDriver() != "x11") return;
        OpenField();
        SDL_Rect screen;
        SDL_GetDisplayBounds(SDL_GetPrimaryDisplay(), &screen);
        Assert.Equal(360, LowerEnd(top: 0));
        Assert.InRange(LowerEnd(top: screen.h - 360), -360, -50);

        int LowerEnd(int top)
        {
            var handle = SDL_GL_GetCurrentWindow();
            SDL_SetWindowPosition(handle, 0, top);
            SDL_SyncWindow(handle);
            window.Run().Dispose();
            SDL_Rect area;
            SDL_GetTextInputArea(handle, &area, null);
            return area.y + area.h;
        }
    }

    [WindowFact]
    public void A_quick_click_counts_where_it_was_however_slow_the_frame()
    {
        using var window = new TestWindow();
        window.Run().Dispose();
        var input = window.World.Input;
        // Send the click twice, as some window managers do when they have held it back for a moment.
        for (var i = 0; i < 2; i++)
        {
            Press(true, 100, 50);
            Press(false, 100, 50);
        }
        Push(new SDL_Event { motion = new SDL_MouseMotionEvent { type = SDL_EventType.SDL_EVENT_MOUSE_MOTION, x = 300, y = 200 } });
        Strike(SDL_Scancode.SDL_SCANCODE_W);
        window.Run(1).Dispose();
        Assert.Equal((true, window.World.Surface.FromWindow(new Vector2(100, 50))), (input.Frame.LeftButton, input.Position));
        window.Run(1).Dispose();
        Assert.False(input.Frame.LeftButton);
        window.Run(1).Dispose();
        Assert.Equal((true, window.World.Surface.FromWindow(new Vector2(300, 200))), (input.IsDown(Key.W), input.Position));
        window.Run(1).Dispose();
        Assert.False(input.IsDown(Key.W));
    }

    [WindowFact]
    public void Two_fingers_press_at_once_and_a_third_does_nothing()
    {
        using var window = new TestWindow();
        window.Run().Dispose();
        var (input, touched) = (window.World.Input, new List<string>());
        // All touches arrive within one slow frame. Even a quick tap must be noticed.
        Touch(1, SDL_EventType.SDL_EVENT_FINGER_DOWN, 0.25f);
        Touch(2, SDL_EventType.SDL_EVENT_FINGER_DOWN, 0.75f);
        Touch(3, SDL_EventType.SDL_EVENT_FINGER_DOWN, 0.5f);
        Touch(1, SDL_EventType.SDL_EVENT_FINGER_UP, 0.25f);
        Touch(2, SDL_EventType.SDL_EVENT_FINGER_MOTION, 0.5f);
        Touch(4, SDL_EventType.SDL_EVENT_FINGER_DOWN, 0.25f);
        Touch(2, SDL_EventType.SDL_EVENT_FINGER_UP, 0.5f);
        Touch(4, SDL_EventType.SDL_EVENT_FINGER_UP, 0.25f);
        for (var i = 0; i < 7; i++)
        {
            window.Run(1).Dispose();
            touched.Add(string.Join(
                ' ', input.Touches.Select(touch => $"{touch.Id}{touch.Phase} {touch.Position.X / window.World.Surface.Width:0.00}")));
        }
        Assert.Equal(
            ["0Began 0.25", "0Stationary 0.25 1Began 0.75", "0Ended 0.25 1Stationary 0.75", "0Began 0.25 1Moved 0.50",
                "0Stationary 0.25 1Ended 0.50", "0Ended 0.25", ""], touched);
        Assert.False(input.HasMouse);

        static void Touch(ulong finger, SDL_EventType type, float x) => Push(new SDL_Event
        {
            tfinger = new SDL_TouchFingerEvent { type = type, fingerID = (SDL_FingerID)finger, x = x, y = 0.5f },
        });
    }

    /// <summary>Opens an input field that is as large as the window and has the focus.</summary>
    internal static InputField OpenField()
    {
        var thing = new SceneObject("field");
        thing.Add<UICanvas>();
        var label = new SceneObject("label");
        label.SetParent(thing);
        var field = thing.Add<InputField>();
        field.Label = label.Add<Text>();
        field.Focus();
        return field;
    }

    private sealed class Opener : Component
    {
        public InputField Field { get; set; } = null!;

        protected override void OnAfterFrame()
        {
            if (World.Input.WasPressed(Key.Enter)) Field.Focus();
        }
    }

    private static void Press(bool down, float x, float y) => Push(new SDL_Event
    {
        button = new SDL_MouseButtonEvent
        {
            type = down ? SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN : SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP,
            button = (byte)SDLButton.SDL_BUTTON_LEFT,
            down = down,
            x = x,
            y = y,
        },
    });

    private static void Strike(params SDL_Scancode[] keys)
    {
        foreach (var key in keys)
        {
            Push(Move(key, isDown: true));
            Push(Move(key, isDown: false));
        }
    }

    private static SDL_Event Move(SDL_Scancode key, bool isDown) => new()
    {
        key = new SDL_KeyboardEvent { type = isDown ? SDL_EventType.SDL_EVENT_KEY_DOWN : SDL_EventType.SDL_EVENT_KEY_UP, scancode = key },
    };

    private static void Write(string text) =>
        Push(new SDL_Event { text = new SDL_TextInputEvent { type = SDL_EventType.SDL_EVENT_TEXT_INPUT, text = Keep(text) } });

    private static void Compose(string text) =>
        Push(new SDL_Event { edit = new SDL_TextEditingEvent { type = SDL_EventType.SDL_EVENT_TEXT_EDITING, text = Keep(text) } });

    /// <summary>Copies a text to unmanaged memory, because the window reads it only after this method has returned.</summary>
    private static byte* Keep(string text) => (byte*)Marshal.StringToCoTaskMemUTF8(text);

    private static void Push(SDL_Event news) => SDL_PushEvent(&news);
}
