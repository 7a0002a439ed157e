namespace Mellowfig.Scripts.Blocks;

/// <summary>The directions in which to search for pieces of the same colour.</summary>
public enum FindSeparating
{
    NONE = 0,
    HORIZONTAL = 1,
    VERTICAL = 2,
    ALL = 3,
}
