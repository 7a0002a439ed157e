namespace Server;

/// <summary>A piece on a match-three board, used while the server simulates a move.</summary>
internal sealed class MatchThreePiece(int color)
{
    /// <summary>Special powers that a group of pieces can earn by its shape.</summary>
    public enum Power
    {
        None,
        AllColors,
        Blast,

        /// <summary>Clears a column. Earned by a horizontal line of four.</summary>
        Column,

        /// <summary>Clears a row. Earned by a vertical line of four.</summary>
        Row,
    }

    /// <summary>The colour number of special pieces that match every colour.</summary>
    public const int AllColors = 11;

    public int Color => color;

    public bool MatchesEveryColor => color == AllColors;

    public Power EarnedPower { get; set; }

    /// <summary>The colour that this piece clears when it disappears. Only pieces that match every colour have one.</summary>
    public int? TargetColor { get; set; }

    /// <summary>Number of the group with which the piece disappears, or 0 if there is none.</summary>
    public int GroupNumber { get; set; }
}
