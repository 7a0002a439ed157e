namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Whether the amount that a target asks for is set in the level's file or counted on the board.</summary>
public enum SetCount
{
    Manually = 0,
    FromLevel = 1,
}
