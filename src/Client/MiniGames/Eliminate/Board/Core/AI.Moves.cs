using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.System.Combiner;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts;

/// <summary>Finds moves that make a match on the match-three board.</summary>
public sealed partial class AI
{
    /// <summary>Moves that complete a line of three. The piece at the first offset moves to (0, 0), next to the other two.</summary>
    private static readonly (int X, int Y)[][] Lines =
    [
        [(0, 1), (-1, 0), (-2, 0)], [(0, -1), (-1, 0), (-2, 0)], [(0, 1), (1, 0), (2, 0)], [(0, -1), (1, 0), (2, 0)],
        [(1, 0), (0, -1), (0, -2)], [(1, 0), (0, 1), (0, 2)], [(-1, 0), (0, -1), (0, -2)], [(-1, 0), (0, 1), (0, 2)],
        [(-1, 0), (1, 0), (2, 0)], [(1, 0), (-1, 0), (-2, 0)], [(0, -1), (0, 1), (0, 2)], [(0, 1), (0, -1), (0, -2)],
    ];

    /// <summary>Moves that complete a block of two by two. The piece at the first offset moves to (0, 0).</summary>
    private static readonly (int X, int Y)[][] Blocks =
    [
        [(0, 1), (-1, -1), (0, -1), (-1, 0)], [(1, 0), (-1, -1), (0, -1), (-1, 0)], [(0, 1), (0, -1), (1, -1), (1, 0)],
        [(-1, 0), (0, -1), (1, -1), (1, 0)],
        [(-1, 0), (1, 0), (0, 1), (1, 1)], [(0, -1), (1, 0), (0, 1), (1, 1)], [(0, -1), (-1, 0), (-1, 1), (0, 1)],
        [(1, 0), (-1, 0), (-1, 1), (0, 1)],
    ];

    private static readonly (int X, int Y)[] NeighborOffsets = [(0, 1), (0, -1), (-1, 0), (1, 0)];

    /// <summary>Returns the pieces involved in a possible move, or an empty list if no move is left.</summary>
    public List<Item> FindMove()
    {
        if (Manager.field is not { } field) return [];
        for (var color = 0; color < Manager.levelData!.colorLimit; color++)
            for (var col = 0; col < field.fieldData!.maxCols; col++)
                for (var row = 0; row < field.fieldData.maxRows; row++)
                    if (field.GetSquare(col, row) is { Item: not null } center
                        && center.CanGoOut()
                        && center.CanGoInto()
                        && FindMatchingMoveInto(center, color) is { } found)
                        return found;
        // If nothing matches, a multicolour piece can still be swapped with any neighbour.
        var special = field.GetItems(nonDestroying: true).Find(item => item.currentType == ItemsTypes.MULTICOLOR);
        if (special?.square?.CanGoOut() != true) return [];
        return special.square.GetAllNeghborsCross().Find(square => square.Item is not null) is { } neighbor && neighbor.CanGoOut()
            ? [neighbor.Item!, special]
            : [];
    }

    /// <summary>Returns four pieces of one colour that already form a block of two by two, or null if there are none.</summary>
    public Combine? GetMarmaladeCombines()
    {
        foreach (var corner in Manager.field?.squaresArray ?? [])
        {
            Square?[] block = [corner, GetSquareAtOffset(corner, 1, 0), GetSquareAtOffset(corner, 0, 1), GetSquareAtOffset(corner, 1, 1)];
            if (corner.Item is { } first && block.All(square => CanMatchColor(square?.Item, first.color)))
                return Combine.ConvertToCombine([.. block.Select(square => square!.Item!)]);
        }
        return null;
    }

    private static List<Item>? FindMatchingMoveInto(Square targetSquare, int color)
    {
        foreach (var line in Lines)
            if (CollectMatchingPieces(targetSquare, color, line) is { } found) return found;
        if (Manager.levelData!.enableMarmalade)
            foreach (var block in Blocks)
                if (CollectMatchingPieces(targetSquare, color, block) is { } found) return found;
        return FindMoveBetweenNeighbors(targetSquare, color) ?? FindSpecialNeighbors(targetSquare);
    }

    private static List<Item>? CollectMatchingPieces(Square targetSquare, int color, (int X, int Y)[] offsets)
    {
        var found = new List<Item>(offsets.Length);
        foreach (var offset in offsets)
        {
            if (GetSquareAtOffset(targetSquare, offset.X, offset.Y) is not { } square || !CanMatchColor(square.Item, color)) return null;
            if (found.Count == 0 && !square.CanGoOut()) return null;
            found.Add(square.Item!);
        }
        return found;
    }

    /// <summary>Returns pieces around a square that would match if the first of them moved there, or null if there are none.</summary>
    private static List<Item>? FindMoveBetweenNeighbors(Square targetSquare, int color)
    {
        var (vertical, horizontal) = (new List<Item>(), new List<Item>());
        foreach (var offset in NeighborOffsets)
            if (GetSquareAtOffset(targetSquare, offset.X, offset.Y) is { } square && CanMatchColor(square.Item, color))
                (offset.X == 0 ? vertical : horizontal).Add(square.Item!);
        if (vertical.Count + horizontal.Count < 3) return null;
        var mover = vertical.Count > horizontal.Count ? horizontal[0] : vertical[0];
        return mover.square!.CanGoOut() ? [mover, .. vertical.Concat(horizontal).Where(item => item != mover)] : null;
    }

    private static List<Item>? FindSpecialNeighbors(Square center)
    {
        if (!IsSpecial(center.Item) || !center.Item!.Combinable) return null;
        return center.GetAllNeghborsCross().Find(square => IsSpecial(square.Item)) is { } neighbor
            && neighbor.Item!.Combinable
            && neighbor.CanGoOut()
            ? [center.Item, neighbor.Item]
            : null;

        static bool IsSpecial(Item? item) =>
            item is { CombinableWithBonus: true, currentType: not (ItemsTypes.NONE or ItemsTypes.TimeBomb) };
    }

    private static bool CanMatchColor(Item? item, int color) =>
        item is { Combinable: true } && item.color == color && (Manager.gameStatus != GameState.Tutorial || item.tutorialItem);

    /// <summary>Returns the square at an offset from another one, or null if a wall or the board's edge is in the way.</summary>
    private static Square? GetSquareAtOffset(Square? from, int columnOffset, int rowOffset)
    {
        for (; from is not null && columnOffset != 0; columnOffset -= Math.Sign(columnOffset))
            from = columnOffset > 0 ? from.GetNeighborRight() : from.GetNeighborLeft();
        for (; from is not null && rowOffset != 0; rowOffset -= Math.Sign(rowOffset))
            from = rowOffset > 0 ? from.GetNeighborBottom() : from.GetNeighborTop();
        return from;
    }
}
