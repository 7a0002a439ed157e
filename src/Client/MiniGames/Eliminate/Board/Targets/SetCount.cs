namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Where the required number for a level target comes from: the level's file, or a count of the blocks on the board.</summary>
public enum SetCount
{
    Manually = 0,
    FromLevel = 1,
}
