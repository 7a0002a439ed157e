namespace Mellowfig.Scripts.TargetScripts;

/// <summary>How a target is reached.</summary>
public enum CollectingTypes
{
    Destroy = 0,
    ReachBottom = 1,
    Spread = 2,
    Clear = 3,
}
