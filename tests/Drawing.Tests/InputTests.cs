using System.Numerics;
using System.Runtime.InteropServices;
using Engine;
using SDL;
using static SDL.SDL3;

namespace Drawing.Tests;

/// <summary>What the system tells the window, as it would tell it.</summary>
[Collection("window")]
public sealed unsafe class InputTests
{
    [WindowFact]
    public void A_word_is_composed_in_a_field_and_its_keys_leave_the_finished_text_alone()
    {
        using var window = new TestWindow();
        var thing = new SceneObject("field");
        thing.Add<UICanvas>();
        var label = new SceneObject("label");
        label.SetParent(thing);
        var field = thing.Add<InputField>();
        field.Label = label.Add<Text>();
        field.Focus();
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
    }

    [WindowFact]
    public void A_quick_click_counts_where_it_was_however_slow_the_frame()
    {
        using var window = new TestWindow();
        window.Run().Dispose();
        var input = window.World.Input;
        // Told twice, as by a window manager that has held the click back.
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
            foreach (var type in new[] { SDL_EventType.SDL_EVENT_KEY_DOWN, SDL_EventType.SDL_EVENT_KEY_UP })
                Push(new SDL_Event { key = new SDL_KeyboardEvent { type = type, scancode = key } });
    }

    private static void Write(string text) =>
        Push(new SDL_Event { text = new SDL_TextInputEvent { type = SDL_EventType.SDL_EVENT_TEXT_INPUT, text = Keep(text) } });

    private static void Compose(string text) =>
        Push(new SDL_Event { edit = new SDL_TextEditingEvent { type = SDL_EventType.SDL_EVENT_TEXT_EDITING, text = Keep(text) } });

    /// <summary>The window reads it later, when this call is over.</summary>
    private static byte* Keep(string text) => (byte*)Marshal.StringToCoTaskMemUTF8(text);

    private static void Push(SDL_Event news) => SDL_PushEvent(&news);
}
