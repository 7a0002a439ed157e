using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.System.Combiner;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts;

/// <summary>Finds a move that makes a match.</summary>
public sealed partial class AI
{
    /// <summary>The way from a square to the piece that moves into it, then to two that wait there: columns, rows.</summary>
    private static readonly (int X, int Y)[][] Lines =
    [
        [(0, 1), (-1, 0), (-2, 0)], [(0, -1), (-1, 0), (-2, 0)], [(0, 1), (1, 0), (2, 0)], [(0, -1), (1, 0), (2, 0)],
        [(1, 0), (0, -1), (0, -2)], [(1, 0), (0, 1), (0, 2)], [(-1, 0), (0, -1), (0, -2)], [(-1, 0), (0, 1), (0, 2)],
        [(-1, 0), (1, 0), (2, 0)], [(1, 0), (-1, 0), (-2, 0)], [(0, -1), (0, 1), (0, 2)], [(0, 1), (0, -1), (0, -2)],
    ];

    /// <summary>The same for three of a block of four; they count where such blocks earn something.</summary>
    private static readonly (int X, int Y)[][] Blocks =
    [
        [(0, 1), (-1, -1), (0, -1), (-1, 0)], [(1, 0), (-1, -1), (0, -1), (-1, 0)], [(0, 1), (0, -1), (1, -1), (1, 0)],
        [(-1, 0), (0, -1), (1, -1), (1, 0)],
        [(-1, 0), (1, 0), (0, 1), (1, 1)], [(0, -1), (1, 0), (0, 1), (1, 1)], [(0, -1), (-1, 0), (-1, 1), (0, 1)],
        [(1, 0), (-1, 0), (-1, 1), (0, 1)],
    ];

    private static readonly (int X, int Y)[] Cross = [(0, 1), (0, -1), (-1, 0), (1, 0)];

    /// <summary>The pieces of a move, the lowest colour first; none when there is no move.</summary>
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
        // A piece of all colours goes with any other.
        var special = field.GetItems(nonDestroying: true).Find(item => item.currentType == ItemsTypes.MULTICOLOR);
        if (special?.square?.CanGoOut() != true) return [];
        return special.square.GetAllNeghborsCross().Find(square => square.Item is not null) is { } beside && beside.CanGoOut()
            ? [beside.Item!, special]
            : [];
    }

    /// <summary>Four of a colour that lie in a block already; none where there is no such block.</summary>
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

    /// <summary>Three of a colour around a square: the odd one goes in between the others.</summary>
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

    /// <summary>The square at the end of a way that no wall bars.</summary>
    private static Square? Reach(Square? from, int x, int y)
    {
        for (; from is not null && x != 0; x -= Math.Sign(x)) from = x > 0 ? from.GetNeighborRight() : from.GetNeighborLeft();
        for (; from is not null && y != 0; y -= Math.Sign(y)) from = y > 0 ? from.GetNeighborBottom() : from.GetNeighborTop();
        return from;
    }
}
