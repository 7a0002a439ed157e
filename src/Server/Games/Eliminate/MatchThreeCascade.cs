/*
 * Plays out one swap on a private copy of the board and records each strike, so that the room can
 * turn the strikes into damage and take over the final colours. The constructor sets up the pieces
 * and queues the refill colours; SimulateSwap must then run before Strikes and Colors hold a
 * result. It alternates between RemoveGroups, which empties cells, and DropPiecesAndRefill, which
 * fills them again before FindMatches looks for new lines. The methods share the pieces grid,
 * where null is an empty cell. The order of random draws and of removals decides the outcome, so
 * reordering steps changes it.
 */
using Power = Server.MatchThreePiece.Power;

namespace Server;

/// <summary>Simulates everything that a swap triggers on a match-three board. Clients get the same result from the same seed.</summary>
public sealed class MatchThreeCascade
{
    private const int Size = MatchThreeBoard.Size;
    private const int BlastReach = 2;

    /// <summary>Number of new pieces that are drawn in advance for each column. It must be the same as in the clients.</summary>
    private const int NewPiecesPerColumn = 200;

    /// <summary>
    /// Indexed by x, then y, with y growing downwards. Cells are null only between a removal and
    /// the next refill.
    /// </summary>
    private readonly MatchThreePiece?[,] pieces = new MatchThreePiece?[Size, Size];
    private readonly Queue<int>[] newColors = [.. Enumerable.Range(0, Size).Select(_ => new Queue<int>(NewPiecesPerColumn))];
    /// <summary>
    /// Groups waiting to disappear. Each entry keeps the piece as well as its cell, so that a later
    /// step can tell whether that same piece is still there.
    /// </summary>
    private readonly List<(MatchThreePiece Piece, (int X, int Y) Cell)[]> pendingGroups = [];

    private int lastGroupNumber;

    internal MatchThreeCascade(int[,] colors, int seed)
    {
        foreach (var (x, y) in AllCells) pieces[x, y] = new MatchThreePiece(colors[x, y]);
        var random = new Random(seed);
        // Each round draws one colour per column, so the third draw is the first new piece of
        // column 2. Swapping the two loops would give other colours for the same seed.
        for (var round = 0; round < NewPiecesPerColumn; round++)
            foreach (var column in newColors) column.Enqueue(random.Next(0, MatchThreeBoard.ColorCount));
    }

    /// <summary>The groups of pieces that have disappeared, in order, or an empty list if the swap made no match.</summary>
    public List<MatchThreeStrike> Strikes { get; } = [];

    private static IEnumerable<(int X, int Y)> AllCells => Enumerable.Range(0, Size * Size).Select(i => (i % Size, i / Size));

    public int[,] Colors
    {
        get
        {
            var colors = new int[Size, Size];
            // Relies on a full board, which holds after construction, after a rejected swap and
            // after each refill.
            foreach (var (x, y) in AllCells) colors[x, y] = pieces[x, y]!.Color;
            return colors;
        }
    }

    internal void SimulateSwap((int X, int Y) from, (int X, int Y) to)
    {
        SwapPieces(from, to);
        var (moved, other) = (GetPiece(to)!, GetPiece(from)!);
        // The target cell is checked first, so its group gets the lower number and is removed
        // first.
        var found = new[] { to, from }.Select(FindMatchAt).OfType<MatchThreeGroup>().ToList();
        if (found.Count == 0 && !moved.MatchesEveryColor && !other.MatchesEveryColor)
        {
            // Without a match the pieces go back and Strikes stays empty, which the room reads as
            // a swap that costs no move.
            SwapPieces(from, to);
            return;
        }
        // This records its strike before those of the matched groups, but the cells it returns are
        // only emptied after RemoveGroups.
        var struck = moved.MatchesEveryColor || other.MatchesEveryColor ? UseAllColorsPiece(to, from) : [];
        foreach (var group in found)
        {
            // Give the group's special power to the swapped piece that belongs to the group.
            var color = GetPiece(group.Cells[0])!.Color;
            if (group.EarnedPower != Power.None) (moved.Color == color ? moved : other).EarnedPower = group.EarnedPower;
            AssignGroupNumber(group);
        }
        RemoveGroups(found.SelectMany(group => group.Cells));
        foreach (var cell in struck) RemovePiece(cell);
        while (true)
        {
            DropPiecesAndRefill();
            var next = FindMatches();
            // A refill takes at most Size colours from a column, so stopping below that number
            // keeps the queues from running dry. Matches may then remain on the board.
            if (next.Count == 0 || newColors.Any(column => column.Count < Size)) return;
            foreach (var group in next)
            {
                if (group.EarnedPower != Power.None) GetPiece(group.PowerCell)!.EarnedPower = group.EarnedPower;
                AssignGroupNumber(group);
            }
            // A crossing cell can be listed twice, hence Distinct. Sorting from the top row down,
            // left to right, decides which group is queued first.
            RemoveGroups(next.SelectMany(group => group.Cells).Distinct().OrderBy(cell => cell.Y).ThenBy(cell => cell.X));
        }
    }

