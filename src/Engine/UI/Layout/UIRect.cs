using System.Numerics;

namespace Engine;

/// <summary>
/// The rectangle of a UI object, in surface units, with y pointing up. It determines the object's position. The layout is updated once per
/// frame, or at once with <see cref="LayoutNow"/>.
/// </summary>
public sealed class UIRect : Component
{
    private IMeasured? measured;
    private ILayout? layout;
    private bool isStale = true;
    private bool hasStaleBelow = true;
    private Vector2 lastParent = new(-1);
    private Vector2 lastOrigin;
    private (float Width, Vector2 Size)? measure;
    private Vector2 place;

    public Anchor At { get; set => Set(ref field, value); } = Anchor.Center;

    /// <summary>
    /// The width and height. If the anchor stretches a side to the length of the parent, the value is added to that length.
    /// </summary>
    public Vector2 Size { get; set => Set(ref field, value); }

    /// <summary>The distance from the anchor to the pivot.</summary>
    public Vector2 Offset { get; set => Set(ref field, value); }

    /// <summary>
    /// The point that is placed at the anchor, and around which the rectangle rotates. If it is null, the anchor's own pivot is used.
    /// </summary>
    public Vector2? Pivot { get; set => Set(ref field, value); }

    public Fit Fit { get; set => Set(ref field, value); }

    /// <summary>How much of the free space in a row or column the rectangle gets, relative to the other children.</summary>
    public float Grow { get; set => Set(ref field, value); }

    /// <summary>Whether the rectangle is placed by its anchor even inside a row, column or grid.</summary>
    public bool IsFree { get; set => Set(ref field, value); }

    /// <summary>The size that the last layout has given to the rectangle.</summary>
    [NotASetting]
    public Vector2 Actual { get; private set; }

    public float Width => Actual.X;

    public float Height => Actual.Y;

    public UIRect? Parent => Object.Parent?.Get<UIRect>();

    public Vector2 ActualPivot => Pivot ?? HeldAt.Pivot;

    /// <summary>The position of the lower left corner, relative to the pivot.</summary>
    public Vector2 Corner => -Actual * ActualPivot;

    /// <summary>Overrides some settings while the surface is wider than it is high. Otherwise, it is null.</summary>
    internal WidePlace? Wide { get; set => Set(ref field, value); }

    private Anchor HeldAt => Wide?.At ?? At;

    private Vector2 HeldSize => Wide?.Size ?? Size;

