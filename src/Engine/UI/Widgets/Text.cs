using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>Shows text in the UI. Tags, such as those for colours, are only read if <see cref="HasTags"/> is true.</summary>
public sealed class Text : UIVisual, IMeasured
{
    /// <summary>The smallest size to which text can shrink before its end is cut off, as a fraction of its normal size.</summary>
    private const float LeastCutSize = 0.75f;

    private readonly List<(int Start, Color? Color)> colors = [];
    private TextLayout? textLayout;
    private (string Value, float Width, string Style) shapedFor;
    private Vector2 fittedFor;

    public string Value { get; set => Set(ref field, value ?? ""); } = "";

    /// <summary>The name of a style in the theme. It determines the text's size, weight and colour.</summary>
    public string Style { get; set => Set(ref field, value); } = "body";

    /// <summary>The text size in surface units, or 0 to use the style's size.</summary>
    public float TextSize { get; set => Set(ref field, value); }

    /// <summary>The position of the text in its box, from 0 at the left and top to 1 at the right and bottom.</summary>
    public Vector2 Align { get; set => Set(ref field, value); } = new(0.5f);

    /// <summary>Whether long lines continue on the next line, instead of extending beyond the box.</summary>
    public bool Wraps { get; set => Set(ref field, value); } = true;

    /// <summary>The maximum number of lines, or 0 for any number. Longer text is cut off.</summary>
    public int MostLines { get; set => Set(ref field, value); }

    /// <summary>The maximum width, in surface units, of a box that adapts to its text.</summary>
    public float MostWidth { get; set => Set(ref field, value); } = float.PositiveInfinity;

    /// <summary>Whether the text gets smaller if it doesn't fit into its box.</summary>
    public bool Shrinks { get; set => Set(ref field, value); }

    /// <summary>
    /// Whether to read tags, such as "&lt;color=#RRGGBB&gt;" and "&lt;sprite=1&gt;". Never use it for text that players have written.
    /// </summary>
    public bool HasTags { get; set => Set(ref field, value); }

    /// <summary>The emoji for the tags "&lt;sprite=0&gt;", "&lt;sprite=1&gt;" and so on, separated by spaces.</summary>
    public string Sprites { get; set => Set(ref field, value); } = "";

    /// <summary>The colour of the text, or null for the style's colour.</summary>
    public Color? Ink { get; set; }

    /// <summary>The colour of the outline, or null for the style's outline colour.</summary>
    public Color? Outline { get; set; }

    /// <summary>The text, divided into lines that fit into its box.</summary>
    internal TextLayout Layout => FitIntoBox(Rect.Actual, Look);

    private Style Look => World.Ui.Theme.FindStyle(Style);

    public Vector2 Measure(float availableWidth) =>
        GetTextLayout(Wraps ? MathF.Min(availableWidth, MostWidth) : float.PositiveInfinity, GetTextSize(Look)).Size;

    internal override void Paint(UiPainter painter, SKCanvas canvas, Vector2 size, float alpha)
    {
        if (Value.Length == 0) return;
        var look = Look;
        var text = FitIntoBox(size, look);
        var color = (Ink ?? look.TextColor) * Color;
        var outline = Outline ?? look.TextOutline;
        if (outline.A > 0)
        {
            painter.Stroke.StrokeWidth = GetTextSize(look) * 0.16f;
            text.Paint(canvas, size, Align, painter.Stroke, outline.WithAlpha(outline.A * color.A * alpha).ToSkia(), useTagColors: false);
        }
        text.Paint(canvas, size, Align, painter.Fill, color.WithAlpha(color.A * alpha).ToSkia(), useTagColors: HasTags);
    }

    /// <summary>Discards the division into lines, so that it is calculated again.</summary>
    internal void ClearLayout() => shapedFor = default;

    protected override void OnDestroy() => textLayout?.Dispose();

    private float GetTextSize(Style style) => TextSize > 0 ? TextSize : style.TextSize;

    private TextLayout FitIntoBox(Vector2 box, Style style)
    {
        var size = GetTextSize(style);
        var width = Wraps ? box.X : float.PositiveInfinity;
        // In a box of a different size, the text may need a different size, too.
        if (Shrinks && fittedFor != box) ClearLayout();
        fittedFor = box;
        var text = GetTextLayout(width, size);
        if (!Shrinks) return text;
        var least = size * LeastCutSize;
        while (size > 12 && (text.Size.X > box.X + 1 || text.Size.Y > box.Y + 1 || text.IsCut && size > least))
            text = GetTextLayout(width, size -= 2);
        shapedFor.Width = width;
        return text;
    }

    private TextLayout GetTextLayout(float width, float size)
    {
        var isSame = textLayout is not null && shapedFor == (Value, width, Style) && (Shrinks || textLayout.LineSize == size * 1.3f);
        if (isSame && textLayout!.LineSize <= size * 1.3f + 0.01f) return textLayout;
        textLayout?.Dispose();
        var plain = HasTags ? RichText.ParseTags(Value, Sprites, colors) : Value;
        textLayout = TextLayout.Create(plain, size, Look.IsBold, width, MostLines, HasTags ? colors : null, isEven: Align.X == 0.5f);
        shapedFor = (Value, width, Style);
        return textLayout;
    }

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        if (!IsCreated) return;
        ClearLayout();
        Rect.MarkLayoutStale();
    }
}