    private void AssignGroupNumber(MatchThreeGroup group)
    {
        // Numbers start at 1, because 0 means that a piece has no group. RemoveGroups uses them to
        // split the flat list of cells into groups again.
        lastGroupNumber++;
        foreach (var cell in group.Cells) GetPiece(cell)!.GroupNumber = lastGroupNumber;
    }

    private MatchThreePiece? GetPiece((int X, int Y) cell) => pieces[cell.X, cell.Y];

    private void SwapPieces((int X, int Y) one, (int X, int Y) other) =>
        (pieces[one.X, one.Y], pieces[other.X, other.Y]) = (pieces[other.X, other.Y], pieces[one.X, one.Y]);

    /// <summary>Removes groups of pieces, and everything else that their special powers clear.</summary>
    private void RemoveGroups(IEnumerable<(int X, int Y)> cells)
    {
        foreach (var group in cells.Where(cell => GetPiece(cell) is not null).GroupBy(cell => GetPiece(cell)!.GroupNumber).ToList())
        {
            // Cells that an earlier group has already swept up with its power are not queued again
            // here.
            var bunch = group.Distinct().Where(cell => !pendingGroups.Exists(queued => queued.Any(known => known.Cell == cell)))
                .ToHashSet();
            // The list of powers is fixed before the group grows, so pieces that are swept in
            // don't use their own powers here. The added cells may also belong to a queued group,
            // which is why later steps compare pieces.
            foreach (var power in bunch.Where(cell => GetPiece(cell)!.EarnedPower != Power.None).ToList())
                bunch.UnionWith(
                    AllCells.Where(cell => GetPiece(cell) is not null && IsInPowerRange(GetPiece(power)!.EarnedPower, power, cell)));
            // The colour is chosen now, while the neighbours are still on the board.
            foreach (var cell in bunch.Where(cell => GetPiece(cell)!.MatchesEveryColor))
                GetPiece(cell)!.TargetColor = FindAdjacentColor(cell);
            if (bunch.Count > 0)
                pendingGroups.Add([.. bunch.OrderBy(cell => cell.Y).ThenBy(cell => cell.X).Select(cell => (GetPiece(cell)!, cell))]);
        }
        // This loop skips every second group. Don't change that, because clients remove the groups in the same order.
        while (pendingGroups.Count > 0)
        {
            var setOff = new List<(MatchThreePiece Piece, (int X, int Y) Cell)>();
            // RemoveAt moves the next group to index i, and i++ then passes over it. Groups 0, 1,
            // 2, 3 therefore disappear in the order 0, 2, 1, 3, over three passes of the outer
            // loop.
            for (var i = 0; i < pendingGroups.Count; i++)
            {
                var bunch = pendingGroups[i];
                var powers = bunch.Where(gone => gone.Piece.EarnedPower != Power.None).Select(gone => gone.Piece.EarnedPower).ToList();
                Strikes.Add(new MatchThreeStrike(bunch.Length, powers.Contains(Power.AllColors), powers.Count > 0));
                pendingGroups.RemoveAt(i);
                foreach (var (piece, cell) in bunch)
                {
                    // The cell may be empty by now, or hold the new piece that RemovePiece has put
                    // there, which must survive.
                    if (GetPiece(cell) != piece) continue;
                    // Pieces that match every colour wait until the pass is over, and clear their
                    // colour then.
                    if (piece.MatchesEveryColor) setOff.Add((piece, cell));
                    else RemovePiece(cell);
                }
            }
            foreach (var (piece, cell) in setOff)
                if (GetPiece(cell) == piece) ClearColor(cell, piece.TargetColor);
            // Leave out pieces that have already disappeared with another group.
            for (var i = pendingGroups.Count - 1; i >= 0; i--)
            {
                pendingGroups[i] = [.. pendingGroups[i].Where(known => GetPiece(known.Cell) == known.Piece)];
                if (pendingGroups[i].Length == 0) pendingGroups.RemoveAt(i);
            }
        }
    }

