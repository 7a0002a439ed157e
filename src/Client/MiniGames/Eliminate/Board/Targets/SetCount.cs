namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Whether the count that a level target requires is set in the level's file, or counted from the blocks on the board.</summary>
public enum SetCount
{
    Manually = 0,
    FromLevel = 1,
}
