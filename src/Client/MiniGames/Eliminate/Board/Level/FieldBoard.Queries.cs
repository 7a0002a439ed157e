using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>What others ask the board.</summary>
public sealed partial class FieldBoard
{
    /// <param name="safe">Beyond the edge, the nearest one.</param>
    public Square? GetSquare(int col, int row, bool safe = false)
    {
        var (columns, rows) = (fieldData?.maxCols ?? 0, fieldData?.maxRows ?? 0);
        if (safe) (col, row) = (Math.Clamp(col, 0, columns - 1), Math.Clamp(row, 0, rows - 1));
        return col >= 0 && row >= 0 && col < columns && row < rows ? squaresArray[row * columns + col] : null;
    }

    public Square? GetSquare(Vector2 place) => GetSquare((int)MathF.Round(place.X), (int)MathF.Round(place.Y));

    /// <summary>The pieces in the order of their squares.</summary>
    public List<Item> GetItems(bool onlySimple = false, bool nonDestroying = false)
    {
        var items = new List<Item>(squaresArray.Length);
        foreach (var square in squaresArray)
            if (square.Item is { } item
                && !(nonDestroying && item.destroying)
                && !(onlySimple && (item.currentType, item.nextType) != default))
                items.Add(item);
        return items;
    }

    public List<Item> GetItemsByColor(int color) => GetItems().FindAll(item => item.color == color);

    /// <summary>Empty squares that will be filled from above.</summary>
    public List<Square> GetEmptySquares() =>
        [.. squaresArray.Where(square => square is { Item: null, linkedEnterSquare: true, enterSquare.isEnterPoint: true }
            && square.IsFree() && !square.IsHaveSolidAbove())];

    public List<Square> GetBottomRow() => [.. squaresArray.Where(square => square.bottomRow)];

    /// <summary>Pieces that nothing beside them can match, or that can't leave their square.</summary>
    public List<Item> GetLonelyItemsOrCage() =>
        GetItems().FindAll(item => !item.square!.CanGoOut() || !item.square.GetAllNeghborsCross().Exists(square => square.IsFree()));

    /// <summary>A piece bursts: what can go around it goes, and the blocks there are hit.</summary>
    public void DestroyItemsAround(Square square, Item item1)
    {
        var around = Manager.GetSquaresAroundSquare(square);
        foreach (var one in around)
            if (one.Item is { } item && item != item1) item.DestroyItem(explodedItem: item1);
        foreach (var one in around) one.DestroyBlock();
    }

    /// <summary>The middle of the board in the world.</summary>
    public Vector2 GetCenter()
    {
        var (first, last) = (squaresArray[0].Transform.Position, squaresArray[^1].Transform.Position);
        return Square.Flat((first + last) / 2);
    }

    /// <summary>From the middle of the first square to that of the last.</summary>
    public Vector2 GetFieldRect() => Vector2.Abs(Square.Flat(squaresArray[^1].Transform.Position - squaresArray[0].Transform.Position));
}
