using Power = Server.MatchThreePiece.Power;

namespace Server;

/// <summary>
/// Pieces of one colour that lie together, in the order in which they were found; where two lines cross, one comes twice.
/// </summary>
internal sealed class MatchThreeGroup(IEnumerable<(int X, int Y)> cells, int width, int height)
{
    public List<(int X, int Y)> Cells { get; set; } = [.. cells];

    /// <summary>The length of the run from left to right.</summary>
    public int Width => width;

    /// <summary>The length of the run up and down.</summary>
    public int Height => height;

    public Power Earned { get; set; }

    public bool IsLine => width > 2 || height > 2;

    /// <summary>The cell that gets what the group has earned.</summary>
    public (int X, int Y) Chosen
    {
        get
        {
            if (Earned == Power.Blast) return FindCorner();
            var (row, column) = (Longest(cell => cell.Y), Longest(cell => cell.X));
            return column.Count < row.Count ? row.MinBy(cell => cell.X) : column.MinBy(cell => cell.Y);
        }
    }

    /// <summary>Keeps the longest straight line, of rows when both are equal.</summary>
    public void KeepLine()
    {
        var (row, column) = (Longest(cell => cell.Y), Longest(cell => cell.X));
        Cells = width > height || width == height && row.Count > 2 ? row : column;
    }

    private List<(int X, int Y)> Longest(Func<(int X, int Y), int> line) =>
        [.. Cells.Distinct().GroupBy(line).MaxBy(cells => cells.Count())!];

    private (int X, int Y) FindCorner()
    {
        var crossings = Cells.GroupBy(cell => cell).Where(same => same.Count() > 1).Select(same => same.Key).ToList();
        if (crossings.Count == 0) return Cells[0];
        var corner = crossings.FindIndex(at => Has(at, -1, 0) || Has(at, 1, 0) || Has(at, 0, -1) || Has(at, 0, 1));
        return crossings[Math.Max(corner, 0)];

        bool Has((int X, int Y) at, int x, int y) => Cells.Contains((at.X + x, at.Y + y)) && Cells.Contains((at.X + 2 * x, at.Y + 2 * y));
    }
}
