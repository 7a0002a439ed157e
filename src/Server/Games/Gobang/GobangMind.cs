using Color = DefProto.Gobang.Types.Color;

namespace Server;

/// <summary>How well residents play at a board: the more the other wins, the better, so that games stay open.</summary>
internal sealed class GobangMind
{
    private const double Step = 0.15;

    /// <summary>How closely they watch the other's stones.</summary>
    private double attention = 0.5;

    public (int X, int Y) Choose(GobangBoard board, Color color, Random random) => board.Choose(color, random, attention);

    public void Learn(bool hasWon) => attention = Math.Clamp(attention + (hasWon ? -Step : Step), 0, 1);
}
