using System.Numerics;

namespace Engine;

/// <summary>
/// The rectangle of an object in a window, in surface units, y up. Its object's local place follows from it; clips may
/// turn and scale the object on top. Reading a size never changes one; layouts run once a frame, or when asked to.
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

    /// <summary>The length of each side; along a side that follows the parent, what it is longer than the parent.</summary>
    public Vector2 Size { get; set => Set(ref field, value); }

    /// <summary>How far the pivot lies from the anchor.</summary>
    public Vector2 Offset { get; set => Set(ref field, value); }

    /// <summary>Another point than the anchor's to hold and turn the rectangle by.</summary>
    public Vector2? Pivot { get; set => Set(ref field, value); }

    public Fit Fit { get; set => Set(ref field, value); }

    /// <summary>The share of a row's or column's left-over room that this takes.</summary>
    public float Grow { get; set => Set(ref field, value); }

    /// <summary>Placed by its anchor even within a row, column or grid.</summary>
    public bool IsFree { get; set => Set(ref field, value); }

    /// <summary>The rectangle as it was last laid out.</summary>
    [NotASetting]
    public Vector2 Actual { get; private set; }

    public float Width => Actual.X;

    public float Height => Actual.Y;

    public UIRect? Parent => Object.Parent?.Get<UIRect>();

    public Vector2 ActualPivot => Pivot ?? HeldAt.Pivot;

    /// <summary>The lower left corner in the rectangle's own space, whose origin is the pivot.</summary>
    public Vector2 Corner => -Actual * ActualPivot;

    /// <summary>Goes before the own settings where it says something; none on an upright surface.</summary>
    internal WidePlace? Wide { get; set => Set(ref field, value); }

    private Anchor HeldAt => Wide?.At ?? At;

    private Vector2 HeldSize => Wide?.Size ?? Size;

    /// <summary>How far an animation moves the rectangle from where it is laid out.</summary>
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

    /// <summary>How much larger it is painted, round its middle: a control's answer to the pointer, which no clip or layout sees.</summary>
    internal float Swell { get; set; } = 1;

    /// <summary>Shown, not about to go: what layouts count.</summary>
    internal bool Counts => Object is { IsActive: true, IsDying: false };

    /// <summary>Has this rectangle laid out anew, with all whose size depends on it.</summary>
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

    /// <summary>Lays out this rectangle and all below it inside this call.</summary>
    public void LayoutNow()
    {
        var top = this;
        // Whoever decides over this size has to go first.
        while (top.Parent is { } above && (above.isStale || above.layout is not null || above.Fit != Fit.None)) top = above;
        top.Place(top.Parent?.Actual ?? World.Surface.Size);
    }

    /// <summary>The room that the content asks for.</summary>
    public Vector2 Preferred(float width = float.PositiveInfinity)
    {
        if (measure is { } known && known.Width == width) return known.Size;
        var size = measured?.Measure(width) ?? HeldSize;
        measure = (width, size);
        return size;
    }

    /// <summary>The room that the rectangle asks of a layout: its size where it names one, else its content's.</summary>
    public Vector2 Wanted(float width)
    {
        var size = HeldSize;
        if (size is { X: > 0, Y: > 0 } && Fit == Fit.None) return size;
        var preferred = Preferred(size.X > 0 && !Fit.HasFlag(Fit.Width) ? size.X : width);
        return new Vector2(
            size.X > 0 && !Fit.HasFlag(Fit.Width) ? size.X : preferred.X, size.Y > 0 && !Fit.HasFlag(Fit.Height) ? size.Y : preferred.Y);
    }

    /// <summary>A point of the surface in this rectangle's own space.</summary>
    public Vector2 FromSurface(Vector2 point)
    {
        var canvas = World.Ui.ToWorld(point);
        var local = Transform.ToLocal(canvas);
        return new Vector2(local.X, local.Y);
    }

    /// <summary>A point of this rectangle's own space on the surface.</summary>
    public Vector2 ToSurface(Vector2 point) => World.Ui.ToSurface(Transform.ToWorld(new Vector3(point, 0)));

    /// <summary>Whether a point of the surface lies in the rectangle.</summary>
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

    /// <summary>Gets to know a component that measures or lays out this rectangle.</summary>
    internal void Learn(Component component)
    {
        if (component is ILayout group) layout = group;
        if (component is IMeasured size && (measured is null || component is ILayout)) measured = size;
    }

    /// <summary>Drops all that is known of its layout.</summary>
    internal void Forget()
    {
        measure = null;
        isStale = hasStaleBelow = true;
    }

    /// <summary>Places the rectangle by its anchor within a parent of a size.</summary>
    internal void Place(Vector2 parent)
    {
        // A parent that keeps its size may still have moved its pivot.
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

    /// <summary>Gives the rectangle a place that a layout has chosen: its size and lower left corner within the parent.</summary>
    internal void Put(Vector2 size, Vector2 corner)
    {
        if (!isStale && !hasStaleBelow && size == Actual && Same(corner + size * ActualPivot)) return;
        Put(size, corner + size * ActualPivot, Parent!.Corner);

        bool Same(Vector2 pivot) =>
            Maths.Near(new Vector3(pivot + Parent!.Corner + Shift, Transform.LocalPosition.Z), Transform.LocalPosition);
    }

    /// <summary>Whether a side follows the content: it was told to, or nobody has given it a length.</summary>
    private bool Fits(int axis, float length) =>
        (Fit & (axis == 0 ? Fit.Width : Fit.Height)) != 0 || length == 0 && HeldSize[axis] == 0 && measured is not null;

    private void Put(Vector2 size, Vector2 pivot, Vector2 origin)
    {
        // Whole hundredths: sums that differ in the last bit must not lay everything out again.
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

    /// <summary>Brings what is below up to date where the layout above has nothing to change.</summary>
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
