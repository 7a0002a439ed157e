using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>Finds squares and pieces on the match-three board.</summary>
public sealed partial class FieldBoard
{
    /// <summary>Returns the square in a column and row.</summary>
    /// <param name="safe">Whether to return the nearest square instead of null if the position is outside the board.</param>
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

    /// <summary>Returns the pieces that are trapped on their square, or surrounded by obstacles and holes.</summary>
    public List<Item> GetLonelyItemsOrCage() =>
        GetItems().FindAll(item => !item.square!.CanGoOut() || !item.square.GetAllNeghborsCross().Exists(square => square.IsFree()));

    /// <summary>Destroys the pieces around an exploding piece, and damages the blocks on their squares.</summary>
    public void DestroyItemsAround(Square square, Item explodingItem)
    {
        var around = Manager.GetSquaresAroundSquare(square);
        foreach (var neighbor in around)
            if (neighbor.Item is { } item && item != explodingItem) item.DestroyItem(explodedItem: explodingItem);
        foreach (var neighbor in around) neighbor.DestroyBlock();
    }

    /// <summary>Returns the centre of the board in world coordinates.</summary>
    public Vector2 GetCenter()
    {
        var (first, last) = (squaresArray[0].Transform.Position, squaresArray[^1].Transform.Position);
        return Square.DropZ((first + last) / 2);
    }

    /// <summary>Returns the board's width and height in world units, measured between the centres of the outermost squares.</summary>
    public Vector2 GetFieldRect() => Vector2.Abs(Square.DropZ(squaresArray[^1].Transform.Position - squaresArray[0].Transform.Position));
}
