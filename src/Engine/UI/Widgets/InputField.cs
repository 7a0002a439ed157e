using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>A text field. The player can type text, paste it, or compose it with an input method.</summary>
public sealed partial class InputField : UIVisual, IPointerDown, IPointerHeld, IPointerClick
{
    private const float BlinkTime = 0.53f;
    private const float CaretWidth = 4;
    private const float UnderlineHeight = 3;

    private static readonly Color SelectionColor = new(0.48f, 0.77f, 1, 0.5f);

    private float focusedAt;
    private bool isEditing;
    private bool isSelecting;

    /// <summary>The number of the last frame in which typed text was added.</summary>
    private int lastTypedFrame = -1;

    /// <summary>Text that the player is still composing with an input method, such as pinyin.</summary>
    private string composition = "";

    public InputField() => TakesPointer = true;

    /// <summary>
    /// Shows the text that was entered. While there is none and the player isn't editing the field, <see cref="Hint"/> is visible instead.
    /// </summary>
    public Text Label { get; set; } = null!;

    public Text? Hint { get; set; }

    public string Value
    {
        get;
        set
        {
            value ??= "";
            if (MostLetters > 0 && value.Length > MostLetters) value = Shorten(value, MostLetters);
            if (field == value) return;
            // Keep the caret at the end if it was there before the text changed.
            var isAtEnd = Math.Min(Caret, SelectionAnchor) == field.Length;
            field = value;
            Caret = isAtEnd ? value.Length : Math.Min(Caret, value.Length);
            SelectionAnchor = isAtEnd ? value.Length : Math.Min(SelectionAnchor, value.Length);
            if (!IsCreated) return;
            Show();
            Changed.Invoke(value);
        }
    } = "";

    /// <summary>The maximum length of the text in UTF-16 units, or 0 if there is none.</summary>
    public int MostLetters { get; set; }

    public bool IsSecret { get; set; }

    public bool HasManyLines { get; set; }

    public bool IsInteractable { get; set; } = true;

    public Signal<string> Changed { get; set; } = new();

    /// <summary>Raised when the player stops editing, for example by clicking somewhere else.</summary>
    public Signal<string> Ended { get; set; } = new();

    /// <summary>Raised when the player presses Enter, after the field has lost the keyboard focus.</summary>
    public Signal<string> Entered { get; set; } = new();

    [NotASetting]
    public int Caret { get; set; }

    /// <summary>The end of the selection that is opposite the caret. It equals <see cref="Caret"/> if nothing is selected.</summary>
    [NotASetting]
    public int SelectionAnchor { get; set; }

    public bool IsFocused => World.Input.Focus == this;

    /// <summary>Whether the field contains no text at all, not even unfinished text from an input method.</summary>
    public bool IsEmpty => Value.Length == 0 && composition.Length == 0;

    /// <summary>
    /// The lower left and upper right corners of the caret, in surface coordinates. Input methods show their suggestions next to it.
    /// </summary>
    public (Vector2 Low, Vector2 High) CaretBox
    {
        get
        {
            var place = LabelCorner + GetLetterPosition(Label.Layout, ShownCaretIndex);
            var (top, bottom) = HasManyLines ? (place.Y, place.Y + Label.Layout.LineSize) : (0, Rect.Height);
            return (At(place.X, bottom), At(place.X + CaretWidth, top));

            Vector2 At(float x, float y) => Rect.ToSurface(Rect.Corner + new Vector2(x, Rect.Height - y));
        }
    }

    private int SelectionStart => Math.Min(Caret, SelectionAnchor);

    private int SelectionEnd => Math.Max(Caret, SelectionAnchor);

    private int ShownCaretIndex => composition.Length > 0 ? SelectionStart + composition.Length : Caret;

    private string ShownText
    {
        get
        {
            var text = composition.Length > 0
                ? string.Concat(Value.AsSpan(0, SelectionStart), composition, Value.AsSpan(SelectionEnd))
                : Value;
            return IsSecret ? new string('●', text.Length) : text;
        }
    }

    public void Focus()
    {
        if (!IsInteractable) return;
        World.Input.Focus = this;
        Caret = SelectionAnchor = Value.Length;
        focusedAt = World.Time.UnscaledNow;
        isEditing = true;
        Show();
    }

    /// <summary>Clears the text, and releases the keyboard focus.</summary>
    public void ClearAndUnfocus()
    {
        if (IsFocused) World.Input.Focus = null;
        composition = Value = "";
    }

