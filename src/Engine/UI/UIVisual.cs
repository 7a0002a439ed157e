using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>A visible component of the UI, such as a picture or text.</summary>
public abstract class UIVisual : Component
{
    public Color Color { get; set; } = Color.White;

    /// <summary>Whether the pointer stops at this component, instead of reaching what is behind it.</summary>
    public bool TakesPointer { get; set; }

    public UIRect Rect => field ??= Object.Get<UIRect>() ?? Object.Add<UIRect>();

    /// <summary>Paints the component into a box. The origin is the upper left corner of the box, and y points down.</summary>
    internal abstract void Paint(UiPainter painter, SKCanvas canvas, Vector2 size, float alpha);

    protected override void OnCreate() => Rect.RegisterComponent(this);
}
