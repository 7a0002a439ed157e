namespace Mellowfig.Scripts.Items;

/// <summary>Kinds of pieces on the match-three board.</summary>
public enum ItemsTypes
{
    /// <summary>A plain piece without special effects.</summary>
    NONE = 0,
    MULTICOLOR = 1,
    MARMALADE = 2,
    PACKAGE = 3,
    VERTICAL_STRIPED = 4,
    HORIZONTAL_STRIPED = 5,

    /// <summary>A piece that the players must bring to the bottom of the board.</summary>
    INGREDIENT = 6,
    SPIRAL = 7,
    TimeBomb = 8,
}
