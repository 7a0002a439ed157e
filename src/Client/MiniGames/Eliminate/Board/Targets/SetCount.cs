namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Where a target's amount comes from: its file, or what lies on the board.</summary>
public enum SetCount
{
    Manually = 0,
    FromLevel = 1,
}
