using DefProto;
using Item = DefProto.MatchThree.Types.Item;
using ItemType = DefProto.MatchThree.Types.ItemType;
using Row = DefProto.MatchThree.Types.Row;

namespace Server;

/// <summary>A match-three board, with methods that find and simulate moves.</summary>
public sealed class MatchThreeBoard
{
    public const int Size = 8;

    /// <summary>Number of colours that ordinary pieces can have.</summary>
    public const int ColorCount = 6;

    /// <summary>Colour numbers above this one mark special pieces that match every colour.</summary>
    private const int LastColor = 10;

    private readonly int[,] colors;

    public MatchThreeBoard(int[,]? colors = null) => this.colors = colors ?? new int[Size, Size];

    /// <summary>Returns whether this board is a valid result of reshuffling another one.</summary>
    public bool IsReshuffleOf(MatchThreeBoard other)
    {
        for (var i = 0; i < Size * Size; i++)
        {
            var (x, y) = (i % Size, i / Size);
            var color = colors[x, y];
            if (other.colors[x, y] > LastColor
                ? color != other.colors[x, y] : color < 0 || color >= ColorCount || CountMatchingPieces(x, y) > 0)
                return false;
        }
        return FindMoves().Count > 0;
    }

    /// <summary>Creates a random board with a possible move, but without matches. The piece in the middle matches every colour.</summary>
    public static MatchThreeBoard CreateRandom(Random random)
    {
        while (true)
        {
            var board = new MatchThreeBoard();
            for (var i = 0; i < Size * Size; i++)
            {
                var (x, y) = (i % Size, i / Size);
                do board.colors[x, y] = random.Next(ColorCount);
                while (board.CountSameColorInDirection(x, y, -1, 0) >= 2 || board.CountSameColorInDirection(x, y, 0, -1) >= 2);
            }
            if (board.FindMoves().Count == 0) continue;
            board.colors[Size / 2, Size / 2] = MatchThreePiece.AllColors;
            return board;
        }
    }

    /// <summary>Reads a board from a message. Returns null if the rows don't form a complete board.</summary>
    public static MatchThreeBoard? FromRows(IList<Row> rows)
    {
        if (rows.Count != Size || rows.Any(row => row.Items.Count != Size)) return null;
        var board = new MatchThreeBoard();
        for (var y = 0; y < Size; y++)
            for (var x = 0; x < Size; x++) board.colors[x, y] = rows[y].Items[x].Color;
        return board;
    }

    public static bool AreNeighbours(int x, int y, int otherX, int otherY) =>
        IsOnBoard(x, y) && IsOnBoard(otherX, otherY) && Math.Abs(x - otherX) + Math.Abs(y - otherY) == 1;

    /// <summary>Returns what happens when two neighbouring pieces are swapped.</summary>
    /// <param name="seed">Determines the colours of the new pieces that fall in.</param>
    public MatchThreeCascade SimulateSwap((int X, int Y) from, (int X, int Y) to, int seed)
    {
        var cascade = new MatchThreeCascade(colors, seed);
        cascade.SimulateSwap(from, to);
        return cascade;
    }

    public IEnumerable<Row> ToRows() => Enumerable.Range(0, Size).Select(y => new Row
    {
        Items = { Enumerable.Range(0, Size).Select(x => new Item { X = x, Y = y, Color = colors[x, y], ItemType = ItemType.ItNormal }) },
    });

    /// <summary>Returns all swaps that produce a match.</summary>
    public List<MatchThreeMove> FindMoves()
    {
        var moves = new List<MatchThreeMove>();
        for (var y = 0; y < Size; y++)
        {
            for (var x = 0; x < Size; x++)
            {
                AddIfMatching(x, y, x + 1, y);
                AddIfMatching(x, y, x, y + 1);
            }
        }
        return moves;

        void AddIfMatching(int x, int y, int toX, int toY)
        {
            if (!IsOnBoard(toX, toY)) return;
            var count = Math.Max(colors[x, y], colors[toX, toY]) > LastColor ? Size : CountMatchingPiecesAfterSwap(x, y, toX, toY);
            if (count > 0) moves.Add(new MatchThreeMove(x, y, toX, toY, count));
        }
    }

    private static bool IsOnBoard(int x, int y) => x is >= 0 and < Size && y is >= 0 and < Size;

    private int CountMatchingPiecesAfterSwap(int x, int y, int toX, int toY)
    {
        if (colors[x, y] == colors[toX, toY]) return 0;
        Swap();
        var count = CountMatchingPieces(x, y) + CountMatchingPieces(toX, toY);
        Swap();
        return count;

        void Swap() => (colors[x, y], colors[toX, toY]) = (colors[toX, toY], colors[x, y]);
    }

    /// <summary>Returns how many pieces form a match with the piece in a cell, or 0 if there is no match.</summary>
    private int CountMatchingPieces(int x, int y)
    {
        var across = 1 + CountSameColorInDirection(x, y, -1, 0) + CountSameColorInDirection(x, y, 1, 0);
        var down = 1 + CountSameColorInDirection(x, y, 0, -1) + CountSameColorInDirection(x, y, 0, 1);
        return (across >= 3 ? across : 0) + (down >= 3 ? down : 0);
    }

    private int CountSameColorInDirection(int x, int y, int dx, int dy)
    {
        var count = 0;
        while (IsOnBoard(x + dx * (count + 1), y + dy * (count + 1)) && colors[x + dx * (count + 1), y + dy * (count + 1)] == colors[x, y])
            count++;
        return count;
    }
}