    /// <summary>Removes a piece, or replaces it with one that matches every colour if it has earned this power.</summary>
    private void RemovePiece((int X, int Y) cell) =>
        pieces[cell.X, cell.Y] = GetPiece(cell) is { EarnedPower: Power.AllColors } ? new MatchThreePiece(MatchThreePiece.AllColors) : null;

    /// <summary>Removes a swapped piece that matches every colour. Returns the cells of all pieces that it clears.</summary>
    private List<(int X, int Y)> UseAllColorsPiece((int X, int Y) one, (int X, int Y) other)
    {
        var isPair = GetPiece(one)!.MatchesEveryColor && GetPiece(other)!.MatchesEveryColor;
        // From here on, the first cell is the one that holds the piece matching every colour.
        if (!GetPiece(one)!.MatchesEveryColor) (one, other) = (other, one);
        var color = GetPiece(other)!.Color;
        pieces[one.X, one.Y] = null;
        if (isPair) pieces[other.X, other.Y] = null;
        List<(int X, int Y)> struck = [.. AllCells.Where(cell => GetPiece(cell) is { } piece && (isPair || piece.Color == color))];
        // The used pieces are already gone from the board, so they are added here: nine pieces of
        // the colour give a count of 10, and a pair adds 2.
        Strikes.Add(new MatchThreeStrike(struck.Count + (isPair ? 2 : 1), EarnsExtraMove: false, IsSpecial: false));
        return struck;
    }

    /// <summary>Removes a piece that matches every colour, together with all pieces of one colour.</summary>
    private void ClearColor((int X, int Y) source, int? color)
    {
        pieces[source.X, source.Y] = null;
        var struck = AllCells.Where(cell => GetPiece(cell) is { } piece && piece.Color == color).ToList();
        // A null colour equals no piece's colour, so the source then vanishes without a strike.
        if (struck.Count == 0) return;
        Strikes.Add(new MatchThreeStrike(struck.Count + 1, EarnsExtraMove: false, IsSpecial: false));
        foreach (var cell in struck) RemovePiece(cell);
    }

    private int? FindAdjacentColor((int X, int Y) cell)
    {
        // The first ordinary piece above, below or to the left decides, in this order. As x never
        // grows, it needs no upper limit. Otherwise the first ordinary piece from the top left
        // counts, or null if there is none.
        foreach (var (x, y) in new[] { (cell.X, cell.Y - 1), (cell.X, cell.Y + 1), (cell.X - 1, cell.Y) })
            if (x >= 0 && y is >= 0 and < Size && pieces[x, y] is { MatchesEveryColor: false } beside) return beside.Color;
        return AllCells.Select(GetPiece).FirstOrDefault(piece => piece is { MatchesEveryColor: false })?.Color;
    }

    /// <summary>
    /// A blast covers a diamond of up to 13 cells: two steps sideways are in range, but two
    /// sideways and one down make 3 and are not. AllColors clears nothing here, since RemovePiece
    /// handles it.
    /// </summary>
    private static bool IsInPowerRange(Power power, (int X, int Y) powerCell, (int X, int Y) cell) => power switch
    {
        Power.Blast => Math.Abs(cell.X - powerCell.X) + Math.Abs(cell.Y - powerCell.Y) <= BlastReach,
        Power.Column => cell.X == powerCell.X,
        Power.Row => cell.Y == powerCell.Y,
        _ => false,
    };

    private void DropPiecesAndRefill()
    {
        for (var x = 0; x < Size; x++)
        {
            var free = Size - 1;
            // Going up from the bottom, free is never above y, so no unvisited piece is
            // overwritten. The cell is emptied first because free may equal y.
            for (var y = Size - 1; y >= 0; y--)
            {
                if (pieces[x, y] is not { } piece) continue;
                pieces[x, y] = null;
                pieces[x, free--] = piece;
            }
            // Gaps are filled from the lowest one up, so the first colour in the queue lands
            // deepest.
            for (; free >= 0; free--) pieces[x, free] = new MatchThreePiece(newColors[x].TryDequeue(out var color) ? color : 0);
        }
    }

