using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.System.Combiner;

/// <summary>Determines which special effect a group of matching pieces earns by its shape.</summary>
public sealed class BonusItemCombiner
{
    private const int maxCols = 6;
    private const int maxRows = 6;

    private readonly List<TypeMatrix> bonusCombinesPatterns = [];

    public BonusItemCombiner() => FillPatterns();

    /// <summary>Reads the scene's list of shapes that earn special effects.</summary>
    public void FillPatterns()
    {
        bonusCombinesPatterns.Clear();
        var groups = World.Current.FindAll<ItemCombineBehaviour>(inactiveToo: true)
            .Where(pattern => pattern.matrix.Count > 0)
            .GroupBy(pattern => (pattern.priority, pattern.itemType))
            .OrderBy(group => group.Key.priority);
        foreach (var group in groups)
            foreach (var grid in group.First().matrix)
                bonusCombinesPatterns.Add(new TypeMatrix(group.Key.itemType, RotatePatternMatrices(grid.items, group.Key.itemType)));
    }

    /// <summary>Returns the special effect that a group earns by its shape.</summary>
    /// <param name="foundItems">The cells of the group that make up the shape, or null if the group earns nothing.</param>
    public ItemsTypes GetBonusCombine(Combine combine, out List<ItemTemplate>? foundItems)
    {
        foundItems = null;
        var compare = Matrix.CropToShape(ConvertCombine(combine));
        foreach (var pattern in bonusCombinesPatterns)
            foreach (var variant in pattern.matrices)
                if (CompareMatrix(compare, variant, out foundItems)) return pattern.itemType;
        return ItemsTypes.NONE;
    }

    /// <summary>
    /// Returns a shape in all its rotations. Lines are only turned by 180°, because horizontal and vertical ones earn different effects.
    /// </summary>
    private static List<Matrix> RotatePatternMatrices(ItemTemplate[] grid, ItemsTypes type)
    {
        Func<ItemTemplate, ItemTemplate>[] turns = type is ItemsTypes.VERTICAL_STRIPED or ItemsTypes.HORIZONTAL_STRIPED
            ? [cell => cell with { X = -cell.X, Y = -cell.Y }, cell => cell]
            : [
                cell => cell with { X = -cell.X, Y = -cell.Y }, cell => cell with { X = cell.Y, Y = -cell.X }, cell => cell,
                cell => cell with { X = -cell.Y, Y = cell.X }
            ];
        return [.. turns.Select(turn => Matrix.CropToShape([.. grid.Select(turn)]))];
    }

    /// <summary>Converts a group to a grid that starts at the group's leftmost column and top row.</summary>
    private static ItemTemplate[] ConvertCombine(Combine combine)
    {
        var (left, top) = (combine.items.Min(item => item.square!.col), combine.items.Min(item => item.square!.row));
        var cells = new ItemTemplate[maxCols * maxRows];
        for (var i = 0; i < cells.Length; i++)
        {
            var (x, y) = (i % maxCols, i / maxCols);
            var piece = combine.items.Find(item => item.square!.col == left + x && item.square.row == top + y);
            cells[i] = new ItemTemplate(x, y, piece is not null, piece);
        }
        return cells;
    }

    private static bool CompareMatrix(Matrix groupShape, Matrix pattern, out List<ItemTemplate>? foundItems)
    {
        foundItems = null;
        var cells = pattern.matrix;
        if (!IsTwoDimensional(cells)) return TryFindMatchingLine(groupShape, cells, out foundItems);
        // Align the shapes where their longest lines cross. If they don't match, try all other positions.
        var moved = MoveCells(cells, groupShape.nodeItem.X - pattern.nodeItem.X, groupShape.nodeItem.Y - pattern.nodeItem.Y);
        if (!IsTwoDimensional(moved)) return false;
        if (Fits(moved, out foundItems)) return true;
        foreach (var position in groupShape.matrix)
            if (Fits(MoveCells(cells, position.X - cells[0].X, position.Y - cells[0].Y), out foundItems)) return true;
        return false;

        bool Fits(List<ItemTemplate> placed, out List<ItemTemplate>? found)
        {
            found = null;
            var set = placed.FindAll(cell => cell.item);
            if (!set.TrueForAll(cell => groupShape.matrix.Exists(known => known.IsSameCell(cell)))) return false;
            found = groupShape.matrix.FindAll(known => known.item && set.Exists(cell => cell.IsSameCell(known)));
            return true;
        }
    }

    private static bool TryFindMatchingLine(Matrix groupShape, List<ItemTemplate> patternCells, out List<ItemTemplate>? foundItems)
    {
        foundItems = null;
        var (width, height) = (
            patternCells.Select(cell => cell.X).Distinct().Count(), patternCells.Select(cell => cell.Y).Distinct().Count());
        if (patternCells.Count == width && groupShape.GetLinearMatrix(axisX: true) is var row && width <= row.Count) foundItems = row;
        if (patternCells.Count == height && groupShape.GetLinearMatrix(axisX: false) is var column && height <= column.Count)
            foundItems = column;
        return foundItems is not null;
    }

    private static bool IsTwoDimensional(List<ItemTemplate> cells) => cells.Exists(cell => cell is { X: > 0, Y: > 0 });

    private static List<ItemTemplate> MoveCells(List<ItemTemplate> cells, int columnOffset, int rowOffset) =>
        cells.ConvertAll(cell => cell.Move(columnOffset, rowOffset));
}
