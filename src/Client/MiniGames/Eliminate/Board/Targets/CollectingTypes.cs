namespace Mellowfig.Scripts.TargetScripts;

/// <summary>The ways in which players can reach the target of a match-three level.</summary>
public enum CollectingTypes
{
    Destroy = 0,
    ReachBottom = 1,
    Spread = 2,
    Clear = 3,
}
