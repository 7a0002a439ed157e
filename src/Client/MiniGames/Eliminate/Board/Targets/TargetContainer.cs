namespace Mellowfig.Scripts.TargetScripts;

/// <summary>A kind of target.</summary>
public sealed record TargetContainer(string name, CollectingTypes collectAction, SetCount setCount, bool CanSwithSublevel)
{
    /// <summary>Follows the score instead of the board.</summary>
    public const string Stars = "Stars";
}
