using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>Takes text from the keyboard, typed, composed or pasted.</summary>
public sealed partial class InputField : UIVisual, IPointerDown, IPointerHeld, IPointerClick
{
    private const float BlinkTime = 0.53f;
    private const float CaretWidth = 4;

    private static readonly Color SelectionColor = new(0.48f, 0.77f, 1, 0.5f);

    private float focusedAt;
    private bool isEditing;
    private bool isSelecting;

    public InputField() => TakesPointer = true;

    /// <summary>Shows what was entered, and in its place the hint while nothing is. Lies in the field itself.</summary>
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
            Mark = Math.Min(Mark, value.Length);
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

    /// <summary>The other end of what is selected; where the caret is when nothing is.</summary>
    [NotASetting]
    public int Mark { get; set; }

    public bool IsFocused => World.Input.Focus == this;

    private string Shown => IsSecret ? new string('●', Value.Length) : Value;

    public void Focus()
    {
        if (!IsInteractable) return;
        World.Input.Focus = this;
        Caret = Mark = Value.Length;
        focusedAt = World.Time.UnscaledNow;
        isEditing = true;
        Show();
    }

    /// <summary>Paints the caret and what is selected; the text is the label's.</summary>
    internal override void Paint(UiPainter painter, SKCanvas canvas, Vector2 size, float alpha)
    {
        if (!isEditing) return;
        var layout = Label.Layout;
        var corner = LabelCorner;
        for (var at = Math.Min(Caret, Mark); at < Math.Max(Caret, Mark); at = Step(at, 1))
        {
            var from = PlaceOf(layout, at);
            var to = PlaceOf(layout, Step(at, 1));
            painter.Fill.Color = SelectionColor.WithAlpha(SelectionColor.A * alpha).ToSkia();
            if (to.Y == from.Y) canvas.DrawRect(corner.X + from.X, corner.Y + from.Y, to.X - from.X, layout.LineSize, painter.Fill);
        }
        if ((World.Time.UnscaledNow - focusedAt) % (BlinkTime * 2) > BlinkTime) return;
        var place = corner + PlaceOf(layout, Caret);
        painter.Fill.Color = World.Ui.Theme.Find(Label.Style).TextColor.WithAlpha(alpha).ToSkia();
        canvas.DrawRect(place.X, place.Y + layout.LineSize * 0.05f, CaretWidth, layout.LineSize * 0.9f, painter.Fill);
    }

    void IPointerDown.OnPointerDown(PointerEvent pointer)
    {
        isSelecting = IsFocused;
        if (isSelecting) Move(IndexAt(pointer.Position), World.Input.IsDown(Key.Shift));
    }

    void IPointerHeld.OnPointerHeld(PointerEvent pointer)
    {
        if (isSelecting && IsFocused && pointer.Delta != default) Move(IndexAt(pointer.Position), selects: true);
    }

    void IPointerClick.OnPointerClick(PointerEvent pointer)
    {
        if (IsFocused) return;
        Focus();
        if (IsFocused) Move(IndexAt(pointer.Position), selects: false);
    }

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
        KeepCaretInView();
    }

    private void EndEdit()
    {
        if (!isEditing) return;
        isEditing = false;
        Mark = Caret;
        if (Label.IsAlive()) Label.Rect.Shift = default;
        Show();
        Ended.Invoke(Value);
    }

    private void Show()
    {
        if (!Label.IsAlive()) return;
        Label.Value = Shown;
        if (Hint is { } hint) hint.Object.IsActive = Value.Length == 0 && !isEditing;
    }

    /// <summary>The label's upper left corner in the field's box, y down.</summary>
    private Vector2 LabelCorner
    {
        get
        {
            var place = new Vector2(Label.Transform.LocalPosition.X, Label.Transform.LocalPosition.Y) + Label.Rect.Corner - Rect.Corner;
            return new Vector2(place.X, Rect.Height - place.Y - Label.Rect.Height);
        }
    }

    private Vector2 PlaceOf(TextLayout layout, int index) => layout.PlaceOf(index, Label.Rect.Actual, Label.Align);

    private int IndexAt(Vector2 surface)
    {
        var point = Label.Rect.FromSurface(surface) - Label.Rect.Corner;
        return Label.Layout.IndexAt(point with { Y = Label.Rect.Height - point.Y }, Label.Rect.Actual, Label.Align);
    }

    /// <summary>Moves a text that is longer than its field along with the caret.</summary>
    private void KeepCaretInView()
    {
        var layout = Label.Layout;
        var room = Label.Rect.Actual;
        var place = PlaceOf(layout, Caret);
        var shift = Label.Rect.Shift;
        Label.Rect.Shift = new Vector2(
            layout.Size.X <= room.X ? 0 : Math.Clamp(shift.X, -place.X, MathF.Max(room.X - CaretWidth - place.X, -place.X)),
            layout.Size.Y <= room.Y ? 0 : Math.Clamp(shift.Y, MathF.Min(place.Y + layout.LineSize - room.Y, place.Y), place.Y));
    }
}
