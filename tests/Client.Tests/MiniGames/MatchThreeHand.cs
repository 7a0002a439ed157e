using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;

namespace Client.Tests.MiniGames;

/// <summary>A player's hand at match-three.</summary>
internal static class MatchThreeHand
{
    /// <summary>Two neighbours that match something when they change places; none while the board moves.</summary>
    public static (Square From, Square To)? FindMove()
    {
        if (LevelManager.Instance is not { field: { } field } board || !board.IsStopFallingActual()) return null;
        var colors = new int[8, 8];
        foreach (var square in field.squaresArray) colors[square.col, square.row] = square.Item?.BoardColor ?? -1;
        var moves = new Server.MatchThreeBoard(colors).FindMoves();
        if (moves.Count == 0) return null;
        // Low on the board more falls after it.
        var best = moves.MaxBy(move => (move.Count, move.Y));
        return (field.GetSquare(best.X, best.Y)!, field.GetSquare(best.ToX, best.ToY)!);
    }
}
