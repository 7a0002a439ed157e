using System.Numerics;

namespace Engine;

/// <summary>A layout that arranges children in cells of the same size, row by row from the top left.</summary>
public sealed class Grid : Component, ILayout
{
    private readonly List<UIRect> children = [];

    public Vector2 Cell { get; set; } = new(100);

    public Vector2 Spacing { get; set; }

    /// <summary>The free space at the left, top, right and bottom.</summary>
    public Vector4 Padding { get; set; }

    /// <summary>The number of cells in a row. If it is 0, each row has as many cells as can fit.</summary>
    public int Columns { get; set; }

    /// <summary>How the rows are aligned, from 0 for left to 1 for right.</summary>
    public float Align { get; set; } = 0.5f;

    public Vector2 Measure(float availableWidth)
    {
        CollectChildren();
        var columns = Math.Min(GetColumnCount(availableWidth), Math.Max(children.Count, 1));
        var rows = (children.Count + columns - 1) / columns;
        return new Vector2(GetTotalLength(columns, 0) + Padding.X + Padding.Z, GetTotalLength(rows, 1) + Padding.Y + Padding.W);
    }

    public void Arrange(UIRect parent)
    {
        CollectChildren();
        var columns = GetColumnCount(parent.Actual.X);
        var free = parent.Actual.X - Padding.X - Padding.Z - GetTotalLength(Columns > 0 ? columns : Math.Min(columns, children.Count), 0);
        for (var i = 0; i < children.Count; i++)
        {
            var place = new Vector2(i % columns, i / columns) * (Cell + Spacing);
            children[i].SetSizeAndPosition(
                Cell, new Vector2(Padding.X + free * Align + place.X, parent.Actual.Y - Padding.Y - place.Y - Cell.Y));
        }
    }

    private int GetColumnCount(float availableWidth)
    {
        if (Columns > 0) return Columns;
        var room = availableWidth - Padding.X - Padding.Z + Spacing.X;
        return float.IsInfinity(room) ? int.MaxValue : Math.Max(1, (int)((room + 0.5f) / (Cell.X + Spacing.X)));
    }

    private float GetTotalLength(int cellCount, int axis) => cellCount == 0 ? 0 : cellCount * Cell[axis] + (cellCount - 1) * Spacing[axis];

    private void CollectChildren()
    {
        children.Clear();
        foreach (var child in Object.ChildList)
            if (child.Get<UIRect>() is { TakesUpSpace: true, IsFree: false } rect) children.Add(rect);
    }
}
