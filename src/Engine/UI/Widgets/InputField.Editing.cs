namespace Engine;

/// <summary>Handles key presses in a text field.</summary>
public sealed partial class InputField
{
    public void SelectAll() => (Mark, Caret) = (0, Value.Length);

    /// <summary>Shortens a text, but doesn't split a character that consists of two UTF-16 units.</summary>
    private static string Shorten(string text, int length) =>
        text[..(length > 0 && char.IsHighSurrogate(text[length - 1]) ? length - 1 : length)];

    private void InsertText(string text)
    {
        text = string.Concat(text.Where(letter => !char.IsControl(letter) || HasManyLines && letter == '\n'));
        if (text.Length == 0) return;
        var (from, to) = (Math.Min(Caret, Mark), Math.Max(Caret, Mark));
        if (MostLetters > 0) text = Shorten(text, Math.Clamp(MostLetters - Value.Length + to - from, 0, text.Length));
        Replace(from, to, text);
    }

    private void HandleKey(Key key)
    {
        focusedAt = World.Time.UnscaledNow;
        var extendsSelection = World.Input.IsDown(Key.Shift);
        if (World.Input.IsDown(Key.Control))
        {
            if (key == Key.A) SelectAll();
            else if (key is Key.C or Key.X && Caret != Mark && !IsSecret) CopySelection(removesText: key == Key.X);
            return;
        }
        switch (key)
        {
            case Key.Backspace or Key.Delete when Caret != Mark: Replace(Math.Min(Caret, Mark), Math.Max(Caret, Mark), ""); break;
            case Key.Backspace when Caret > 0: Replace(Step(Caret, -1), Caret, ""); break;
            case Key.Delete when Caret < Value.Length: Replace(Caret, Step(Caret, 1), ""); break;
            case Key.Left or Key.Right when Caret != Mark && !extendsSelection:
                MoveCaret(key == Key.Left ? Math.Min(Caret, Mark) : Math.Max(Caret, Mark), false); break;
            case Key.Left when Caret > 0: MoveCaret(Step(Caret, -1), extendsSelection); break;
            case Key.Right when Caret < Value.Length: MoveCaret(Step(Caret, 1), extendsSelection); break;
            case Key.Up when HasManyLines: MoveCaretByLines(-1, extendsSelection); break;
            case Key.Down when HasManyLines: MoveCaretByLines(1, extendsSelection); break;
            case Key.Home: MoveCaret(0, extendsSelection); break;
            case Key.End: MoveCaret(Value.Length, extendsSelection); break;
            case Key.Enter when HasManyLines: InsertText("\n"); break;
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

    private void CopySelection(bool removesText)
    {
        var (from, to) = (Math.Min(Caret, Mark), Math.Max(Caret, Mark));
        World.Input.CopyToClipboard?.Invoke(Value[from..to]);
        if (removesText) Replace(from, to, "");
    }

    private void MoveCaret(int index, bool extendsSelection)
    {
        Caret = index;
        if (!extendsSelection) Mark = index;
        focusedAt = World.Time.UnscaledNow;
    }

    private void MoveCaretByLines(int lineCount, bool extendsSelection)
    {
        var layout = Label.Layout;
        var place = GetLetterPosition(layout, Caret);
        place.Y += layout.LineSize * (lineCount + 0.5f);
        MoveCaret(layout.GetIndexAt(place, Label.Rect.Actual, Label.Align), extendsSelection);
    }

    private int Step(int from, int by) => Step(Value, from, by);

    private static int Step(string text, int from, int by)
    {
        var to = from + by;
        return to > 0 && to < text.Length && char.IsLowSurrogate(text[to]) ? to + by : to;
    }
}
