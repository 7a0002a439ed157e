using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.System.Combiner;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts;

/// <summary>Finds moves that make a match on the match-three board.</summary>
public sealed partial class AI
{
    /// <summary>
    /// Matches of three in a line, as offsets from a square. The first offset is the piece to move there, and the others are the pieces
    /// that it joins.
    /// </summary>
    private static readonly (int X, int Y)[][] Lines =
    [
        [(0, 1), (-1, 0), (-2, 0)], [(0, -1), (-1, 0), (-2, 0)], [(0, 1), (1, 0), (2, 0)], [(0, -1), (1, 0), (2, 0)],
        [(1, 0), (0, -1), (0, -2)], [(1, 0), (0, 1), (0, 2)], [(-1, 0), (0, -1), (0, -2)], [(-1, 0), (0, 1), (0, 2)],
        [(-1, 0), (1, 0), (2, 0)], [(1, 0), (-1, 0), (-2, 0)], [(0, -1), (0, 1), (0, 2)], [(0, 1), (0, -1), (0, -2)],
    ];

    /// <summary>Matches of four in a block of two by two, as offsets from the square to which the first piece moves.</summary>
    private static readonly (int X, int Y)[][] Blocks =
    [
        [(0, 1), (-1, -1), (0, -1), (-1, 0)], [(1, 0), (-1, -1), (0, -1), (-1, 0)], [(0, 1), (0, -1), (1, -1), (1, 0)],
        [(-1, 0), (0, -1), (1, -1), (1, 0)],
        [(-1, 0), (1, 0), (0, 1), (1, 1)], [(0, -1), (1, 0), (0, 1), (1, 1)], [(0, -1), (-1, 0), (-1, 1), (0, 1)],
        [(1, 0), (-1, 0), (-1, 1), (0, 1)],
    ];

    private static readonly (int X, int Y)[] Cross = [(0, 1), (0, -1), (-1, 0), (1, 0)];

    /// <summary>Returns the pieces of a possible match, or an empty list if no move is left.</summary>
    public List<Item> FindMove()
    {
        if (Manager.field is not { } field) return [];
        for (var color = 0; color < Manager.levelData!.colorLimit; color++)
            for (var col = 0; col < field.fieldData!.maxCols; col++)
                for (var row = 0; row < field.fieldData.maxRows; row++)
                    if (field.GetSquare(col, row) is { Item: not null } center
                        && center.CanGoOut()
                        && center.CanGoInto()
                        && FindAround(center, color) is { } found)
                        return found;
        // A multicolour piece can swap places with any neighbour.
        var special = field.GetItems(nonDestroying: true).Find(item => item.currentType == ItemsTypes.MULTICOLOR);
        if (special?.square?.CanGoOut() != true) return [];
        return special.square.GetAllNeghborsCross().Find(square => square.Item is not null) is { } beside && beside.CanGoOut()
            ? [beside.Item!, special]
            : [];
    }

    /// <summary>Returns four pieces of one colour that already form a block of two by two, or null if there are none.</summary>
    public Combine? GetMarmaladeCombines()
    {
        foreach (var corner in Manager.field?.squaresArray ?? [])
        {
            Square?[] block = [corner, Reach(corner, 1, 0), Reach(corner, 0, 1), Reach(corner, 1, 1)];
            if (corner.Item is { } first && block.All(square => IsLike(square?.Item, first.color)))
                return Combine.ConvertToCombine([.. block.Select(square => square!.Item!)]);
        }
        return null;
    }

    private static List<Item>? FindAround(Square center, int color)
    {
        foreach (var line in Lines)
            if (Collect(center, color, line) is { } found) return found;
        if (Manager.levelData!.enableMarmalade)
            foreach (var block in Blocks)
                if (Collect(center, color, block) is { } found) return found;
        return FindCross(center, color) ?? FindPowers(center);
    }

    private static List<Item>? Collect(Square center, int color, (int X, int Y)[] ways)
    {
        var found = new List<Item>(ways.Length);
        foreach (var way in ways)
        {
            if (Reach(center, way.X, way.Y) is not { } square || !IsLike(square.Item, color)) return null;
            if (found.Count == 0 && !square.CanGoOut()) return null;
            found.Add(square.Item!);
        }
        return found;
    }

    /// <summary>Returns three or more pieces of one colour around a square, or null. The first one can move between the others.</summary>
    private static List<Item>? FindCross(Square center, int color)
    {
        var (upright, level) = (new List<Item>(), new List<Item>());
        foreach (var way in Cross)
            if (Reach(center, way.X, way.Y) is { } square && IsLike(square.Item, color)) (way.X == 0 ? upright : level).Add(square.Item!);
        if (upright.Count + level.Count < 3) return null;
        var mover = upright.Count > level.Count ? level[0] : upright[0];
        return mover.square!.CanGoOut() ? [mover, .. upright.Concat(level).Where(item => item != mover)] : null;
    }

    private static List<Item>? FindPowers(Square center)
    {
        if (!IsPower(center.Item) || !center.Item!.Combinable) return null;
        return center.GetAllNeghborsCross().Find(square => IsPower(square.Item)) is { } beside
            && beside.Item!.Combinable
            && beside.CanGoOut()
            ? [center.Item, beside.Item]
            : null;

        static bool IsPower(Item? item) => item is { CombinableWithBonus: true, currentType: not (ItemsTypes.NONE or ItemsTypes.TimeBomb) };
    }

    private static bool IsLike(Item? item, int color) =>
        item is { Combinable: true } && item.color == color && (Manager.gameStatus != GameState.Tutorial || item.tutorialItem);

    /// <summary>Returns the square at an offset from another one, or null if a wall or the board's edge is in between.</summary>
    private static Square? Reach(Square? from, int x, int y)
    {
        for (; from is not null && x != 0; x -= Math.Sign(x)) from = x > 0 ? from.GetNeighborRight() : from.GetNeighborLeft();
        for (; from is not null && y != 0; y -= Math.Sign(y)) from = y > 0 ? from.GetNeighborBottom() : from.GetNeighborTop();
        return from;
    }
}
