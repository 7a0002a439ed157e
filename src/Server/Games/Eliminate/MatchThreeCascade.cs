using Power = Server.MatchThreePiece.Power;

namespace Server;

/// <summary>
/// What a swap sets off, until the board is at rest: the same as on every player's screen, because new pieces come from the
/// same seed. So the server knows what a move does, whatever a client tells.
/// </summary>
public sealed class MatchThreeCascade
{
    private const int Size = MatchThreeBoard.Size;
    private const int BlastReach = 2;

    /// <summary>So many colours a column has in store, as on the screens.</summary>
    private const int Rounds = 200;

    private readonly MatchThreePiece?[,] pieces = new MatchThreePiece?[Size, Size];
    private readonly Queue<int>[] coming = [.. Enumerable.Range(0, Size).Select(_ => new Queue<int>(Rounds))];
    private readonly List<(MatchThreePiece Piece, (int X, int Y) Cell)[]> waiting = [];

    private int groups;

    internal MatchThreeCascade(int[,] colors, int seed)
    {
        foreach (var (x, y) in AllCells) pieces[x, y] = new MatchThreePiece(colors[x, y]);
        var random = new Random(seed);
        for (var round = 0; round < Rounds; round++)
            foreach (var column in coming) column.Enqueue(random.Next(0, MatchThreeBoard.PlainColors));
    }

    /// <summary>What went together, one after the other; nothing when the pieces change places again.</summary>
    public List<MatchThreeStrike> Strikes { get; } = [];

    private static IEnumerable<(int X, int Y)> AllCells => Enumerable.Range(0, Size * Size).Select(i => (i % Size, i / Size));

    public int[,] Colors
    {
        get
        {
            var colors = new int[Size, Size];
            foreach (var (x, y) in AllCells) colors[x, y] = pieces[x, y]!.Color;
            return colors;
        }
    }

    internal void Play((int X, int Y) from, (int X, int Y) to)
    {
        Exchange(from, to);
        var (moved, other) = (At(to)!, At(from)!);
        var found = new[] { to, from }.Select(FindAround).OfType<MatchThreeGroup>().ToList();
        if (found.Count == 0 && !moved.GoesWithAll && !other.GoesWithAll)
        {
            Exchange(from, to);
            return;
        }
        var struck = moved.GoesWithAll || other.GoesWithAll ? StrikeWithAll(to, from) : [];
        foreach (var group in found)
        {
            // The moved piece of the colour gets what the group has earned.
            var color = At(group.Cells[0])!.Color;
            if (group.Earned != Power.None) (moved.Color == color ? moved : other).Earned = group.Earned;
            Number(group);
        }
        Destroy(found.SelectMany(group => group.Cells));
        foreach (var cell in struck) Take(cell);
        while (true)
        {
            Fall();
            var next = FindGroups();
            if (next.Count == 0 || coming.Any(column => column.Count < Size)) return;
            foreach (var group in next)
            {
                if (group.Earned != Power.None) At(group.Chosen)!.Earned = group.Earned;
                Number(group);
            }
            Destroy(next.SelectMany(group => group.Cells).Distinct().OrderBy(cell => cell.Y).ThenBy(cell => cell.X));
        }
    }

    private void Number(MatchThreeGroup group)
    {
        groups++;
        foreach (var cell in group.Cells) At(cell)!.Group = groups;
    }

    private MatchThreePiece? At((int X, int Y) cell) => pieces[cell.X, cell.Y];

    private void Exchange((int X, int Y) one, (int X, int Y) other) =>
        (pieces[one.X, one.Y], pieces[other.X, other.Y]) = (pieces[other.X, other.Y], pieces[one.X, one.Y]);

