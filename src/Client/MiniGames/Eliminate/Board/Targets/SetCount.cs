namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Where the count of a level target comes from: the level's file, or the blocks on the board.</summary>
public enum SetCount
{
    Manually = 0,
    FromLevel = 1,
}
