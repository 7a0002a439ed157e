using DefProto;
using Item = DefProto.MatchThree.Types.Item;
using ItemType = DefProto.MatchThree.Types.ItemType;
using Row = DefProto.MatchThree.Types.Row;

namespace Server;

/// <summary>The colours on a match-three board, and the moves that they allow.</summary>
public sealed class MatchThreeBoard
{
    public const int Size = 8;

    /// <summary>How many colours pieces come in.</summary>
    public const int PlainColors = 6;

    /// <summary>Colours above this are pieces that go with every other.</summary>
    private const int LastColor = 10;

    private readonly int[,] colors;

    public MatchThreeBoard(int[,]? colors = null) => this.colors = colors ?? new int[Size, Size];

    /// <summary>The other board's pieces with new colours, so that nothing goes by itself and something can be done.</summary>
    public bool IsMixOf(MatchThreeBoard other)
    {
        for (var i = 0; i < Size * Size; i++)
        {
            var (x, y) = (i % Size, i / Size);
            var color = colors[x, y];
            if (other.colors[x, y] > LastColor ? color != other.colors[x, y] : color < 0 || color >= PlainColors || CountAt(x, y) > 0)
                return false;
        }
        return FindMoves().Count > 0;
    }

    /// <summary>
    /// A board on which nothing goes by itself, and something can be done. Few players ever earn a piece of all colours, so one
    /// lies in the middle.
    /// </summary>
    public static MatchThreeBoard Draw(Random random)
    {
        while (true)
        {
            var board = new MatchThreeBoard();
            for (var i = 0; i < Size * Size; i++)
            {
                var (x, y) = (i % Size, i / Size);
                do board.colors[x, y] = random.Next(PlainColors);
                while (board.Run(x, y, -1, 0) >= 2 || board.Run(x, y, 0, -1) >= 2);
            }
            if (board.FindMoves().Count == 0) continue;
            board.colors[Size / 2, Size / 2] = MatchThreePiece.AllColors;
            return board;
        }
    }

    /// <returns>None when it is not a whole board.</returns>
    public static MatchThreeBoard? Read(IList<Row> rows)
    {
        if (rows.Count != Size || rows.Any(row => row.Items.Count != Size)) return null;
        var board = new MatchThreeBoard();
        for (var y = 0; y < Size; y++)
            for (var x = 0; x < Size; x++) board.colors[x, y] = rows[y].Items[x].Color;
        return board;
    }

    public static bool AreNeighbours(int x, int y, int otherX, int otherY) =>
        IsOn(x, y) && IsOn(otherX, otherY) && Math.Abs(x - otherX) + Math.Abs(y - otherY) == 1;

    /// <summary>What goes when two neighbours change places.</summary>
    /// <param name="seed">Gives the colours of the pieces that come in.</param>
    public MatchThreeCascade Play((int X, int Y) from, (int X, int Y) to, int seed)
    {
        var cascade = new MatchThreeCascade(colors, seed);
        cascade.Play(from, to);
        return cascade;
    }

    public IEnumerable<Row> ToRows() => Enumerable.Range(0, Size).Select(y => new Row
    {
        Items = { Enumerable.Range(0, Size).Select(x => new Item { X = x, Y = y, Color = colors[x, y], ItemType = ItemType.ItNormal }) },
    });

    /// <summary>Every swap by which something goes.</summary>
    public List<MatchThreeMove> FindMoves()
    {
        var moves = new List<MatchThreeMove>();
        for (var y = 0; y < Size; y++)
        {
            for (var x = 0; x < Size; x++)
            {
                Try(x, y, x + 1, y);
                Try(x, y, x, y + 1);
            }
        }
        return moves;

        void Try(int x, int y, int toX, int toY)
        {
            if (!IsOn(toX, toY)) return;
            var count = Math.Max(colors[x, y], colors[toX, toY]) > LastColor ? Size : CountSwapped(x, y, toX, toY);
            if (count > 0) moves.Add(new MatchThreeMove(x, y, toX, toY, count));
        }
    }

    private static bool IsOn(int x, int y) => x is >= 0 and < Size && y is >= 0 and < Size;

    private int CountSwapped(int x, int y, int toX, int toY)
    {
        if (colors[x, y] == colors[toX, toY]) return 0;
        Swap();
        var count = CountAt(x, y) + CountAt(toX, toY);
        Swap();
        return count;

        void Swap() => (colors[x, y], colors[toX, toY]) = (colors[toX, toY], colors[x, y]);
    }

    /// <summary>How many would go together with the piece of a cell; 0 when it has too few like it beside it.</summary>
    private int CountAt(int x, int y)
    {
        var across = 1 + Run(x, y, -1, 0) + Run(x, y, 1, 0);
        var down = 1 + Run(x, y, 0, -1) + Run(x, y, 0, 1);
        return (across >= 3 ? across : 0) + (down >= 3 ? down : 0);
    }

    private int Run(int x, int y, int dx, int dy)
    {
        var count = 0;
        while (IsOn(x + dx * (count + 1), y + dy * (count + 1)) && colors[x + dx * (count + 1), y + dy * (count + 1)] == colors[x, y])
            count++;
        return count;
    }
}
