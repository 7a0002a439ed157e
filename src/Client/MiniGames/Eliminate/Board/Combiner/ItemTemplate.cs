using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>One cell of a shape made of matching pieces.</summary>
/// <param name="item">Whether the cell belongs to the shape.</param>
/// <param name="itemRef">The piece on this cell, or null if there is none.</param>
public readonly record struct ItemTemplate(int X, int Y, bool item, Item? itemRef = null)
{
    public bool IsSameCell(in ItemTemplate other) => (X, Y, item) == (other.X, other.Y, other.item);

    public ItemTemplate Move(int columnOffset, int rowOffset) => this with { X = X + columnOffset, Y = Y + rowOffset };
}
