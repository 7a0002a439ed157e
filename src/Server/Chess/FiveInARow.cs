using PieceType = DefProto.ChessboardState.Types.PieceType;

namespace Server;

/// <summary>How residents play: five in a row win.</summary>
internal static class FiveInARow
{
    private const int Lines = Chessboard.LastLine * 2 + 1;
    private const int Row = 5;

    private static readonly (int X, int Y)[] Ways = [(1, 0), (0, 1), (1, 1), (1, -1)];

    // What a row of five places is worth with so many of one colour on it and none of the other.
    private static readonly int[] Attack = [1, 14, 130, 1500, 1_000_000];
    private static readonly int[] Defence = [0, 10, 100, 1100, 60_000];

    /// <summary>The colour that has five in a row, or none.</summary>
    public static PieceType FindWinner(Chessboard board)
    {
        var colors = Read(board);
        for (var x = 0; x < Lines; x++)
            for (var y = 0; y < Lines; y++)
                if (colors[x, y] is var color
                    && color != PieceType.PtIdle
                    && Array.Exists(Ways, way => Count(colors, x, y, way, color) == Row))
                    return color;
        return PieceType.PtIdle;
    }

    /// <summary>The best point for a colour, or none on a full board.</summary>
    public static (int X, int Y)? Choose(Chessboard board, PieceType own, Random random)
    {
        var colors = Read(board);
        var (best, found) = (-1.0, default((int, int)?));
        for (var x = 0; x < Lines; x++)
        {
            for (var y = 0; y < Lines; y++)
            {
                if (colors[x, y] != PieceType.PtIdle) continue;
                // Among equals the middle is better, and chance makes every game another.
                var worth = Judge(colors, x, y, own) - Math.Max(Math.Abs(x - Chessboard.LastLine), Math.Abs(y - Chessboard.LastLine))
                    + random.NextDouble() * 6;
                if (found is not null && worth <= best) continue;
                (best, found) = (worth, (x - Chessboard.LastLine, y - Chessboard.LastLine));
            }
        }
        return found;
    }

    private static PieceType[,] Read(Chessboard board)
    {
        var colors = new PieceType[Lines, Lines];
        foreach (var piece in board.State.Pieces.Values)
            colors[(int)piece.Pos.X + Chessboard.LastLine, (int)piece.Pos.Y + Chessboard.LastLine] = piece.PieceType;
        return colors;
    }

    private static double Judge(PieceType[,] colors, int x, int y, PieceType own)
    {
        var other = own == PieceType.PtWhite ? PieceType.PtBlack : PieceType.PtWhite;
        var worth = 0;
        foreach (var way in Ways)
        {
            for (var back = 0; back < Row; back++)
            {
                var (fromX, fromY) = (x - back * way.X, y - back * way.Y);
                if (Count(colors, fromX, fromY, way, own) is >= 0 and var ours) worth += Attack[ours];
                if (Count(colors, fromX, fromY, way, other) is >= 0 and var theirs) worth += Defence[theirs];
            }
        }
        return worth;
    }

    /// <summary>How many of a colour lie on the five places from here on; -1 when the other colour does, or the board ends.</summary>
    private static int Count(PieceType[,] colors, int x, int y, (int X, int Y) way, PieceType color)
    {
        var count = 0;
        for (var i = 0; i < Row; i++, x += way.X, y += way.Y)
        {
            if (x is < 0 or >= Lines || y is < 0 or >= Lines) return -1;
            if (colors[x, y] == color) count++;
            else if (colors[x, y] != PieceType.PtIdle) return -1;
        }
        return count;
    }
}
