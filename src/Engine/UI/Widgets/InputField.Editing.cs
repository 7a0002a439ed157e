/*
 * Turns typed text and key strokes into changes of the text, the caret and the selection. Once per
 * frame, AddTypedText passes typed text to InsertText and then each key stroke to HandleKey. Every
 * edit made here ends in ReplaceText, which assigns Value, and that setter limits the length and
 * raises Changed. The selection lies between Caret and SelectionAnchor, whichever comes first, and
 * both count UTF-16 units.
 */
namespace Engine;

/// <summary>Handles key presses in a text field.</summary>
public sealed partial class InputField
{
    public void SelectAll() => (SelectionAnchor, Caret) = (0, Value.Length);

    /// <summary>Shortens text without cutting an emoji in half. An emoji takes up two UTF-16 units.</summary>
    private static string Shorten(string text, int length) =>
        text[..(length > 0 && char.IsHighSurrogate(text[length - 1]) ? length - 1 : length)];

    private void InsertText(string text)
    {
        text = string.Concat(text.Where(letter => !char.IsControl(letter) || HasManyLines && letter == '\n'));
        // EndEditing also passes empty text. Without this return, that would delete the selection.
        if (text.Length == 0) return;
        var (from, to) = (Math.Min(Caret, SelectionAnchor), Math.Max(Caret, SelectionAnchor));
        // Cut the new text here, because the setter of Value would cut the end of the whole text
        // instead. With a limit of 10, 9 units present and 3 selected, 4 units fit.
        if (MostLetters > 0) text = Shorten(text, Math.Clamp(MostLetters - Value.Length + to - from, 0, text.Length));
        ReplaceText(from, to, text);
    }

    private void HandleKey(Key key)
    {
        focusedAt = World.Time.UnscaledNow;
        var extendsSelection = World.Input.IsDown(Key.Shift);
        if (World.Input.IsDown(Key.Control))
        {
            if (key == Key.A) SelectAll();
            else if (key is Key.C or Key.X && Caret != SelectionAnchor && !IsSecret) CopySelection(removesText: key == Key.X);
            return;
        }
        switch (key)
        {
            case Key.Backspace or Key.Delete when Caret != SelectionAnchor: ReplaceText(
                Math.Min(Caret, SelectionAnchor), Math.Max(Caret, SelectionAnchor), ""); break;
            case Key.Backspace when Caret > 0: ReplaceText(Step(Caret, -1), Caret, ""); break;
            case Key.Delete when Caret < Value.Length: ReplaceText(Caret, Step(Caret, 1), ""); break;
            // Without Shift, an arrow key only collapses the selection: from 2 to 5, Left goes to
            // 2 and Right to 5.
            case Key.Left or Key.Right when Caret != SelectionAnchor && !extendsSelection:
                MoveCaret(key == Key.Left ? Math.Min(Caret, SelectionAnchor) : Math.Max(Caret, SelectionAnchor), false); break;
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

    private void ReplaceText(int startIndex, int endIndex, string text)
    {
        // Move the caret before the text changes, because an event handler may replace the text again.
        var value = string.Concat(Value.AsSpan(0, startIndex), text, Value.AsSpan(endIndex));
        var caret = startIndex + text.Length;
        Caret = SelectionAnchor = Math.Min(caret, Value.Length);
        Value = value;
        // The setter moves a caret at the old end to the new end. Inserting "XYZ" at 1 in "abc"
        // gives 3, then 6, and this restores 4. If a handler has changed the text, the index no
        // longer applies.
        if (Value == value) Caret = SelectionAnchor = caret;
    }

    private void CopySelection(bool removesText)
    {
        var (from, to) = (Math.Min(Caret, SelectionAnchor), Math.Max(Caret, SelectionAnchor));
        World.Input.CopyToClipboard?.Invoke(Value[from..to]);
        if (removesText) ReplaceText(from, to, "");
    }

    private void MoveCaret(int index, bool extendsSelection)
    {
        // Leaving the anchor behind is what extends the selection.
        Caret = index;
        if (!extendsSelection) SelectionAnchor = index;
        focusedAt = World.Time.UnscaledNow;
    }

    private void MoveCaretByLines(int lineCount, bool extendsSelection)
    {
        var layout = Label.Layout;
        var place = GetLetterPosition(layout, Caret);
        // Aim at the middle of the target line: 1.5 lines below the current line's top for 1, half
        // a line above it for -1.
        place.Y += layout.LineSize * (lineCount + 0.5f);
        MoveCaret(layout.GetIndexAt(place, Label.Rect.Actual, Label.Align), extendsSelection);
    }

    private int Step(int letterIndex, int direction) => Step(Value, letterIndex, direction);

    private static int Step(string text, int letterIndex, int direction)
    {
        // Callers check the bounds. With a surrogate pair at 1 and 2, stepping from 1 gives 3, and
        // back from 3 gives 1.
        var to = letterIndex + direction;
        return to > 0 && to < text.Length && char.IsLowSurrogate(text[to]) ? to + direction : to;
    }
}
