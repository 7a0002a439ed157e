using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>Something in a window that can be seen.</summary>
public abstract class UIVisual : Component
{
    public Color Color { get; set; } = Color.White;

    /// <summary>Stops the pointer, so that it reaches nothing behind.</summary>
    public bool TakesPointer { get; set; }

    public UIRect Rect => field ??= Object.Get<UIRect>() ?? Object.Add<UIRect>();

    /// <summary>Paints into a box whose upper left corner is the origin, y down.</summary>
    internal abstract void Paint(UiPainter painter, SKCanvas canvas, Vector2 size, float alpha);

    protected override void OnCreate() => Rect.Learn(this);
}
