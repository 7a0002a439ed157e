namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Level target that players reach by removing sugar from squares.</summary>
public sealed class SugarSquare : Target;
