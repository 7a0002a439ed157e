using Power = Server.MatchThreePiece.Power;

namespace Server;

/// <summary>Adjacent pieces of one colour on a match-three board. A piece where two lines cross may be listed twice.</summary>
internal sealed class MatchThreeGroup(IEnumerable<(int X, int Y)> cells, int width, int height)
{
    public List<(int X, int Y)> Cells { get; set; } = [.. cells];

    /// <summary>Number of pieces in the horizontal line.</summary>
    public int Width => width;

    /// <summary>Number of pieces in the vertical line.</summary>
    public int Height => height;

    public Power EarnedPower { get; set; }

    public bool IsLine => width > 2 || height > 2;

    /// <summary>The cell whose piece gets the special power that the group has earned.</summary>
    public (int X, int Y) PowerCell
    {
        get
        {
            if (EarnedPower == Power.Blast) return FindCorner();
            var (row, column) = (FindLongestLine(cell => cell.Y), FindLongestLine(cell => cell.X));
            return column.Count < row.Count ? row.MinBy(cell => cell.X) : column.MinBy(cell => cell.Y);
        }
    }

    /// <summary>Reduces the group to its longest straight line. If both lines are equally long, the horizontal one stays.</summary>
    public void KeepLongestLine()
    {
        var (row, column) = (FindLongestLine(cell => cell.Y), FindLongestLine(cell => cell.X));
        Cells = width > height || width == height && row.Count > 2 ? row : column;
    }

    private List<(int X, int Y)> FindLongestLine(Func<(int X, int Y), int> getLineNumber) =>
        [.. Cells.Distinct().GroupBy(getLineNumber).MaxBy(cells => cells.Count())!];

    private (int X, int Y) FindCorner()
    {
        var crossings = Cells.GroupBy(cell => cell).Where(same => same.Count() > 1).Select(same => same.Key).ToList();
        if (crossings.Count == 0) return Cells[0];
        var corner = crossings.FindIndex(at => Has(at, -1, 0) || Has(at, 1, 0) || Has(at, 0, -1) || Has(at, 0, 1));
        return crossings[Math.Max(corner, 0)];

        bool Has((int X, int Y) at, int x, int y) => Cells.Contains((at.X + x, at.Y + y)) && Cells.Contains((at.X + 2 * x, at.Y + 2 * y));
    }
}
