namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Level target that players reach by bringing ingredients to the bottom of the board.</summary>
public sealed class Ingredients : Target;
