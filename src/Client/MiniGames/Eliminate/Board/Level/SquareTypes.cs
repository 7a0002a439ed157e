namespace Mellowfig.Scripts.Level;

/// <summary>Kinds of blocks that can lie on a square of the match-three board.</summary>
public enum SquareTypes
{
    /// <summary>A hole in the board.</summary>
    NONE = 0,
    EmptySquare = 1,
    SugarSquare = 2,
    WireBlock = 3,
    SolidBlock = 4,
    ThrivingBlock = 5,
    JellyBlock = 6,
    SpiralBlock = 7,
    UndestrBlock = 8,
    BigBlock = 9,
    Marshmello = 10,
    ChocoSpread = 11,
}
