using Color = DefProto.Gobang.Types.Color;

namespace Server;

/// <summary>A gobang board with its stones. It finds lines of five, and chooses moves for residents.</summary>
internal sealed class GobangBoard(int size = 15)
{
    private const int Five = 5;

    private static readonly (int X, int Y)[] Directions = [(1, 0), (0, 1), (1, 1), (1, -1)];

    // Scores for a line of five cells with 0 to 4 stones. All stones must have the same colour.
    private static readonly int[] OwnLineScores = [7, 35, 800, 15_000, 800_000];
    private static readonly int[] OpponentLineScores = [7, 15, 400, 1_800, 100_000];
    private static readonly int[] InattentiveLineScores = [7, 0, 0, 0, 100_000];

    private readonly Color[,] points = new Color[size, size];

    public bool IsFull => points.Cast<Color>().All(point => point != Color.Cidle);

    public bool IsFree(int x, int y) => IsOnBoard(x, y) && points[x, y] == Color.Cidle;

    public void PlaceStone(int x, int y, Color color) => points[x, y] = color;

    /// <summary>Returns the line of five or more stones that contains a certain stone, or an empty list.</summary>
    public List<(int X, int Y)> FindWinningLine(int x, int y)
    {
        foreach (var (dx, dy) in Directions)
        {
            var (first, last) = (0, 0);
            while (GetColor(x + (first - 1) * dx, y + (first - 1) * dy) == points[x, y]) first--;
            while (GetColor(x + (last + 1) * dx, y + (last + 1) * dy) == points[x, y]) last++;
            if (last - first + 1 >= Five) return [.. Enumerable.Range(first, last - first + 1).Select(i => (x + i * dx, y + i * dy))];
        }
        return [];
    }

    /// <summary>Returns the colour that has five stones in a row, or Cidle if there is none.</summary>
    public Color FindWinner()
    {
        for (var x = 0; x < size; x++)
            for (var y = 0; y < size; y++)
                if (points[x, y] != Color.Cidle && FindWinningLine(x, y).Count > 0) return points[x, y];
        return Color.Cidle;
    }

    /// <summary>Returns a good place for the next stone of a colour.</summary>
    /// <param name="attention">The probability, from 0 to 1, of noticing an opponent's row before it has four stones.</param>
    public (int X, int Y) ChooseMove(Color color, Random random, double attention = 1)
    {
        var opponentScores = random.NextDouble() < attention ? OpponentLineScores : InattentiveLineScores;
        var best = new List<(int X, int Y)>();
        var bestScore = -1;
        for (var x = 0; x < size; x++)
        {
            for (var y = 0; y < size; y++)
            {
                if (points[x, y] != Color.Cidle) continue;
                var score = RatePlace(x, y, color, opponentScores);
                if (score < bestScore) continue;
                if (score > bestScore) best.Clear();
                bestScore = score;
                best.Add((x, y));
            }
        }
        // Of equally good places, prefer those near the middle, because they leave room for longer lines.
        var smallestDistance = best.Min(GetDistanceFromMiddle);
        best.RemoveAll(place => GetDistanceFromMiddle(place) > smallestDistance);
        return best[random.Next(best.Count)];
    }

    private int GetDistanceFromMiddle((int X, int Y) place) => Math.Max(Math.Abs(place.X - size / 2), Math.Abs(place.Y - size / 2));

    private bool IsOnBoard(int x, int y) => x >= 0 && x < size && y >= 0 && y < size;

    private Color? GetColor(int x, int y) => IsOnBoard(x, y) ? points[x, y] : null;

    /// <summary>Rates a place by adding up the scores of all lines of five cells that contain it.</summary>
    private int RatePlace(int x, int y, Color color, int[] opponentScores)
    {
        var sum = 0;
        foreach (var (dx, dy) in Directions)
            for (var start = 1 - Five; start <= 0; start++) sum += RateLine(x + start * dx, y + start * dy, dx, dy, color, opponentScores);
        return sum;
    }

    private int RateLine(int x, int y, int dx, int dy, Color color, int[] opponentScores)
    {
        var (own, others) = (0, 0);
        for (var i = 0; i < Five; i++)
        {
            switch (GetColor(x + i * dx, y + i * dy))
            {
                case null: return 0;
                case Color.Cidle: break;
                case var stone when stone == color: own++; break;
                default: others++; break;
            }
        }
        return own > 0 && others > 0 ? 0 : others > 0 ? opponentScores[others] : OwnLineScores[own];
    }
}
