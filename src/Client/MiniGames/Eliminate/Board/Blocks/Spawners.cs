namespace Mellowfig.Scripts.Blocks;

/// <summary>What a spawner makes.</summary>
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
