using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>Paints all objects of a UI canvas, from back to front. Shadows and gradients are kept for later frames.</summary>
internal sealed class UiPainter(World world)
{
    /// <summary>
    /// How far content may extend beyond the edge of a scrolling list, in surface units. Otherwise, buttons that grow under the pointer
    /// would be cut off.
    /// </summary>
    private const float ListOverflow = 10;

    private readonly Dictionary<(Vector4 Radius, float Blur, Color Color), (SKImage Image, SKLattice Parts)> shadows = [];
    private readonly Dictionary<(Color From, Color To, float Height), SKShader> gradients = [];
    private readonly Dictionary<Color, SKColorFilter> tints = [];
    private readonly SKRoundRect shape = new();

    public World World => world;

    /// <summary>A paint for filled shapes, which all UI components share. They set its colour and shader before each use.</summary>
    public SKPaint Fill { get; } = new() { IsAntialias = true };

    public SKPaint Stroke { get; } = new() { IsAntialias = true, IsStroke = true, StrokeJoin = SKStrokeJoin.Round };

    public void Paint(SKCanvas canvas, UICanvas root, float scale)
    {
        var size = world.Surface.Size;
        var saved = canvas.Save();
        canvas.Scale(scale);
        canvas.Translate(size.X / 2, size.Y / 2);
        PaintContent(canvas, root.Object, 1);
        canvas.RestoreToCount(saved);
    }

    /// <summary>Fills the canvas with the colours of a style, including the area around the surface.</summary>
    public void FillCanvas(SKCanvas canvas, Style style, float scale)
    {
        canvas.Save();
        canvas.Scale(scale);
        Fill.Shader = GetGradient(style.Fill, style.FillEnd ?? style.Fill, world.Surface.Height);
        Fill.Color = SKColors.White;
        canvas.DrawPaint(Fill);
        Fill.Shader = null;
        canvas.Restore();
    }

    /// <summary>Paints a box with its shadow and border.</summary>
    public void Box(SKCanvas canvas, Style style, Vector2 size, Color tint, float alpha)
    {
        if (size.X <= 0 || size.Y <= 0) return;
        if (style.Shadow > 0) PaintShadow(canvas, style, size, tint.A * alpha);
        SetCorners(shape, SKRect.Create(size.X, size.Y), style.Radius);
        if (style.Fill.A > 0)
        {
            Fill.Shader = style.FillEnd is { } end ? GetGradient(style.Fill * tint, end * tint, size.Y) : null;
            Fill.Color = Fill.Shader is null
                ? (style.Fill * tint).WithAlpha(style.Fill.A * tint.A * alpha).ToSkia()
                : SKColors.White.WithAlpha((byte)(255 * alpha));
            canvas.DrawRoundRect(shape, Fill);
            Fill.Shader = null;
        }
        if (style.BorderWidth <= 0) return;
        var inset = style.BorderWidth / 2;
        SetCorners(shape, new SKRect(inset, inset, size.X - inset, size.Y - inset), style.Radius - new Vector4(inset));
        Stroke.StrokeWidth = style.BorderWidth;
        Stroke.Color = style.Border.WithAlpha(style.Border.A * tint.A * alpha).ToSkia();
        canvas.DrawRoundRect(shape, Stroke);
    }

    /// <summary>Returns a filter that tints a picture.</summary>
    public SKColorFilter GetTintFilter(Color color)
    {
        if (tints.TryGetValue(color, out var known)) return known;
        ClearIfFull(tints);
        return tints[color] = SKColorFilter.CreateBlendMode(color.ToSkia(), SKBlendMode.Modulate);
    }

    private static void SetCorners(SKRoundRect shape, SKRect box, Vector4 radii)
    {
        var most = MathF.Min(box.Width, box.Height) / 2;
        Span<SKPoint> corners = stackalloc SKPoint[4];
        for (var i = 0; i < 4; i++)
        {
            var round = Math.Clamp(radii[i], 0, most);
            corners[i] = new SKPoint(round, round);
        }
        shape.SetRectRadii(box, corners);
    }

    private void PaintObject(SKCanvas canvas, SceneObject target, float alpha)
    {
        var transform = target.Transform;
        var scale = transform.LocalScale;
        if (scale.X == 0 || scale.Y == 0) return;
        var place = transform.LocalPosition;
        var saved = canvas.Save();
        canvas.Translate(place.X, -place.Y);
        var turn = transform.LocalRotation;
        if (turn != Quaternion.Identity) canvas.RotateDegrees(-2 * MathF.Atan2(turn.Z, turn.W) * Angle.ToDegrees);
        if (scale.X != 1 || scale.Y != 1) canvas.Scale(scale.X, scale.Y);
        PaintContent(canvas, target, alpha);
        canvas.RestoreToCount(saved);
    }

