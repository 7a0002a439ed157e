namespace Engine;

/// <summary>Handles key presses in a text field.</summary>
public sealed partial class InputField
{
    public void SelectAll() => (Mark, Caret) = (0, Value.Length);

    /// <summary>Shortens a text, but doesn't split a character that consists of two UTF-16 units.</summary>
    private static string Cut(string text, int length) =>
        text[..(length > 0 && char.IsHighSurrogate(text[length - 1]) ? length - 1 : length)];

    private void Insert(string text)
    {
        text = string.Concat(text.Where(letter => !char.IsControl(letter) || HasManyLines && letter == '\n'));
        if (text.Length == 0) return;
        var (from, to) = (Math.Min(Caret, Mark), Math.Max(Caret, Mark));
        if (MostLetters > 0) text = Cut(text, Math.Clamp(MostLetters - Value.Length + to - from, 0, text.Length));
        Replace(from, to, text);
    }

    private void Take(Key key)
    {
        focusedAt = World.Time.UnscaledNow;
        var selects = World.Input.IsDown(Key.Shift);
        if (World.Input.IsDown(Key.Control))
        {
            if (key == Key.A) SelectAll();
            else if (key is Key.C or Key.X && Caret != Mark && !IsSecret) CopyOut(cuts: key == Key.X);
            return;
        }
        switch (key)
        {
            case Key.Backspace or Key.Delete when Caret != Mark: Replace(Math.Min(Caret, Mark), Math.Max(Caret, Mark), ""); break;
            case Key.Backspace when Caret > 0: Replace(Step(Caret, -1), Caret, ""); break;
            case Key.Delete when Caret < Value.Length: Replace(Caret, Step(Caret, 1), ""); break;
            case Key.Left or Key.Right when Caret != Mark && !selects:
                Move(key == Key.Left ? Math.Min(Caret, Mark) : Math.Max(Caret, Mark), false); break;
            case Key.Left when Caret > 0: Move(Step(Caret, -1), selects); break;
            case Key.Right when Caret < Value.Length: Move(Step(Caret, 1), selects); break;
            case Key.Up when HasManyLines: MoveLine(-1, selects); break;
            case Key.Down when HasManyLines: MoveLine(1, selects); break;
            case Key.Home: Move(0, selects); break;
            case Key.End: Move(Value.Length, selects); break;
            case Key.Enter when HasManyLines: Insert("\n"); break;
            case Key.Enter or Key.Escape:
                World.Input.Focus = null;
                if (key == Key.Enter) Entered.Invoke(Value);
                break;
        }
    }

    private void Replace(int from, int to, string text)
    {
        // Move the caret before the text changes, because an event handler may then set another text.
        var value = string.Concat(Value.AsSpan(0, from), text, Value.AsSpan(to));
        var caret = from + text.Length;
        Caret = Mark = Math.Min(caret, Value.Length);
        Value = value;
        if (Value == value) Caret = Mark = caret;
    }

    private void CopyOut(bool cuts)
    {
        var (from, to) = (Math.Min(Caret, Mark), Math.Max(Caret, Mark));
        World.Input.Copy?.Invoke(Value[from..to]);
        if (cuts) Replace(from, to, "");
    }

    private void Move(int to, bool selects)
    {
        Caret = to;
        if (!selects) Mark = to;
        focusedAt = World.Time.UnscaledNow;
    }

    private void MoveLine(int by, bool selects)
    {
        var layout = Label.Layout;
        var place = PlaceOf(layout, Caret);
        place.Y += layout.LineSize * (by + 0.5f);
        Move(layout.IndexAt(place, Label.Rect.Actual, Label.Align), selects);
    }

    private int Step(int from, int by) => Step(Value, from, by);

    private static int Step(string text, int from, int by)
    {
        var to = from + by;
        return to > 0 && to < text.Length && char.IsLowSurrogate(text[to]) ? to + by : to;
    }
}
