namespace Mellowfig.Scripts.Level;

/// <summary>What ends a level.</summary>
public enum LIMIT
{
    MOVES = 0,
    TIME = 1,
}