    /// <summary>How far animations and scrolling text fields move the rectangle from its position in the layout.</summary>
    internal Vector2 Shift
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Transform.LocalPosition = new Vector3(place + value, Transform.LocalPosition.Z);
        }
    }

    /// <summary>
    /// How large a control is drawn, where 1 is normal. Buttons change it when the pointer is over them. It has no effect on the layout.
    /// </summary>
    internal float Swell { get; set; } = 1;

    /// <summary>Whether the rectangle takes up space in a layout. Hidden objects don't, nor do those that are being destroyed.</summary>
    internal bool Counts => Object is { IsActive: true, IsDying: false };

    /// <summary>Marks the rectangle's layout as out of date, together with all layouts that depend on its size.</summary>
    public void MarkStale()
    {
        measure = null;
        isStale = true;
        for (var above = Parent; above is not null; above = above.Parent)
        {
            if (above.layout is not null || above.Fit != Fit.None || above.measured is not null)
            {
                above.measure = null;
                above.isStale = true;
            }
            else if (above.hasStaleBelow)
            {
                return;
            }
            above.hasStaleBelow = true;
        }
    }

    /// <summary>Updates the layout of the rectangle and everything below it immediately.</summary>
    public void LayoutNow()
    {
        var top = this;
        // Start with the topmost parent that affects the size of this rectangle.
        while (top.Parent is { } above && (above.isStale || above.layout is not null || above.Fit != Fit.None)) top = above;
        top.Place(top.Parent?.Actual ?? World.Surface.Size);
    }

    /// <summary>Returns the size that the content needs, if it can't be wider than the given width.</summary>
    public Vector2 Preferred(float width = float.PositiveInfinity)
    {
        if (measure is { } known && known.Width == width) return known.Size;
        var size = measured?.Measure(width) ?? HeldSize;
        measure = (width, size);
        return size;
    }

    /// <summary>
    /// Returns the size that the rectangle requests from its parent's layout. It is the size from the settings, or otherwise that of the
    /// content.
    /// </summary>
    public Vector2 Wanted(float width)
    {
        var size = HeldSize;
        if (size is { X: > 0, Y: > 0 } && Fit == Fit.None) return size;
        var preferred = Preferred(size.X > 0 && !Fit.HasFlag(Fit.Width) ? size.X : width);
        return new Vector2(
            size.X > 0 && !Fit.HasFlag(Fit.Width) ? size.X : preferred.X, size.Y > 0 && !Fit.HasFlag(Fit.Height) ? size.Y : preferred.Y);
    }

    /// <summary>Converts a point from surface coordinates to the rectangle's own coordinates.</summary>
    public Vector2 FromSurface(Vector2 point)
    {
        var canvas = World.Ui.ToWorld(point);
        var local = Transform.ToLocal(canvas);
        return new Vector2(local.X, local.Y);
    }

    /// <summary>Converts a point from the rectangle's own coordinates to surface coordinates.</summary>
    public Vector2 ToSurface(Vector2 point) => World.Ui.ToSurface(Transform.ToWorld(new Vector3(point, 0)));

    /// <summary>Returns whether a point on the surface is inside the rectangle.</summary>
    public bool Contains(Vector2 surface)
    {
        var point = FromSurface(surface) - Corner;
        return point.X >= 0 && point.Y >= 0 && point.X <= Actual.X && point.Y <= Actual.Y;
    }

    protected override void OnCreate()
    {
        foreach (var component in Object.Components) Learn(component);
        Object.ChildrenChanged += MarkStale;
    }

    protected override void OnEnable() => MarkStale();

    protected override void OnDisable() => MarkStale();

    /// <summary>Registers a component that measures or arranges the rectangle's content.</summary>
    internal void Learn(Component component)
    {
        if (component is ILayout group) layout = group;
        if (component is IMeasured size && (measured is null || component is ILayout)) measured = size;
    }

    /// <summary>Discards the calculated layout, so that the next update starts from scratch.</summary>
    internal void Forget()
    {
        measure = null;
        isStale = hasStaleBelow = true;
    }

    /// <summary>Places the rectangle by its anchor inside a parent of the given size.</summary>
    internal void Place(Vector2 parent)
    {
        // Also compare the parent's origin, because its pivot may have moved while its size stayed the same.
        var origin = Parent?.Corner ?? -parent / 2;
        if (!isStale && parent == lastParent && origin == lastOrigin)
        {
            if (hasStaleBelow) PlaceChildren(Actual, forced: false);
            return;
        }
        (lastParent, lastOrigin) = (parent, origin);
        var at = HeldAt;
        var room = parent * (at.Max - at.Min);
        var size = room + HeldSize;
        if (Fits(0, size.X)) size.X = Preferred().X;
        if (Fits(1, size.Y)) size.Y = Preferred(size.X).Y;
        var anchor = parent * (at.Min + (at.Max - at.Min) * ActualPivot);
        Put(size, anchor + (Wide?.Offset ?? Offset), origin);
    }

    /// <summary>Applies the size and position that the parent's layout has calculated.</summary>
    /// <param name="corner">The lower left corner, relative to that of the parent.</param>
    internal void Put(Vector2 size, Vector2 corner)
    {
        if (!isStale && !hasStaleBelow && size == Actual && Same(corner + size * ActualPivot)) return;
        Put(size, corner + size * ActualPivot, Parent!.Corner);

        bool Same(Vector2 pivot) =>
            Maths.Near(new Vector3(pivot + Parent!.Corner + Shift, Transform.LocalPosition.Z), Transform.LocalPosition);
    }

    /// <summary>Returns whether a side adapts to the content. This is the case if the settings say so, or if they give no length.</summary>
    private bool Fits(int axis, float length) =>
        (Fit & (axis == 0 ? Fit.Width : Fit.Height)) != 0 || length == 0 && HeldSize[axis] == 0 && measured is not null;

    private void Put(Vector2 size, Vector2 pivot, Vector2 origin)
    {
        // Round to hundredths of a unit. Otherwise, tiny rounding errors would cause new layouts.
        size = new Vector2(MathF.Round(size.X * 100) / 100, MathF.Round(size.Y * 100) / 100);
        var changed = isStale || size != Actual;
        Actual = size;
        place = pivot + origin;
        Transform.LocalPosition = new Vector3(place + Shift, Transform.LocalPosition.Z);
        isStale = false;
        PlaceChildren(size, changed);
    }

    private void PlaceChildren(Vector2 size, bool forced)
    {
        hasStaleBelow = false;
        if (forced) layout?.Arrange(this);
        foreach (var child in Object.ChildList)
        {
            if (!child.IsActive || child.Get<UIRect>() is not { } rect) continue;
            if (layout is null || rect.IsFree) rect.Place(size);
            else if (!forced && (rect.isStale || rect.hasStaleBelow)) rect.PlaceAgain();
        }
    }

    /// <summary>Updates what is inside the rectangle, while its own size and position stay the same.</summary>
    private void PlaceAgain()
    {
        var wasStale = isStale;
        isStale = false;
        PlaceChildren(Actual, wasStale);
    }

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        if (IsCreated) MarkStale();
    }
}
