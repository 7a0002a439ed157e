namespace Mellowfig.Scripts.Blocks;

/// <summary>What a spawner on the match-three board can create besides plain pieces.</summary>
public enum Spawners
{
    None = 0,
    SpiralBlock = 1,
    TimeBomb = 2,
    Ingredient = 3,
    HORIZONTAL_STRIPED = 4,
    VERTICAL_STRIPED = 5,
    MARMALADE = 6,
    MULTICOLOR = 7,
}
