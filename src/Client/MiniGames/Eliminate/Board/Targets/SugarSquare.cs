namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Sugar goes.</summary>
public sealed class SugarSquare : Target;
