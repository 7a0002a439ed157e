using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>Takes text from the keyboard, typed, composed or pasted.</summary>
public sealed class InputField : UIVisual, IPointerClick
{
    private const float BlinkTime = 0.53f;

    private float focusedAt;
    private bool isEditing;

    public InputField() => TakesPointer = true;

    /// <summary>Shows what was entered, and in its place the hint while nothing is.</summary>
    public Text Label { get; set; } = null!;

    public Text? Hint { get; set; }

    public string Value
    {
        get;
        set
        {
            value ??= "";
            if (MostLetters > 0 && value.Length > MostLetters) value = Cut(value, MostLetters);
            if (field == value) return;
            field = value;
            Caret = Math.Min(Caret, value.Length);
            if (!IsCreated) return;
            Show();
            Changed.Invoke(value);
        }
    } = "";

    /// <summary>The longest text, in UTF-16 units; 0 for any.</summary>
    public int MostLetters { get; set; }

    public bool IsSecret { get; set; }

    public bool HasManyLines { get; set; }

    public bool IsInteractable { get; set; } = true;

    public Signal<string> Changed { get; set; } = new();

    /// <summary>Raised when the player has finished: by Enter, or by going elsewhere.</summary>
    public Signal<string> Ended { get; set; } = new();

    [NotASetting]
    public int Caret { get; set; }

    public bool IsFocused => World.Input.Focus == this;

    public void Focus()
    {
        if (!IsInteractable) return;
        World.Input.Focus = this;
        Caret = Value.Length;
        focusedAt = World.Time.UnscaledNow;
        isEditing = true;
        Show();
    }

    /// <summary>Paints the caret; the text is the label's.</summary>
    internal override void Paint(UiPainter painter, SKCanvas canvas, Vector2 size, float alpha)
    {
        if (!isEditing || (World.Time.UnscaledNow - focusedAt) % (BlinkTime * 2) > BlinkTime) return;
        var look = World.Ui.Theme.Find(Label.Style);
        var text = Shown;
        var letters = Label.TextSize > 0 ? Label.TextSize : look.TextSize;
        var line = text[..Caret][(text[..Caret].LastIndexOf('\n') + 1)..];
        var rows = text.AsSpan(0, Caret).Count('\n');
        var free = Label.Rect.Width - TextLayout.WidthOf(text, letters, look.IsBold);
        var x = Label.Transform.LocalPosition.X + Label.Rect.Corner.X - Rect.Corner.X + free * Label.Align.X + TextLayout.WidthOf(line, letters, look.IsBold);
        var y = HasManyLines ? rows * letters * 1.3f + size.Y / 2 - Label.Transform.LocalPosition.Y - Label.Rect.Height / 2 : (size.Y - letters * 1.2f) / 2;
        painter.Fill.Color = look.TextColor.WithAlpha(alpha).ToSkia();
        canvas.DrawRect(x + 1, y, 4, letters * 1.2f, painter.Fill);
    }

    private string Shown => IsSecret ? new string('●', Value.Length) : Value;

    void IPointerClick.OnPointerClick(PointerEvent pointer) => Focus();

    protected override void OnEnable() => Show();

    protected override void OnDisable() => EndEdit();

    protected override void OnFrame()
    {
        if (!IsFocused)
        {
            EndEdit();
            return;
        }
        var frame = World.Input.Frame;
        if (frame.Text.Length > 0) Insert(frame.Text);
        foreach (var key in frame.Strokes) Take(key);
        Show();
    }

    /// <summary>Cuts a text without tearing a letter that takes two units.</summary>
    private static string Cut(string text, int length) => text[..(char.IsHighSurrogate(text[length - 1]) ? length - 1 : length)];

    private void Insert(string text)
    {
        text = string.Concat(text.Where(letter => !char.IsControl(letter) || HasManyLines && letter == '\n'));
        if (MostLetters > 0 && Value.Length + text.Length > MostLetters)
        {
            var room = MostLetters - Value.Length;
            if (room <= 0) return;
            text = Cut(text, room);
        }
        var at = Caret + text.Length;
        Value = Value.Insert(Caret, text);
        Caret = Math.Min(at, Value.Length);
    }

    private void Take(Key key)
    {
        switch (key)
        {
            case Key.Backspace when Caret > 0: Remove(Step(Caret, -1), Caret); break;
            case Key.Delete when Caret < Value.Length: Remove(Caret, Step(Caret, 1)); break;
            case Key.Left when Caret > 0: Caret = Step(Caret, -1); break;
            case Key.Right when Caret < Value.Length: Caret = Step(Caret, 1); break;
            case Key.Home: Caret = 0; break;
            case Key.End: Caret = Value.Length; break;
            case Key.Enter when HasManyLines: Insert("\n"); break;
            case Key.Enter or Key.Escape: World.Input.Focus = null; break;
        }
        focusedAt = World.Time.UnscaledNow;
    }

    private void Remove(int from, int to)
    {
        Caret = from;
        Value = Value.Remove(from, to - from);
        Caret = from;
    }

    private int Step(int from, int by)
    {
        var to = from + by;
        return to > 0 && to < Value.Length && char.IsLowSurrogate(Value[to]) ? to + by : to;
    }

    private void EndEdit()
    {
        if (!isEditing) return;
        isEditing = false;
        Show();
        Ended.Invoke(Value);
    }

    private void Show()
    {
        if (!Label.IsAlive()) return;
        Label.Value = Shown;
        if (Hint is { } hint) hint.Object.IsActive = Value.Length == 0 && !isEditing;
    }
}