    /// <summary>Paints the caret and the selection. The label paints the text itself.</summary>
    internal override void Paint(UiPainter painter, SKCanvas canvas, Vector2 size, float alpha)
    {
        if (!isEditing) return;
        var layout = Label.Layout;
        var corner = LabelCorner;
        var ink = World.Ui.Theme.FindStyle(Label.Style).TextColor.WithAlpha(alpha).ToSkia();
        var isComposing = composition.Length > 0;
        painter.Fill.Color = isComposing ? ink : SelectionColor.WithAlpha(SelectionColor.A * alpha).ToSkia();
        var height = isComposing ? UnderlineHeight : layout.LineSize;
        for (var at = SelectionStart; at < (isComposing ? ShownCaretIndex : SelectionEnd); at = Step(Label.Value, at, 1))
        {
            var from = GetLetterPosition(layout, at);
            var to = GetLetterPosition(layout, Step(Label.Value, at, 1));
            if (to.Y == from.Y)
                canvas.DrawRect(corner.X + from.X, corner.Y + from.Y + layout.LineSize - height, to.X - from.X, height, painter.Fill);
        }
        if ((World.Time.UnscaledNow - focusedAt) % (BlinkTime * 2) > BlinkTime) return;
        var place = corner + GetLetterPosition(layout, ShownCaretIndex);
        painter.Fill.Color = ink;
        canvas.DrawRect(place.X, place.Y + layout.LineSize * 0.05f, CaretWidth, layout.LineSize * 0.9f, painter.Fill);
    }

    void IPointerDown.OnPointerDown(PointerEvent pointer)
    {
        isSelecting = IsFocused;
        if (isSelecting) MoveCaret(GetIndexAt(pointer.Position), World.Input.IsDown(Key.Shift));
    }

    void IPointerHeld.OnPointerHeld(PointerEvent pointer)
    {
        if (isSelecting && IsFocused && pointer.Delta != default) MoveCaret(GetIndexAt(pointer.Position), extendsSelection: true);
    }

    void IPointerClick.OnPointerClick(PointerEvent pointer)
    {
        if (IsFocused) return;
        Focus();
        if (IsFocused) MoveCaret(GetIndexAt(pointer.Position), extendsSelection: false);
    }

    protected override void OnEnable() => Show();

    protected override void OnDisable() => EndEditing();

    protected override void OnFrame()
    {
        if (!IsFocused)
        {
            EndEditing();
            return;
        }
        AddTypedText();
        KeepCaretInView();
    }

    /// <summary>Adds the text that was typed in this frame. It must run before a click can move the keyboard focus.</summary>
    internal void AddTypedText()
    {
        if (lastTypedFrame == World.Time.Frame) return;
        lastTypedFrame = World.Time.Frame;
        var frame = World.Input.Frame;
        if (frame.Text.Length > 0) InsertText(frame.Text);
        foreach (var key in frame.KeyStrokes) HandleKey(key);
        SetComposition(frame.Composition);
    }

    private void SetComposition(string unfinishedText)
    {
        if (unfinishedText == composition) return;
        composition = unfinishedText;
        focusedAt = World.Time.UnscaledNow;
        Show();
    }

    private void EndEditing()
    {
        if (!isEditing) return;
        isEditing = false;
        // Keep the unfinished text of an input method. Otherwise, it would be lost.
        var rest = composition;
        composition = "";
        InsertText(rest);
        SelectionAnchor = Caret;
        if (Label.IsAlive()) Label.Rect.Shift = default;
        Show();
        Ended.Invoke(Value);
    }

    private void Show()
    {
        if (!Label.IsAlive()) return;
        Label.Value = ShownText;
        if (Hint is { } hint) hint.Object.IsActive = Value.Length == 0 && !isEditing;
    }

    /// <summary>The label's upper left corner, relative to the field's upper left corner. Y points down.</summary>
    private Vector2 LabelCorner
    {
        get
        {
            var place = Rect.FromSurface(Label.Rect.ToSurface(Label.Rect.Corner)) - Rect.Corner;
            return new Vector2(place.X, Rect.Height - place.Y - Label.Rect.Height);
        }
    }

    private Vector2 GetLetterPosition(TextLayout layout, int letterIndex) =>
        layout.GetLetterPosition(letterIndex, Label.Rect.Actual, Label.Align);

    private int GetIndexAt(Vector2 surfacePoint)
    {
        var point = Label.Rect.FromSurface(surfacePoint) - Label.Rect.Corner;
        return Math.Min(
            Label.Layout.GetIndexAt(point with { Y = Label.Rect.Height - point.Y }, Label.Rect.Actual, Label.Align), Value.Length);
    }

    /// <summary>Scrolls long text so that the caret stays visible.</summary>
    private void KeepCaretInView()
    {
        var layout = Label.Layout;
        var room = Label.Rect.Actual;
        var place = GetLetterPosition(layout, ShownCaretIndex);
        var shift = Label.Rect.Shift;
        Label.Rect.Shift = new Vector2(
            layout.Size.X <= room.X ? 0 : Math.Clamp(shift.X, -place.X, MathF.Max(room.X - CaretWidth - place.X, -place.X)),
            layout.Size.Y <= room.Y ? 0 : Math.Clamp(shift.Y, MathF.Min(place.Y + layout.LineSize - room.Y, place.Y), place.Y));
    }
}
