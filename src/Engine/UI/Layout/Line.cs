using System.Numerics;

namespace Engine;

/// <summary>The base class of rows and columns, which arrange their children one after another.</summary>
public abstract class Line : Component, ILayout
{
    private readonly List<(UIRect Rect, Vector2 Wanted)> children = [];

    public float Spacing { get; set; }

    /// <summary>The free space at the left, top, right and bottom.</summary>
    public Vector4 Padding { get; set; }

    /// <summary>
    /// How a row's children are aligned vertically, or a column's horizontally. 0 means top or left, and 1 means bottom or right.
    /// </summary>
    public float Align { get; set; } = 0.5f;

    public float Justify { get; set; } = 0.5f;

    /// <summary>Whether all children get the full height of the row, or the full width of the column.</summary>
    public bool Stretches { get; set; }

    private protected abstract int Axis { get; }

    public Vector2 Measure(float availableWidth)
    {
        CollectChildren(availableWidth - Padding.X - Padding.Z);
        float along = 0, across = 0;
        foreach (var (_, wanted) in children)
        {
            along += wanted[Axis];
            across = MathF.Max(across, wanted[1 - Axis]);
        }
        along += Spacing * MathF.Max(children.Count - 1, 0);
        var size = Axis == 0 ? new Vector2(along, across) : new Vector2(across, along);
        return size + new Vector2(Padding.X + Padding.Z, Padding.Y + Padding.W);
    }

    public void Arrange(UIRect parent)
    {
        var inner = parent.Actual - new Vector2(Padding.X + Padding.Z, Padding.Y + Padding.W);
        CollectChildren(inner.X);
        float used = Spacing * MathF.Max(children.Count - 1, 0), grow = 0;
        foreach (var (rect, wanted) in children)
        {
            used += wanted[Axis];
            grow += rect.Grow;
        }
        var left = inner[Axis] - used;
        var at = grow > 0 ? 0 : left * Justify;
        foreach (var (rect, wanted) in children)
        {
            var size = wanted;
            if (grow > 0) size[Axis] += MathF.Max(left, -size[Axis]) * rect.Grow / grow;
            if (Stretches) size[1 - Axis] = inner[1 - Axis];
            var across = (inner[1 - Axis] - size[1 - Axis]) * Align;
            var corner = Axis == 0
                ? new Vector2(Padding.X + at, parent.Actual.Y - Padding.Y - across - size.Y)
                : new Vector2(Padding.X + across, parent.Actual.Y - Padding.Y - at - size.Y);
            at += size[Axis] + Spacing;
            rect.SetSizeAndPosition(size, corner);
        }
    }

    private void CollectChildren(float availableWidth)
    {
        children.Clear();
        foreach (var child in Object.ChildList)
            if (child.Get<UIRect>() is { TakesUpSpace: true, IsFree: false } rect)
                children.Add((rect, rect.GetRequestedSize(availableWidth)));
        if (Axis == 0) RemeasureGrowingChildren(availableWidth);
    }

    /// <summary>
    /// Measures growing children a second time if the row is full. They become narrower, so their text may need more lines.
    /// </summary>
    private void RemeasureGrowingChildren(float availableWidth)
    {
        float used = Spacing * MathF.Max(children.Count - 1, 0), grow = 0;
        foreach (var (rect, wanted) in children)
        {
            used += wanted.X;
            grow += rect.Grow;
        }
        if (grow == 0 || used <= availableWidth) return;
        for (var i = 0; i < children.Count; i++)
        {
            var (rect, wanted) = children[i];
            if (rect.Grow == 0) continue;
            var room = MathF.Max(wanted.X + (availableWidth - used) * rect.Grow / grow, 0);
            children[i] = (rect, wanted with { Y = rect.GetRequestedSize(room).Y });
        }
    }
}
