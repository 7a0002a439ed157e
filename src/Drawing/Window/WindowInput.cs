using System.Text;
using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>Reads mouse and keys of the window.</summary>
internal sealed class WindowInput(World world) : IDisposable
{
    private static readonly (KeyboardKey From, Key To)[] Keys = Map();

    private readonly StringBuilder text = new();
    private readonly QuickClicks clicks = new();

    public void Read(InputFrame frame)
    {
        frame.Pointer = world.Surface.FromWindow(Raylib.GetMousePosition());
        var clicked = clicks.Take();
        frame.LeftButton = Raylib.IsMouseButtonDown(MouseButton.Left) || clicked.Contains(MouseButton.Left);
        frame.RightButton = Raylib.IsMouseButtonDown(MouseButton.Right) || clicked.Contains(MouseButton.Right);
        frame.MiddleButton = Raylib.IsMouseButtonDown(MouseButton.Middle) || clicked.Contains(MouseButton.Middle);
        frame.Wheel = Raylib.GetMouseWheelMove();
        frame.Keys.Clear();
        frame.Strokes.Clear();
        foreach (var (from, to) in Keys)
        {
            if (Raylib.IsKeyDown(from)) frame.Keys.Add(to);
            if (Raylib.IsKeyPressed(from) || Raylib.IsKeyPressedRepeat(from)) frame.Strokes.Add(to);
        }
        // A key that went down and up again within a slow frame was pressed all the same.
        for (var pressed = Raylib.GetKeyPressed(); pressed != 0; pressed = Raylib.GetKeyPressed())
            foreach (var (from, to) in Keys)
            {
                if ((int)from != pressed) continue;
                frame.Keys.Add(to);
                if (!frame.Strokes.Contains(to)) frame.Strokes.Add(to);
            }
        frame.Text = ReadText(frame);
    }

    public void Dispose() => clicks.Dispose();

    private string ReadText(InputFrame frame)
    {
        text.Clear();
        for (var letter = Raylib.GetCharPressed(); letter != 0; letter = Raylib.GetCharPressed()) text.Append(new Rune(letter));
        if (frame.Keys.Contains(Key.Control) && frame.Strokes.Contains(Key.V)) text.Append(Raylib.GetClipboardText_());
        return text.Length == 0 ? "" : text.ToString();
    }

    private static (KeyboardKey, Key)[] Map()
    {
        var keys = new List<(KeyboardKey, Key)>
        {
            (KeyboardKey.LeftShift, Key.Shift), (KeyboardKey.RightShift, Key.Shift),
            (KeyboardKey.LeftControl, Key.Control), (KeyboardKey.RightControl, Key.Control),
            (KeyboardKey.LeftAlt, Key.Alt), (KeyboardKey.RightAlt, Key.Alt), (KeyboardKey.KpEnter, Key.Enter),
        };
        foreach (var key in Enum.GetValues<Key>())
        {
            var name = key.ToString();
            if (key is >= Key.Digit0 and <= Key.Digit9) keys.Add((KeyboardKey.Zero + (key - Key.Digit0), key));
            else if (Enum.TryParse<KeyboardKey>(name, out var known) && key != Key.None) keys.Add((known, key));
        }
        return [.. keys];
    }
}