    /// <summary>Queues the groups with all that they sweep along, then takes them.</summary>
    private void Destroy(IEnumerable<(int X, int Y)> cells)
    {
        foreach (var group in cells.Where(cell => At(cell) is not null).GroupBy(cell => At(cell)!.Group).ToList())
        {
            var bunch = group.Distinct().Where(cell => !waiting.Exists(queued => queued.Any(known => known.Cell == cell))).ToHashSet();
            foreach (var power in bunch.Where(cell => At(cell)!.Earned != Power.None).ToList())
                bunch.UnionWith(AllCells.Where(cell => At(cell) is not null && IsSwept(At(power)!.Earned, power, cell)));
            foreach (var cell in bunch.Where(cell => At(cell)!.GoesWithAll)) At(cell)!.Aim = FindColorBeside(cell);
            if (bunch.Count > 0) waiting.Add([.. bunch.OrderBy(cell => cell.Y).ThenBy(cell => cell.X).Select(cell => (At(cell)!, cell))]);
        }
        // A group that is gone makes room for the next one, whose turn comes with the next sweep.
        while (waiting.Count > 0)
        {
            var setOff = new List<(MatchThreePiece Piece, (int X, int Y) Cell)>();
            for (var i = 0; i < waiting.Count; i++)
            {
                var bunch = waiting[i];
                var powers = bunch.Where(gone => gone.Piece.Earned != Power.None).Select(gone => gone.Piece.Earned).ToList();
                Strikes.Add(new MatchThreeStrike(bunch.Length, powers.Contains(Power.AllColors), powers.Count > 0));
                waiting.RemoveAt(i);
                foreach (var (piece, cell) in bunch)
                {
                    if (At(cell) != piece) continue;
                    if (piece.GoesWithAll) setOff.Add((piece, cell));
                    else Take(cell);
                }
            }
            foreach (var (piece, cell) in setOff)
                if (At(cell) == piece) TakeColor(cell, piece.Aim);
            // What has gone with others meanwhile counts once.
            for (var i = waiting.Count - 1; i >= 0; i--)
            {
                waiting[i] = [.. waiting[i].Where(known => At(known.Cell) == known.Piece)];
                if (waiting[i].Length == 0) waiting.RemoveAt(i);
            }
        }
    }

    /// <summary>A piece goes, or leaves one of all colours in its place.</summary>
    private void Take((int X, int Y) cell) =>
        pieces[cell.X, cell.Y] = At(cell) is { Earned: Power.AllColors } ? new MatchThreePiece(MatchThreePiece.AllColors) : null;

    /// <summary>
    /// A piece of all colours has been swapped with another: it strikes all of that colour, and two of them strike
    /// everything.
    /// </summary>
    /// <returns>What goes by it.</returns>
    private List<(int X, int Y)> StrikeWithAll((int X, int Y) one, (int X, int Y) other)
    {
        var isPair = At(one)!.GoesWithAll && At(other)!.GoesWithAll;
        if (!At(one)!.GoesWithAll) (one, other) = (other, one);
        var color = At(other)!.Color;
        pieces[one.X, one.Y] = null;
        if (isPair) pieces[other.X, other.Y] = null;
        List<(int X, int Y)> struck = [.. AllCells.Where(cell => At(cell) is { } piece && (isPair || piece.Color == color))];
        Strikes.Add(new MatchThreeStrike(struck.Count + (isPair ? 2 : 1), AddsStep: false, IsSpecial: false));
        return struck;
    }

    /// <summary>Something else has set off a piece of all colours.</summary>
    private void TakeColor((int X, int Y) source, int? color)
    {
        pieces[source.X, source.Y] = null;
        var struck = AllCells.Where(cell => At(cell) is { } piece && piece.Color == color).ToList();
        if (struck.Count == 0) return;
        Strikes.Add(new MatchThreeStrike(struck.Count + 1, AddsStep: false, IsSpecial: false));
        foreach (var cell in struck) Take(cell);
    }

    private int? FindColorBeside((int X, int Y) cell)
    {
        foreach (var (x, y) in new[] { (cell.X, cell.Y - 1), (cell.X, cell.Y + 1), (cell.X - 1, cell.Y) })
            if (x >= 0 && y is >= 0 and < Size && pieces[x, y] is { GoesWithAll: false } beside) return beside.Color;
        return AllCells.Select(At).FirstOrDefault(piece => piece is { GoesWithAll: false })?.Color;
    }

    private static bool IsSwept(Power power, (int X, int Y) from, (int X, int Y) cell) => power switch
    {
        Power.Blast => Math.Abs(cell.X - from.X) + Math.Abs(cell.Y - from.Y) <= BlastReach,
        Power.Column => cell.X == from.X,
        Power.Row => cell.Y == from.Y,
        _ => false,
    };

