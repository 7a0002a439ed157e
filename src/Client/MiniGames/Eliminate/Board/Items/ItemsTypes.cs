namespace Mellowfig.Scripts.Items;

/// <summary>Kinds of pieces.</summary>
public enum ItemsTypes
{
    /// <summary>A plain one.</summary>
    NONE = 0,
    MULTICOLOR = 1,
    MARMALADE = 2,
    PACKAGE = 3,
    VERTICAL_STRIPED = 4,
    HORIZONTAL_STRIPED = 5,

    /// <summary>Must reach the bottom.</summary>
    INGREDIENT = 6,
    SPIRAL = 7,
    TimeBomb = 8,
}