    /// <summary>Returns the match that a swapped piece forms at its new position, or null.</summary>
    private MatchThreeGroup? FindMatchAt((int X, int Y) cell)
    {
        if (GetPiece(cell) is not { MatchesEveryColor: false }) return null;
        List<(int X, int Y)> found = [cell, .. FindSameColorInDirection(cell, 0, -1), .. FindSameColorInDirection(cell, 0, 1),
            .. FindSameColorInDirection(cell, -1, 0),
            .. FindSameColorInDirection(cell, 1, 0)];
        // Three cells can still be a corner, such as the piece, one beside it and one above. That
        // gives width 2 and height 2, which EvaluateGroup rejects unless the shape earns a power.
        if (found.Count < 3) return null;
        var (width, height) = (found.Select(one => one.X).Distinct().Count(), found.Select(one => one.Y).Distinct().Count());
        if (width == height)
        {
            width = found.GroupBy(one => one.Y).Max(row => row.Count());
            height = found.GroupBy(one => one.X).Max(column => column.Count());
        }
        return EvaluateGroup(new MatchThreeGroup(found, width, height));
    }

    /// <summary>
    /// Leaves out the starting cell, and stops at the edge, at an empty cell or at another colour.
    /// </summary>
    private IEnumerable<(int X, int Y)> FindSameColorInDirection((int X, int Y) cell, int dx, int dy)
    {
        var color = GetPiece(cell)!.Color;
        for (var (x, y) = (cell.X + dx, cell.Y + dy);
            x is >= 0 and < Size && y is >= 0 and < Size && pieces[x, y]?.Color == color;
            (x, y) = (x + dx, y + dy))
            yield return (x, y);
    }

    /// <summary>Determines a group's special power, and which of its pieces disappear. Returns null if there is no line of three.</summary>
    private static MatchThreeGroup? EvaluateGroup(MatchThreeGroup group)
    {
        (group.EarnedPower, var cells) = MatchThreeShapes.FindPower(group.Cells);
        if (group.EarnedPower != Power.None)
        {
            group.Cells = cells;
            return group;
        }
        if (!group.IsLine) return null;
        // For three in a row with one more piece above an end, only the row disappears.
        group.KeepLongestLine();
        return group.Cells.Count > 2 ? group : null;
    }

    /// <summary>Returns all matches on the board. Two lines that cross form one match.</summary>
    private List<MatchThreeGroup> FindMatches()
    {
        var (rows, columns) = (FindLines(isHorizontal: true), FindLines(isHorizontal: false));
        var known = new Dictionary<(int X, int Y), MatchThreeGroup>();
        // Later columns and merged groups replace entries here, so a line finds the current group
        // at a cell.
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
            // The crossing cell stays in the list twice, because PowerCell finds the corner of a
            // blast by its duplicates. A row of four and a column of three give width 4 + 1 - 1 =
            // 4 and height 1 + 3 - 1 = 3.
            var merged = new MatchThreeGroup([.. line.Cells, .. other.Cells], line.Width + other.Width - 1, line.Height + other.Height - 1);
            merged.EarnedPower = MatchThreeShapes.FindPower(merged.Cells).Power;
            // If the crossing lines earn no special power together, only the longer one disappears.
            if (merged.EarnedPower == Power.None) merged.KeepLongestLine();
            done.UnionWith([line, other]);
            // The other group may itself be the result of an earlier merge, and must not be
            // returned twice.
            result.Remove(other);
            result.Add(merged);
            foreach (var cell in merged.Cells) known[cell] = merged;
        }
        result.AddRange(found.Where(line => !done.Contains(line)).Select(EvaluateGroup).OfType<MatchThreeGroup>());
        return result;
    }

    private List<MatchThreeGroup> FindLines(bool isHorizontal)
    {
        var lines = new List<MatchThreeGroup>();
        for (var line = 0; line < Size; line++)
        {
            for (var at = 0; at < Size;)
            {
                var cell = isHorizontal ? (at, line) : (line, at);
                var run = GetPiece(cell)!.MatchesEveryColor
                    ? [] : FindSameColorInDirection(cell, isHorizontal ? 1 : 0, isHorizontal ? 0 : 1).ToList();
                // The run doesn't include its first cell, so two more pieces make a line of three.
                if (run.Count >= 2)
                    lines.Add(new MatchThreeGroup([cell, .. run], isHorizontal ? run.Count + 1 : 1, isHorizontal ? 1 : run.Count + 1));
                // Skips the whole run: four pieces from index 1 continue at 5, so no part of a
                // line is reported again.
                at += run.Count + 1;
            }
        }
        return lines;
    }
}
