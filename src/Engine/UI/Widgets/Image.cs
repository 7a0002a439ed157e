/*
 * Paints a themed box, a sprite, or the sprite on top of the box, with the origin at the upper
 * left corner. Paint clips the canvas to the filled share first, so a partly filled picture is cut
 * off rather than squeezed. The paint belongs to the painter and is shared, so its colour filter
 * must be cleared after each sprite.
 */
using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>A picture, a box in a style of the theme, or a picture inside a box.</summary>
public sealed class Image : UIVisual, IMeasured
{
    public Image() => TakesPointer = true;

    /// <summary>The name of the box's style in the theme. It is empty if there is only a picture.</summary>
    public string Style { get; set; } = "";

    public Sprite? Sprite
    {
        get;
        set
        {
            // The sprite's size feeds Measure, so a different sprite makes the layout stale, while
            // setting the same one again costs nothing.
            if (field == value) return;
            field = value;
            if (IsCreated) Rect.MarkLayoutStale();
        }
    }

    /// <summary>Whether the picture keeps its proportions when it is scaled.</summary>
    public bool KeepsShape { get; set; } = true;

    /// <summary>How much of the picture is visible, from 0 to 1.</summary>
    public float Fill { get; set; } = 1;

    public FillFrom FillFrom { get; set; }

    public Vector2 Measure(float availableWidth) => Sprite is { } sprite ? new Vector2(sprite.Width, sprite.Height) : default;

    public void SetNativeSize()
    {
        if (Sprite is { } sprite) Rect.Size = new Vector2(sprite.Width, sprite.Height);
    }

    internal override void Paint(UiPainter painter, SKCanvas canvas, Vector2 size, float alpha)
    {
        var share = Math.Clamp(Fill, 0, 1);
        if (share <= 0) return;
        if (share < 1)
        {
            canvas.Save();
            ClipToFilledPart(canvas, size, share);
        }
        // With a sprite, Color tints only the sprite and the box keeps its style's colours.
        // Without one, Color tints the box.
        if (Style.Length > 0)
            painter.Box(canvas, painter.World.Ui.Theme.FindStyle(Style), size, Sprite is null ? Color : Color.White, alpha);
        if (Sprite is { } sprite) PaintSprite(painter, canvas, sprite, size, alpha);
        if (share < 1) canvas.Restore();
    }

    private void PaintSprite(UiPainter painter, SKCanvas canvas, Sprite sprite, Vector2 size, float alpha)
    {
        var paint = painter.Fill;
        paint.Color = SKColors.White.WithAlpha((byte)(255 * Math.Clamp(Color.A * alpha, 0, 1)));
        // The opacity is already in the paint's colour, so the tint is made opaque. Otherwise the
        // opacity would count twice.
        paint.ColorFilter = Color is { R: 1, G: 1, B: 1 } ? null : painter.GetTintFilter(Color.WithAlpha(1));
        if (sprite.Border != default)
        {
            var border = sprite.Border;
            // The border holds the left, top, right and bottom insets in pixels. With 20 on each
            // side of a sprite 100 wide, only columns 20 to 80 stretch. KeepsShape has no effect
            // here.
            var middle = new SKRectI((int)border.X, (int)border.Y, sprite.Width - (int)border.Z, sprite.Height - (int)border.W);
            canvas.DrawImageNinePatch(sprite.Image, middle, SKRect.Create(size.X, size.Y), SKFilterMode.Linear, paint);
        }
        else
        {
            var target = SKRect.Create(size.X, size.Y);
            if (KeepsShape)
            {
                // The smaller ratio makes the whole sprite fit. A 200 by 100 sprite in a 100 by
                // 100 box gets scale 0.5, and is painted 100 by 50, starting at y = 25.
                var scale = MathF.Min(size.X / sprite.Width, size.Y / sprite.Height);
                var (width, height) = (sprite.Width * scale, sprite.Height * scale);
                target = SKRect.Create((size.X - width) / 2, (size.Y - height) / 2, width, height);
            }
            canvas.DrawImage(sprite.Image, target, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), paint);
        }
        paint.ColorFilter = null;
    }

    private void ClipToFilledPart(SKCanvas canvas, Vector2 size, float filledShare)
    {
        if (FillFrom != FillFrom.Around)
        {
            // As y points down, filling from the bottom moves the upper edge: a quarter of a
            // height of 100 starts at y = 75.
            canvas.ClipRect(FillFrom switch
            {
                FillFrom.Left => new SKRect(0, 0, size.X * filledShare, size.Y),
                FillFrom.Right => new SKRect(size.X * (1 - filledShare), 0, size.X, size.Y),
                FillFrom.Bottom => new SKRect(0, size.Y * (1 - filledShare), size.X, size.Y),
                _ => new SKRect(0, 0, size.X, size.Y * filledShare),
            });
            return;
        }
        using var wedge = new SKPathBuilder();
        // The box's diagonal as radius keeps the arc outside the box, so only the wedge's straight
        // edges show. The angle -90 is the top, and a share of 0.25 sweeps about 90 degrees, over
        // the upper right quarter.
        var reach = size.Length();
        wedge.MoveTo(size.X / 2, size.Y / 2);
        wedge.ArcTo(SKRect.Create(size.X / 2 - reach, size.Y / 2 - reach, reach * 2, reach * 2), -90, 359.9f * filledShare, false);
        wedge.Close();
        using var path = wedge.Detach();
        canvas.ClipPath(path, antialias: true);
    }
}