    private void Fall()
    {
        for (var x = 0; x < Size; x++)
        {
            var free = Size - 1;
            for (var y = Size - 1; y >= 0; y--)
            {
                if (pieces[x, y] is not { } piece) continue;
                pieces[x, y] = null;
                pieces[x, free--] = piece;
            }
            for (; free >= 0; free--) pieces[x, free] = new MatchThreePiece(coming[x].TryDequeue(out var color) ? color : 0);
        }
    }

    /// <summary>The match that a moved piece makes.</summary>
    private MatchThreeGroup? FindAround((int X, int Y) cell)
    {
        if (At(cell) is not { GoesWithAll: false }) return null;
        List<(int X, int Y)> found = [cell, .. Run(cell, 0, -1), .. Run(cell, 0, 1), .. Run(cell, -1, 0), .. Run(cell, 1, 0)];
        if (found.Count < 3) return null;
        var (width, height) = (found.Select(one => one.X).Distinct().Count(), found.Select(one => one.Y).Distinct().Count());
        if (width == height)
        {
            width = found.GroupBy(one => one.Y).Max(row => row.Count());
            height = found.GroupBy(one => one.X).Max(column => column.Count());
        }
        return Judge(new MatchThreeGroup(found, width, height));
    }

    private IEnumerable<(int X, int Y)> Run((int X, int Y) cell, int dx, int dy)
    {
        var color = At(cell)!.Color;
        for (var (x, y) = (cell.X + dx, cell.Y + dy);
            x is >= 0 and < Size && y is >= 0 and < Size && pieces[x, y]?.Color == color;
            (x, y) = (x + dx, y + dy))
            yield return (x, y);
    }

    /// <returns>None when nothing goes.</returns>
    private static MatchThreeGroup? Judge(MatchThreeGroup group)
    {
        (group.Earned, var cells) = MatchThreeShapes.Judge(group.Cells);
        if (group.Earned != Power.None)
        {
            group.Cells = cells;
            return group;
        }
        if (!group.IsLine) return null;
        group.KeepLine();
        return group.Cells.Count > 2 ? group : null;
    }

    /// <summary>All matches on the board at rest; lines that cross are one.</summary>
    private List<MatchThreeGroup> FindGroups()
    {
        var (rows, columns) = (FindLines(isLevel: true), FindLines(isLevel: false));
        var known = new Dictionary<(int X, int Y), MatchThreeGroup>();
        foreach (var column in columns)
            foreach (var cell in column.Cells) known[cell] = column;
        var (result, done) = (new List<MatchThreeGroup>(), new HashSet<MatchThreeGroup>());
        List<MatchThreeGroup> found = [.. rows, .. columns];
        foreach (var line in found)
        {
            if (done.Contains(line)) continue;
            var other = line.Cells.Select(cell => known.GetValueOrDefault(cell)).FirstOrDefault(
                group => group is { IsLine: true } && group != line && !done.Contains(group));
            if (other is null) continue;
            var merged = new MatchThreeGroup([.. line.Cells, .. other.Cells], line.Width + other.Width - 1, line.Height + other.Height - 1);
            merged.Earned = MatchThreeShapes.Judge(merged.Cells).Power;
            // When they earn nothing together, the longer one goes alone.
            if (merged.Earned == Power.None) merged.KeepLine();
            done.UnionWith([line, other]);
            result.Remove(other);
            result.Add(merged);
            foreach (var cell in merged.Cells) known[cell] = merged;
        }
        result.AddRange(found.Where(line => !done.Contains(line)).Select(Judge).OfType<MatchThreeGroup>());
        return result;
    }

    private List<MatchThreeGroup> FindLines(bool isLevel)
    {
        var lines = new List<MatchThreeGroup>();
        for (var line = 0; line < Size; line++)
        {
            for (var at = 0; at < Size;)
            {
                var cell = isLevel ? (at, line) : (line, at);
                var run = At(cell)!.GoesWithAll ? [] : Run(cell, isLevel ? 1 : 0, isLevel ? 0 : 1).ToList();
                if (run.Count >= 2)
                    lines.Add(new MatchThreeGroup([cell, .. run], isLevel ? run.Count + 1 : 1, isLevel ? 1 : run.Count + 1));
                at += run.Count + 1;
            }
        }
        return lines;
    }
}
