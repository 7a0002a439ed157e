using System.Numerics;

namespace Engine;

/// <summary>
/// The position and size of a UI object, in surface units, with y pointing up. The layout is updated once per frame, or immediately with
/// <see cref="UpdateLayoutNow"/>.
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

    /// <summary>The width and height, or the difference from the parent's size if the anchor stretches the rectangle.</summary>
    public Vector2 Size { get; set => Set(ref field, value); }

    /// <summary>The distance from the anchor to the pivot.</summary>
    public Vector2 Offset { get; set => Set(ref field, value); }

    /// <summary>
    /// The point that is placed at the anchor, and around which the rectangle rotates. Null means the usual point for this anchor.
    /// </summary>
    public Vector2? Pivot { get; set => Set(ref field, value); }

    public Fit Fit { get; set => Set(ref field, value); }

    /// <summary>How much of the free space in a row or column the rectangle gets, relative to the other children.</summary>
    public float Grow { get; set => Set(ref field, value); }

    /// <summary>Whether the rectangle is placed by its anchor even inside a row, column or grid.</summary>
    public bool IsFree { get; set => Set(ref field, value); }

    /// <summary>The size that the rectangle was given when the layout was last updated.</summary>
    [NotASetting]
    public Vector2 Actual { get; private set; }

    public float Width => Actual.X;

    public float Height => Actual.Y;

    public UIRect? Parent => Object.Parent?.Get<UIRect>();

    public Vector2 ActualPivot => Pivot ?? EffectiveAnchor.Pivot;

    /// <summary>The position of the lower left corner, relative to the pivot.</summary>
    public Vector2 Corner => -Actual * ActualPivot;

    /// <summary>The settings for surfaces that are wider than they are tall, or null on all other surfaces.</summary>
    internal WidePlace? Wide { get; set => Set(ref field, value); }

    private Anchor EffectiveAnchor => Wide?.At ?? At;

    private Vector2 EffectiveSize => Wide?.Size ?? Size;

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

    /// <summary>The factor by which a control is drawn larger or smaller, for example while the pointer is over a button.</summary>
    internal float Swell { get; set; } = 1;

    /// <summary>Whether the rectangle takes up space in a layout. Hidden and destroyed objects don't.</summary>
    internal bool TakesUpSpace => Object is { IsActive: true, IsDying: false };

    /// <summary>Marks the rectangle's layout as out of date, together with all layouts that depend on its size.</summary>
    public void MarkLayoutStale()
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
    public void UpdateLayoutNow()
    {
        var top = this;
        // Start with the topmost parent that affects the size of this rectangle.
        while (top.Parent is { } above && (above.isStale || above.layout is not null || above.Fit != Fit.None)) top = above;
        top.PlaceByAnchor(top.Parent?.Actual ?? World.Surface.Size);
    }

    /// <summary>Returns the size that the content needs, if it can't be wider than the given width.</summary>
    public Vector2 GetPreferredSize(float width = float.PositiveInfinity)
    {
        if (measure is { } known && known.Width == width) return known.Size;
        var size = measured?.Measure(width) ?? EffectiveSize;
        measure = (width, size);
        return size;
    }

    /// <summary>
    /// Returns the size that the rectangle requests from its parent's layout. A width or height that isn't set adapts to the content.
    /// </summary>
    public Vector2 GetRequestedSize(float availableWidth)
    {
        var size = EffectiveSize;
        if (size is { X: > 0, Y: > 0 } && Fit == Fit.None) return size;
        var preferred = GetPreferredSize(size.X > 0 && !Fit.HasFlag(Fit.Width) ? size.X : availableWidth);
        return new Vector2(
            size.X > 0 && !Fit.HasFlag(Fit.Width) ? size.X : preferred.X, size.Y > 0 && !Fit.HasFlag(Fit.Height) ? size.Y : preferred.Y);
    }

    /// <summary>Converts a point from surface coordinates to the rectangle's own coordinates.</summary>
    public Vector2 FromSurface(Vector2 surfacePoint)
    {
        var canvas = World.Ui.ToWorld(surfacePoint);
        var local = Transform.ToLocal(canvas);
        return new Vector2(local.X, local.Y);
    }

    /// <summary>Converts a point from the rectangle's own coordinates to surface coordinates.</summary>
    public Vector2 ToSurface(Vector2 ownPoint) => World.Ui.ToSurface(Transform.ToWorld(new Vector3(ownPoint, 0)));

    /// <summary>Returns whether a point on the surface is inside the rectangle.</summary>
    public bool Contains(Vector2 surfacePoint)
    {
        var point = FromSurface(surfacePoint) - Corner;
        return point.X >= 0 && point.Y >= 0 && point.X <= Actual.X && point.Y <= Actual.Y;
    }

    protected override void OnCreate()
    {
        foreach (var component in Object.Components) RegisterComponent(component);
        Object.ChildrenChanged += MarkLayoutStale;
    }

    protected override void OnEnable() => MarkLayoutStale();

    protected override void OnDisable() => MarkLayoutStale();

    /// <summary>Registers a component that measures or arranges the rectangle's content.</summary>
    internal void RegisterComponent(Component component)
    {
        if (component is ILayout group) layout = group;
        if (component is IMeasured size && (measured is null || component is ILayout)) measured = size;
    }

    /// <summary>Discards the calculated layout, so that the next update starts from scratch.</summary>
    internal void ClearLayout()
    {
        measure = null;
        isStale = hasStaleBelow = true;
    }

    /// <summary>Places the rectangle by its anchor inside a parent of the given size.</summary>
    internal void PlaceByAnchor(Vector2 parentSize)
    {
        // Compare the parent's corner as well, because it moves when the parent's pivot changes.
        var origin = Parent?.Corner ?? -parentSize / 2;
        if (!isStale && parentSize == lastParent && origin == lastOrigin)
        {
            if (hasStaleBelow) PlaceChildren(Actual, rearrangesAll: false);
            return;
        }
        (lastParent, lastOrigin) = (parentSize, origin);
        var at = EffectiveAnchor;
        var room = parentSize * (at.Max - at.Min);
        var size = room + EffectiveSize;
        if (AdaptsToContent(0, size.X)) size.X = GetPreferredSize().X;
        if (AdaptsToContent(1, size.Y)) size.Y = GetPreferredSize(size.X).Y;
        var anchor = parentSize * (at.Min + (at.Max - at.Min) * ActualPivot);
        SetSizeAndPosition(size, anchor + (Wide?.Offset ?? Offset), origin);
    }

    /// <summary>Applies the size and position that the parent's layout has calculated.</summary>
    /// <param name="corner">The lower left corner, relative to that of the parent.</param>
    internal void SetSizeAndPosition(Vector2 size, Vector2 corner)
    {
        if (!isStale && !hasStaleBelow && size == Actual && Same(corner + size * ActualPivot)) return;
        SetSizeAndPosition(size, corner + size * ActualPivot, Parent!.Corner);

        bool Same(Vector2 pivot) =>
            Maths.AreClose(new Vector3(pivot + Parent!.Corner + Shift, Transform.LocalPosition.Z), Transform.LocalPosition);
    }

    /// <summary>Returns whether the width or the height adapts to the content.</summary>
    /// <param name="axis">0 for the width, and 1 for the height.</param>
    private bool AdaptsToContent(int axis, float length) =>
        (Fit & (axis == 0 ? Fit.Width : Fit.Height)) != 0 || length == 0 && EffectiveSize[axis] == 0 && measured is not null;

    private void SetSizeAndPosition(Vector2 size, Vector2 pivot, Vector2 origin)
    {
        // Round to hundredths of a unit. Otherwise, tiny rounding errors would cause unnecessary layout updates.
        size = new Vector2(MathF.Round(size.X * 100) / 100, MathF.Round(size.Y * 100) / 100);
        var changed = isStale || size != Actual;
        Actual = size;
        place = pivot + origin;
        Transform.LocalPosition = new Vector3(place + Shift, Transform.LocalPosition.Z);
        isStale = false;
        PlaceChildren(size, changed);
    }

    private void PlaceChildren(Vector2 size, bool rearrangesAll)
    {
        hasStaleBelow = false;
        if (rearrangesAll) layout?.Arrange(this);
        foreach (var child in Object.ChildList)
        {
            if (!child.IsActive || child.Get<UIRect>() is not { } rect) continue;
            if (layout is null || rect.IsFree) rect.PlaceByAnchor(size);
            else if (!rearrangesAll && (rect.isStale || rect.hasStaleBelow)) rect.UpdateContent();
        }
    }

    /// <summary>Updates what is inside the rectangle, while its own size and position stay the same.</summary>
    private void UpdateContent()
    {
        var wasStale = isStale;
        isStale = false;
        PlaceChildren(Actual, wasStale);
    }

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        if (IsCreated) MarkLayoutStale();
    }
}
