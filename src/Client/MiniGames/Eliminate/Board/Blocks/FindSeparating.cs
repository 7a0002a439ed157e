namespace Mellowfig.Scripts.Blocks;

/// <summary>Which way runs of one colour are looked for.</summary>
public enum FindSeparating
{
    NONE = 0,
    HORIZONTAL = 1,
    VERTICAL = 2,
    ALL = 3,
}
