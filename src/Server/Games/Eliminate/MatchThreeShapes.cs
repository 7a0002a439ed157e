using Power = Server.MatchThreePiece.Power;

namespace Server;

/// <summary>What groups on a match-three board earn by their shape. Clients find the same.</summary>
internal static class MatchThreeShapes
{
    /// <summary>A group's shape is looked at in a box of this size.</summary>
    private const int Box = 6;

    /// <summary>Corners and crosses, in the four ways that they can be turned.</summary>
    private static readonly Cells[] Blasts = [.. new[] { "x../x../xxx", "xxx/.x./.x.", ".x./xxx/.x." }.SelectMany(Turn)];

    /// <returns>The power, and the cells that make up the shape; all others stay.</returns>
    public static (Power Power, List<(int X, int Y)> Cells) Judge(IEnumerable<(int X, int Y)> group)
    {
        var all = group.ToHashSet();
        var (left, top) = (all.Min(cell => cell.X), all.Min(cell => cell.Y));
        all.RemoveWhere(cell => cell.X >= left + Box || cell.Y >= top + Box);
        var shape = new Cells(all.Select(cell => (cell.X - left, cell.Y - top)));
        var (level, upright) = (shape.LongestRun(isLevel: true), shape.LongestRun(isLevel: false));
        if (level.Count >= 5) return Found(Power.AllColors, level);
        if (upright.Count >= 5) return Found(Power.AllColors, upright);
        foreach (var blast in Blasts)
            if (Place(shape, blast) is { } placed) return Found(Power.Blast, placed);
        if (level.Count >= 4) return Found(Power.Column, level);
        if (upright.Count >= 4) return Found(Power.Row, upright);
        return (Power.None, []);

        (Power, List<(int X, int Y)>) Found(Power power, IEnumerable<(int X, int Y)> cells) =>
            (power, [.. cells.Select(cell => (cell.X + left, cell.Y + top)).OrderBy(cell => cell.Item2).ThenBy(cell => cell.Item1)]);
    }

    /// <summary>First with the places where the longest lines cross on each other, then everywhere.</summary>
    private static List<(int X, int Y)>? Place(Cells shape, Cells blast)
    {
        var (aside, down) = (shape.Node.X - blast.Node.X, shape.Node.Y - blast.Node.Y);
        if (blast.Right + aside <= 0 || blast.Bottom + down <= 0) return null;
        var moved = blast.Move(aside, down);
        if (moved.TrueForAll(shape.Set.Contains)) return moved;
        for (var y = 0; y <= shape.Bottom; y++)
        {
            for (var x = 0; x <= shape.Right; x++)
            {
                moved = blast.Move(x, y);
                if (moved.TrueForAll(shape.Set.Contains)) return moved;
            }
        }
        return null;
    }

    private static IEnumerable<Cells> Turn(string drawn)
    {
        var cells = drawn.Split('/')
            .SelectMany((row, y) => row.Select((cell, x) => (cell, x, y)))
            .Where(cell => cell.cell == 'x')
            .Select(cell => (X: cell.x, Y: cell.y))
            .ToList();
        yield return Lay(cells.Select(cell => (-cell.X, -cell.Y)));
        yield return Lay(cells.Select(cell => (cell.Y, -cell.X)));
        yield return Lay(cells);
        yield return Lay(cells.Select(cell => (-cell.Y, cell.X)));
    }

    private static Cells Lay(IEnumerable<(int X, int Y)> cells)
    {
        var all = cells.ToList();
        var (left, top) = (all.Min(cell => cell.X), all.Min(cell => cell.Y));
        return new Cells(all.Select(cell => (cell.X - left, cell.Y - top)));
    }

    /// <summary>Cells in a box that begins at (0, 0).</summary>
    private sealed class Cells
    {
        public Cells(IEnumerable<(int X, int Y)> cells)
        {
            Set = [.. cells];
            (Right, Bottom) = (Set.Max(cell => cell.X), Set.Max(cell => cell.Y));
            Node = FindNode();
        }

        public HashSet<(int X, int Y)> Set { get; }

        public int Right { get; }

        public int Bottom { get; }

        /// <summary>Where the longest lines cross.</summary>
        public (int X, int Y) Node { get; }

        public List<(int X, int Y)> Move(int x, int y) => [.. Set.Select(cell => (cell.X + x, cell.Y + y))];

        public List<(int X, int Y)> LongestRun(bool isLevel)
        {
            List<(int X, int Y)> longest = [];
            for (var line = 0; line <= (isLevel ? Bottom : Right); line++)
            {
                List<(int X, int Y)> run = [];
                for (var along = 0; along <= (isLevel ? Right : Bottom); along++)
                {
                    var cell = isLevel ? (along, line) : (line, along);
                    if (Set.Contains(cell)) run.Add(cell);
                    else run = [];
                    if (run.Count > longest.Count) longest = [.. run];
                }
            }
            return longest;
        }

        private (int X, int Y) FindNode()
        {
            var scores = new OrderedDictionary<(int X, int Y), int>();
            foreach (var lines in new[] { Set.GroupBy(cell => cell.Y), Set.GroupBy(cell => cell.X) })
            {
                foreach (var line in lines.OrderBy(line => line.Key))
                {
                    var cells = line.OrderBy(cell => cell.X).ThenBy(cell => cell.Y).ToList();
                    // Lines with a gap don't count.
                    if (cells[^1].X - cells[0].X + cells[^1].Y - cells[0].Y != cells.Count - 1) continue;
                    foreach (var cell in cells) scores[cell] = scores.GetValueOrDefault(cell) + cells.Count;
                }
            }
            return scores.Count > 0 ? scores.MaxBy(score => score.Value).Key : default;
        }
    }
}
