namespace Server;

/// <summary>A piece on a match-three board while a move is played.</summary>
internal sealed class MatchThreePiece(int color)
{
    /// <summary>What a group has earned by its shape; it acts when the group goes.</summary>
    public enum Power
    {
        None,
        AllColors,
        Blast,

        /// <summary>Takes the column of a level line.</summary>
        Column,

        /// <summary>Takes the row of an upright line.</summary>
        Row,
    }

    /// <summary>The colour of pieces that go with every other.</summary>
    public const int AllColors = 11;

    public int Color => color;

    public bool GoesWithAll => color == AllColors;

    public Power Earned { get; set; }

    /// <summary>What a piece of all colours takes along when its group goes.</summary>
    public int? Aim { get; set; }

    /// <summary>The group that it goes with; 0 for none.</summary>
    public int Group { get; set; }
}
