using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>One cell of a shape.</summary>
/// <param name="item">The cell belongs to the shape.</param>
/// <param name="itemRef">The piece that stands there, when the shape is a group's.</param>
public readonly record struct ItemTemplate(int X, int Y, bool item, Item? itemRef = null)
{
    public bool IsLike(in ItemTemplate other) => (X, Y, item) == (other.X, other.Y, other.item);

    public ItemTemplate Move(int x, int y) => this with { X = X + x, Y = Y + y };
}