    private void PaintContent(SKCanvas canvas, SceneObject target, float alpha)
    {
        UIRect? rect = null;
        // PERF: Find all components that affect painting in a single loop.
        foreach (var component in target.ComponentList)
        {
            if (component is UIRect own)
            {
                rect = own;
                if (own.Swell != 1) Swell(canvas, own);
            }
            else if (!component.IsRunning) continue;
            else if (component is AlphaGroup group) alpha *= Math.Clamp(group.Alpha, 0, 1);
            else if (component is Mask mask && rect is not null) ClipToMask(canvas, rect, mask);
        }
        if (alpha <= 0.002f) return;
        if (rect is not null)
        {
            var corner = rect.Corner;
            var size = rect.Actual;
            foreach (var component in target.ComponentList)
            {
                if (component is not UIVisual { IsRunning: true } visual) continue;
                canvas.Translate(corner.X, -corner.Y - size.Y);
                visual.Paint(this, canvas, size, alpha);
                canvas.Translate(-corner.X, corner.Y + size.Y);
            }
        }
        foreach (var child in target.ChildList)
            if (child.IsActive) PaintObject(canvas, child, alpha);
    }

    private static void Swell(SKCanvas canvas, UIRect rect)
    {
        var middle = rect.Corner + rect.Actual / 2;
        canvas.Save();
        canvas.Scale(rect.Swell, rect.Swell, middle.X, -middle.Y);
    }

    private void ClipToMask(SKCanvas canvas, UIRect rect, Mask mask)
    {
        canvas.Save();
        var corner = rect.Corner;
        var box = SKRect.Create(corner.X, -corner.Y - rect.Height, rect.Width, rect.Height);
        if (mask.Get<ScrollView>() is not null && mask.Get<Image>() is { Color.A: 0 }) box.Inflate(ListOverflow, ListOverflow);
        if (mask.Radius <= 0) canvas.ClipRect(box);
        else
        {
            SetCorners(shape, box, new Vector4(mask.Radius));
            canvas.ClipRoundRect(shape, antialias: true);
        }
    }

    private SKShader GetGradient(Color from, Color to, float height)
    {
        if (gradients.TryGetValue((from, to, height), out var known)) return known;
        ClearIfFull(gradients);
        var gradient = SKShader.CreateLinearGradient(default, new SKPoint(0, height), [from.ToSkia(), to.ToSkia()], SKShaderTileMode.Clamp);
        return gradients[(from, to, height)] = gradient;
    }

    /// <summary>Empties a cache when it has 500 entries. Otherwise, colours that change every frame would make it grow endlessly.</summary>
    private static void ClearIfFull<TKey, T>(Dictionary<TKey, T> cache) where TKey : notnull where T : IDisposable
    {
        if (cache.Count < 500) return;
        foreach (var entry in cache.Values) entry.Dispose();
        cache.Clear();
    }

    /// <summary>
    /// Paints the shadow of a box. Blurring is slow, so each kind of shadow is drawn only once, and then stretched to the size of the box.
    /// </summary>
    private void PaintShadow(SKCanvas canvas, Style style, Vector2 size, float alpha)
    {
        var blur = style.Shadow;
        var radius = Vector4.Min(style.Radius, new Vector4(MathF.Floor(MathF.Min(size.X, size.Y) / 2)));
        if (!shadows.TryGetValue((radius, blur, style.ShadowColor), out var shadow))
            shadows[(radius, blur, style.ShadowColor)] = shadow = CreateShadow(radius, blur, style.ShadowColor);
        Fill.Color = SKColors.White.WithAlpha((byte)(255 * alpha));
        var target = new SKRect(-blur, -blur * 0.6f, size.X + blur, size.Y + blur * 1.4f);
        canvas.DrawImageLattice(shadow.Image, shadow.Parts, target, SKFilterMode.Linear, Fill);
    }

    private static (SKImage, SKLattice) CreateShadow(Vector4 radius, float blur, Color color)
    {
        var corner = (int)(MathF.Ceiling(MathF.Max(MathF.Max(radius.X, radius.Y), MathF.Max(radius.Z, radius.W))) + blur * 2);
        var side = corner * 2 + 2;
        using var surface = SKSurface.Create(new SKImageInfo(side, side));
        using var paint = new SKPaint
        {
            IsAntialias = true, Color = color.ToSkia(), MaskFilter = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, blur / 2)
        };
        using var shape = new SKRoundRect();
        SetCorners(shape, new SKRect(blur, blur, side - blur, side - blur), radius);
        surface.Canvas.DrawRoundRect(shape, paint);
        var parts = new SKLattice
        {
            XDivs = [corner, side - corner],
            YDivs = [corner, side - corner],
            // Don't paint the middle of the shadow. It is the largest part, and the box hides it.
            RectTypes = [0, 0, 0, 0, SKLatticeRectType.Transparent, 0, 0, 0, 0],
            Colors = new SKColor[9],
        };
        return (surface.Snapshot(), parts);
    }
}
