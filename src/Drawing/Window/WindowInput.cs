using System.Text;
using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>Takes what mouse and keyboard did in the window to the world.</summary>
internal sealed class WindowInput
{
    private static readonly (KeyboardKey From, Key To)[] Others =
    [
        (KeyboardKey.Space, Key.Space), (KeyboardKey.Enter, Key.Enter), (KeyboardKey.KpEnter, Key.Enter), (KeyboardKey.Escape, Key.Escape),
        (KeyboardKey.Tab, Key.Tab), (KeyboardKey.Backspace, Key.Backspace), (KeyboardKey.Delete, Key.Delete),
        (KeyboardKey.Left, Key.Left), (KeyboardKey.Right, Key.Right), (KeyboardKey.Up, Key.Up), (KeyboardKey.Down, Key.Down),
        (KeyboardKey.Home, Key.Home), (KeyboardKey.End, Key.End), (KeyboardKey.PageUp, Key.PageUp), (KeyboardKey.PageDown, Key.PageDown),
        (KeyboardKey.LeftShift, Key.Shift), (KeyboardKey.RightShift, Key.Shift), (KeyboardKey.LeftControl, Key.Control),
        (KeyboardKey.RightControl, Key.Control), (KeyboardKey.LeftSuper, Key.Control), (KeyboardKey.RightSuper, Key.Control),
        (KeyboardKey.LeftAlt, Key.Alt), (KeyboardKey.RightAlt, Key.Alt),
    ];

    private static readonly (KeyboardKey From, Key To)[] Keys =
    [
        .. Row(KeyboardKey.A, Key.A, 26), .. Row(KeyboardKey.Zero, Key.Digit0, 10), .. Row(KeyboardKey.Kp0, Key.Digit0, 10),
        .. Row(KeyboardKey.F1, Key.F1, 12), .. Others,
    ];

    private readonly StringBuilder text = new();

    public void Read(World world)
    {
        var frame = world.Input.Frame;
        frame.Pointer = world.Surface.FromWindow(Raylib.GetMousePosition());
        frame.LeftButton = Raylib.IsMouseButtonDown(MouseButton.Left);
        frame.RightButton = Raylib.IsMouseButtonDown(MouseButton.Right);
        frame.MiddleButton = Raylib.IsMouseButtonDown(MouseButton.Middle);
        frame.Wheel = Raylib.GetMouseWheelMove();
        frame.Keys.Clear();
        frame.Strokes.Clear();
        foreach (var (from, to) in Keys)
        {
            if (Raylib.IsKeyDown(from)) frame.Keys.Add(to);
            if (Raylib.IsKeyPressed(from) || Raylib.IsKeyPressedRepeat(from)) frame.Strokes.Add(to);
        }
        frame.Text = ReadText(frame);
    }

    private string ReadText(InputFrame frame)
    {
        text.Clear();
        for (var sign = Raylib.GetCharPressed(); sign > 0; sign = Raylib.GetCharPressed())
            if (Rune.IsValid(sign)) text.Append(new Rune(sign));
        if (frame.Keys.Contains(Key.Control) && frame.Strokes.Contains(Key.V)) text.Append(Raylib.GetClipboardText_());
        return text.Length == 0 ? "" : text.ToString();
    }

    private static IEnumerable<(KeyboardKey From, Key To)> Row(KeyboardKey from, Key to, int count) =>
        Enumerable.Range(0, count).Select(i => (from + i, to + i));
}
