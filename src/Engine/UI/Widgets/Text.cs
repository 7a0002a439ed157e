using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>A text. What other people wrote is shown letter by letter; colour tags count only where asked for.</summary>
public sealed class Text : UIVisual, IMeasured
{
    /// <summary>How small letters become, against the usual, before some are left out.</summary>
    private const float LeastCutSize = 0.75f;

    private readonly List<(int Start, Color? Color)> colors = [];
    private TextLayout? shaped;
    private (string Value, float Width, string Style) shapedFor;
    private Vector2 fittedFor;

    /// <summary>What it says.</summary>
    public string Value { get; set => Set(ref field, value ?? ""); } = "";

    /// <summary>The theme's style that gives size, weight and colour.</summary>
    public string Style { get; set => Set(ref field, value); } = "body";

    /// <summary>Another size than the style's; 0 for that.</summary>
    public float TextSize { get; set => Set(ref field, value); }

    /// <summary>Where the lines stand in their box: 0 at the left and top to 1 at the right and bottom.</summary>
    public Vector2 Align { get; set => Set(ref field, value); } = new(0.5f);

    /// <summary>Breaks lines that are longer than the box; else one line that may stand out.</summary>
    public bool Wraps { get; set => Set(ref field, value); } = true;

    /// <summary>Lines beyond this are cut; 0 for any number.</summary>
    public int MostLines { get; set => Set(ref field, value); }

    /// <summary>A text that is as wide as its letters grows no wider than this.</summary>
    public float MostWidth { get; set => Set(ref field, value); } = float.PositiveInfinity;

    /// <summary>Makes the letters smaller until the text fits its box. One of so many lines is cut before it is hard to read.</summary>
    public bool Shrinks { get; set => Set(ref field, value); }

    /// <summary>Reads "&lt;color=#RRGGBB&gt;" and "&lt;sprite=1&gt;" tags. Only for the program's own texts.</summary>
    public bool HasTags { get; set => Set(ref field, value); }

    /// <summary>The emoji that sprite tags stand for, by number from 0, with spaces between.</summary>
    public string Sprites { get; set => Set(ref field, value); } = "";

    /// <summary>Another color than the style's.</summary>
    public Color? Ink { get; set; }

    /// <summary>Another outline than the style's.</summary>
    public Color? Outline { get; set; }

    /// <summary>The text as it stands in its box.</summary>
    internal TextLayout Layout => Fitted(Rect.Actual, Look);

    private Style Look => World.Ui.Theme.Find(Style);

    public Vector2 Measure(float width) => Shape(Wraps ? MathF.Min(width, MostWidth) : float.PositiveInfinity, SizeOf(Look)).Size;

    internal override void Paint(UiPainter painter, SKCanvas canvas, Vector2 size, float alpha)
    {
        if (Value.Length == 0) return;
        var look = Look;
        var text = Fitted(size, look);
        var color = (Ink ?? look.TextColor) * Color;
        var outline = Outline ?? look.TextOutline;
        if (outline.A > 0)
        {
            painter.Stroke.StrokeWidth = SizeOf(look) * 0.16f;
            text.Paint(canvas, size, Align, painter.Stroke, outline.WithAlpha(outline.A * color.A * alpha).ToSkia(), ownColors: false);
        }
        text.Paint(canvas, size, Align, painter.Fill, color.WithAlpha(color.A * alpha).ToSkia(), ownColors: HasTags);
    }

    /// <summary>Drops what is known of its letters.</summary>
    internal void Forget() => shapedFor = default;

    protected override void OnDestroy() => shaped?.Dispose();

    private float SizeOf(Style look) => TextSize > 0 ? TextSize : look.TextSize;

    private TextLayout Fitted(Vector2 box, Style look)
    {
        var size = SizeOf(look);
        var width = Wraps ? box.X : float.PositiveInfinity;
        // In a larger box the letters may grow again.
        if (Shrinks && fittedFor != box) Forget();
        fittedFor = box;
        var text = Shape(width, size);
        if (!Shrinks) return text;
        var least = size * LeastCutSize;
        while (size > 12 && (text.Size.X > box.X + 1 || text.Size.Y > box.Y + 1 || text.IsCut && size > least))
            text = Shape(width, size -= 2);
        shapedFor.Width = width;
        return text;
    }

    private TextLayout Shape(float width, float size)
    {
        var isSame = shaped is not null && shapedFor == (Value, width, Style) && (Shrinks || shaped.LineSize == size * 1.3f);
        if (isSame && shaped!.LineSize <= size * 1.3f + 0.01f) return shaped;
        shaped?.Dispose();
        var plain = HasTags ? RichText.Read(Value, Sprites, colors) : Value;
        shaped = TextLayout.Make(plain, size, Look.IsBold, width, MostLines, HasTags ? colors : null, isEven: Align.X == 0.5f);
        shapedFor = (Value, width, Style);
        return shaped;
    }

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        if (!IsCreated) return;
        Forget();
        Rect.MarkStale();
    }
}
