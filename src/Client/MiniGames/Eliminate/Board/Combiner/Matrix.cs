namespace Mellowfig.Scripts.System.Combiner;

/// <summary>The cells of a shape, without the empty rows and columns around it. The upper left cell is (0, 0).</summary>
public sealed class Matrix
{
    private Matrix(List<ItemTemplate> cells)
    {
        matrix = cells;
        nodeItem = GetBaseNode();
    }

    public List<ItemTemplate> matrix { get; }

    /// <summary>The cell at which the shape's longest lines cross.</summary>
    public (int X, int Y) nodeItem { get; }

    public static Matrix CropToShape(IReadOnlyCollection<ItemTemplate> cells)
    {
        var shapeCells = cells.Where(cell => cell.item).ToList();
        var (left, top, right, bottom) =
            (shapeCells.Min(cell => cell.X), shapeCells.Min(cell => cell.Y), shapeCells.Max(cell => cell.X),
                shapeCells.Max(cell => cell.Y));
        return new Matrix([.. cells
            .Where(cell => cell.X >= left && cell.X <= right && cell.Y >= top && cell.Y <= bottom)
            .Select(cell => cell.Move(-left, -top))
            .OrderBy(cell => cell.Y).ThenBy(cell => cell.X)]);
    }

    /// <summary>Returns the longest unbroken line of the shape's cells.</summary>
    /// <param name="axisX">Whether to search the rows instead of the columns.</param>
    public List<ItemTemplate> GetLinearMatrix(bool axisX)
    {
        List<ItemTemplate> longest = [];
        foreach (var line in matrix.Where(cell => cell.item).GroupBy(cell => axisX ? cell.Y : cell.X))
        {
            var run = new List<ItemTemplate>();
            foreach (var cell in line)
            {
                if (run.Count > 0 && (axisX ? cell.X - run[^1].X : cell.Y - run[^1].Y) > 1) run = [];
                run.Add(cell);
                if (run.Count > longest.Count) longest = [.. run];
            }
        }
        return longest;
    }

    private (int X, int Y) GetBaseNode()
    {
        List<List<ItemTemplate>> lines = [.. Lines(cell => cell.Y, cell => cell.X), .. Lines(cell => cell.X, cell => cell.Y)];
        var scores = new OrderedDictionary<(int X, int Y), int>();
        foreach (var line in lines)
            foreach (var cell in line) scores[(cell.X, cell.Y)] = scores.GetValueOrDefault((cell.X, cell.Y)) + line.Count;
        return scores.Count > 0 ? scores.MaxBy(score => score.Value).Key : default;
    }

    /// <summary>Returns the shape's cells by row or by column. Lines with gaps are left out.</summary>
    private IEnumerable<List<ItemTemplate>> Lines(Func<ItemTemplate, int> getLineNumber, Func<ItemTemplate, int> getPositionInLine)
    {
        foreach (var cells in matrix.GroupBy(getLineNumber).OrderBy(group => group.Key))
        {
            var set = cells.Where(cell => cell.item).OrderBy(getPositionInLine).ToList();
            if (set.Count > 0 && getPositionInLine(set[^1]) - getPositionInLine(set[0]) == set.Count - 1) yield return set;
        }
    }
}
