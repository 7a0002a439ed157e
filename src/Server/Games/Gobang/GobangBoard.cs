using Color = DefProto.Gobang.Types.Color;

namespace Server;

/// <summary>The stones on a board, where five in a row win, and what good play makes of them.</summary>
internal sealed class GobangBoard(int size = 15)
{
    private const int Five = 5;

    private static readonly (int X, int Y)[] Directions = [(1, 0), (0, 1), (1, 1), (1, -1)];

    // What a line of five is worth with so many stones of the own colour, or of the other's, and none of both.
    private static readonly int[] Own = [7, 35, 800, 15_000, 800_000];
    private static readonly int[] Others = [7, 15, 400, 1_800, 100_000];
    private static readonly int[] OnlyFours = [7, 0, 0, 0, 100_000];

    private readonly Color[,] points = new Color[size, size];

    public bool IsFull => points.Cast<Color>().All(point => point != Color.Cidle);

    public bool IsFree(int x, int y) => IsOn(x, y) && points[x, y] == Color.Cidle;

    public void Put(int x, int y, Color color) => points[x, y] = color;

    /// <summary>The line of five or more that goes through a stone, in order; empty when there is none.</summary>
    public List<(int X, int Y)> FindLine(int x, int y)
    {
        foreach (var (dx, dy) in Directions)
        {
            var (first, last) = (0, 0);
            while (Get(x + (first - 1) * dx, y + (first - 1) * dy) == points[x, y]) first--;
            while (Get(x + (last + 1) * dx, y + (last + 1) * dy) == points[x, y]) last++;
            if (last - first + 1 >= Five) return [.. Enumerable.Range(first, last - first + 1).Select(i => (x + i * dx, y + i * dy))];
        }
        return [];
    }

    /// <summary>The colour that has five in a row, or none.</summary>
    public Color FindWinner()
    {
        for (var x = 0; x < size; x++)
            for (var y = 0; y < size; y++)
                if (points[x, y] != Color.Cidle && FindLine(x, y).Count > 0) return points[x, y];
        return Color.Cidle;
    }

    /// <summary>A good place for the next stone of a colour.</summary>
    /// <param name="attention">How often the other's rows are seen before they are four long, 0 to 1.</param>
    public (int X, int Y) Choose(Color color, Random random, double attention = 1)
    {
        var others = random.NextDouble() < attention ? Others : OnlyFours;
        var best = new List<(int X, int Y)>();
        var most = -1;
        for (var x = 0; x < size; x++)
        {
            for (var y = 0; y < size; y++)
            {
                if (points[x, y] != Color.Cidle) continue;
                var worth = Judge(x, y, color, others);
                if (worth < most) continue;
                if (worth > most) best.Clear();
                most = worth;
                best.Add((x, y));
            }
        }
        // Of equally good places those near the middle lead further.
        var least = best.Min(FromMiddle);
        best.RemoveAll(place => FromMiddle(place) > least);
        return best[random.Next(best.Count)];
    }

    private int FromMiddle((int X, int Y) place) => Math.Max(Math.Abs(place.X - size / 2), Math.Abs(place.Y - size / 2));

    private bool IsOn(int x, int y) => x >= 0 && x < size && y >= 0 && y < size;

    private Color? Get(int x, int y) => IsOn(x, y) ? points[x, y] : null;

    /// <summary>Adds up all lines of five that a stone at a place would belong to.</summary>
    private int Judge(int x, int y, Color color, int[] worths)
    {
        var sum = 0;
        foreach (var (dx, dy) in Directions)
            for (var start = 1 - Five; start <= 0; start++) sum += JudgeLine(x + start * dx, y + start * dy, dx, dy, color, worths);
        return sum;
    }

    private int JudgeLine(int x, int y, int dx, int dy, Color color, int[] worths)
    {
        var (own, others) = (0, 0);
        for (var i = 0; i < Five; i++)
        {
            switch (Get(x + i * dx, y + i * dy))
            {
                case null: return 0;
                case Color.Cidle: break;
                case var stone when stone == color: own++; break;
                default: others++; break;
            }
        }
        return own > 0 && others > 0 ? 0 : others > 0 ? worths[others] : Own[own];
    }
}
