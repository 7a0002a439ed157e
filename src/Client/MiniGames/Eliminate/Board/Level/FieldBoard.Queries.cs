using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>Finds squares and pieces on the match-three board.</summary>
public sealed partial class FieldBoard
{
    /// <param name="safe">Whether to return the nearest square if the position is outside the board.</param>
    public Square? GetSquare(int col, int row, bool safe = false)
    {
        var (columns, rows) = (fieldData?.maxCols ?? 0, fieldData?.maxRows ?? 0);
        if (safe) (col, row) = (Math.Clamp(col, 0, columns - 1), Math.Clamp(row, 0, rows - 1));
        return col >= 0 && row >= 0 && col < columns && row < rows ? squaresArray[row * columns + col] : null;
    }

    public Square? GetSquare(Vector2 position) => GetSquare((int)MathF.Round(position.X), (int)MathF.Round(position.Y));

    /// <summary>Returns the pieces on the board, row by row.</summary>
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

    /// <summary>Returns the empty squares that new pieces will fill from above.</summary>
    public List<Square> GetEmptySquares() =>
        [.. squaresArray.Where(square => square is { Item: null, linkedEnterSquare: true, enterSquare.isEnterPoint: true }
            && square.IsFree() && !square.IsHaveSolidAbove())];

    public List<Square> GetBottomRow() => [.. squaresArray.Where(square => square.bottomRow)];

    /// <summary>Returns the pieces that can't leave their square, or that have only obstacles and holes around them.</summary>
    public List<Item> GetLonelyItemsOrCage() =>
        GetItems().FindAll(item => !item.square!.CanGoOut() || !item.square.GetAllNeghborsCross().Exists(square => square.IsFree()));

    /// <summary>Destroys the pieces around an exploding one, and hits the blocks on their squares.</summary>
    public void DestroyItemsAround(Square square, Item item1)
    {
        var around = Manager.GetSquaresAroundSquare(square);
        foreach (var neighbor in around)
            if (neighbor.Item is { } item && item != item1) item.DestroyItem(explodedItem: item1);
        foreach (var neighbor in around) neighbor.DestroyBlock();
    }

    /// <summary>Returns the middle of the board in world coordinates.</summary>
    public Vector2 GetCenter()
    {
        var (first, last) = (squaresArray[0].Transform.Position, squaresArray[^1].Transform.Position);
        return Square.Flat((first + last) / 2);
    }

    /// <summary>Returns the board's width and height in world units, measured between the centres of the outermost squares.</summary>
    public Vector2 GetFieldRect() => Vector2.Abs(Square.Flat(squaresArray[^1].Transform.Position - squaresArray[0].Transform.Position));
}
