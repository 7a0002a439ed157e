namespace Mellowfig.Scripts.TargetScripts;

/// <summary>A kind of target that match-three levels can have.</summary>
public sealed record TargetContainer(string name, CollectingTypes collectAction, SetCount setCount, bool CanSwithSublevel)
{
    /// <summary>Name of the target that depends on the score.</summary>
    public const string Stars = "Stars";
}
