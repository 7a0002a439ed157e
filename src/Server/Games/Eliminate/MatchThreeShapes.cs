using Power = Server.MatchThreePiece.Power;

namespace Server;

/// <summary>Determines which special power a group of match-three pieces earns by its shape. Clients use the same rules.</summary>
internal static class MatchThreeShapes
{
    /// <summary>Largest width and height of a group's shape, in cells. Pieces beyond that are ignored.</summary>
    private const int MaxShapeSize = 6;

    /// <summary>The shapes that earn a blast: L, T and plus, in all four orientations.</summary>
    private static readonly Shape[] Blasts = [.. new[] { "x../x../xxx", "xxx/.x./.x.", ".x./xxx/.x." }.SelectMany(CreateRotations)];

    /// <summary>Returns the special power that a group earns by its shape, and the cells that form this shape.</summary>
    public static (Power Power, List<(int X, int Y)> Cells) FindPower(IEnumerable<(int X, int Y)> group)
    {
        var all = group.ToHashSet();
        var (left, top) = (all.Min(cell => cell.X), all.Min(cell => cell.Y));
        all.RemoveWhere(cell => cell.X >= left + MaxShapeSize || cell.Y >= top + MaxShapeSize);
        var shape = new Shape(all.Select(cell => (cell.X - left, cell.Y - top)));
        var (horizontal, vertical) = (shape.FindLongestLine(isHorizontal: true), shape.FindLongestLine(isHorizontal: false));
        if (horizontal.Count >= 5) return Found(Power.AllColors, horizontal);
        if (vertical.Count >= 5) return Found(Power.AllColors, vertical);
        foreach (var blast in Blasts)
            if (FindBlastCells(shape, blast) is { } placed) return Found(Power.Blast, placed);
        if (horizontal.Count >= 4) return Found(Power.Column, horizontal);
        if (vertical.Count >= 4) return Found(Power.Row, vertical);
        return (Power.None, []);

        (Power, List<(int X, int Y)>) Found(Power power, IEnumerable<(int X, int Y)> cells) =>
            (power, [.. cells.Select(cell => (cell.X + left, cell.Y + top)).OrderBy(cell => cell.Item2).ThenBy(cell => cell.Item1)]);
    }

    /// <summary>Returns the cells of a group that form a blast shape, or null if there are none.</summary>
    private static List<(int X, int Y)>? FindBlastCells(Shape shape, Shape blast)
    {
        var (aside, down) = (shape.Crossing.X - blast.Crossing.X, shape.Crossing.Y - blast.Crossing.Y);
        if (blast.Right + aside <= 0 || blast.Bottom + down <= 0) return null;
        var moved = blast.GetMovedCells(aside, down);
        if (moved.TrueForAll(shape.Set.Contains)) return moved;
        for (var y = 0; y <= shape.Bottom; y++)
        {
            for (var x = 0; x <= shape.Right; x++)
            {
                moved = blast.GetMovedCells(x, y);
                if (moved.TrueForAll(shape.Set.Contains)) return moved;
            }
        }
        return null;
    }

    private static IEnumerable<Shape> CreateRotations(string pattern)
    {
        var cells = pattern.Split('/')
            .SelectMany((row, y) => row.Select((cell, x) => (cell, x, y)))
            .Where(cell => cell.cell == 'x')
            .Select(cell => (X: cell.x, Y: cell.y))
            .ToList();
        yield return CreateShapeAtOrigin(cells.Select(cell => (-cell.X, -cell.Y)));
        yield return CreateShapeAtOrigin(cells.Select(cell => (cell.Y, -cell.X)));
        yield return CreateShapeAtOrigin(cells);
        yield return CreateShapeAtOrigin(cells.Select(cell => (-cell.Y, cell.X)));
    }

    private static Shape CreateShapeAtOrigin(IEnumerable<(int X, int Y)> cells)
    {
        var all = cells.ToList();
        var (left, top) = (all.Min(cell => cell.X), all.Min(cell => cell.Y));
        return new Shape(all.Select(cell => (cell.X - left, cell.Y - top)));
    }

    /// <summary>A shape on a match-three board, moved to the top left corner.</summary>
    private sealed class Shape
    {
        public Shape(IEnumerable<(int X, int Y)> cells)
        {
            Set = [.. cells];
            (Right, Bottom) = (Set.Max(cell => cell.X), Set.Max(cell => cell.Y));
            Crossing = FindCrossing();
        }

        public HashSet<(int X, int Y)> Set { get; }

        public int Right { get; }

        public int Bottom { get; }

        /// <summary>The cell where the longest horizontal and vertical lines cross.</summary>
        public (int X, int Y) Crossing { get; }

        public List<(int X, int Y)> GetMovedCells(int moveX, int moveY) => [.. Set.Select(cell => (cell.X + moveX, cell.Y + moveY))];

        public List<(int X, int Y)> FindLongestLine(bool isHorizontal)
        {
            List<(int X, int Y)> longest = [];
            for (var line = 0; line <= (isHorizontal ? Bottom : Right); line++)
            {
                List<(int X, int Y)> run = [];
                for (var along = 0; along <= (isHorizontal ? Right : Bottom); along++)
                {
                    var cell = isHorizontal ? (along, line) : (line, along);
                    if (Set.Contains(cell)) run.Add(cell);
                    else run = [];
                    if (run.Count > longest.Count) longest = [.. run];
                }
            }
            return longest;
        }

        private (int X, int Y) FindCrossing()
        {
            var scores = new OrderedDictionary<(int X, int Y), int>();
            foreach (var lines in new[] { Set.GroupBy(cell => cell.Y), Set.GroupBy(cell => cell.X) })
            {
                foreach (var line in lines.OrderBy(line => line.Key))
                {
                    var cells = line.OrderBy(cell => cell.X).ThenBy(cell => cell.Y).ToList();
                    // Ignore lines that have a gap.
                    if (cells[^1].X - cells[0].X + cells[^1].Y - cells[0].Y != cells.Count - 1) continue;
                    foreach (var cell in cells) scores[cell] = scores.GetValueOrDefault(cell) + cells.Count;
                }
            }
            return scores.Count > 0 ? scores.MaxBy(score => score.Value).Key : default;
        }
    }
}
