using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;

namespace Client.Tests.MiniGames;

/// <summary>Finds moves that a player can make on the match-three board.</summary>
internal static class MatchThreeMoveFinder
{
    /// <summary>Returns a possible move, or null if there is none or the pieces are still falling.</summary>
    public static (Square From, Square To)? FindMove()
    {
        if (LevelManager.Instance is not { field: { } field } board || !board.IsStopFallingActual()) return null;
        var colors = new int[8, 8];
        foreach (var square in field.squaresArray) colors[square.col, square.row] = square.Item?.BoardColor ?? -1;
        var moves = new Server.MatchThreeBoard(colors).FindMoves();
        if (moves.Count == 0) return null;
        // Choose the largest match. If several are equally large, the lowest one makes the most pieces fall.
        var best = moves.MaxBy(move => (move.Count, move.Y));
        return (field.GetSquare(best.X, best.Y)!, field.GetSquare(best.ToX, best.ToY)!);
    }
}
