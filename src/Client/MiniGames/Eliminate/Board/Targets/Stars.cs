namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Level target that players reach by scoring enough points.</summary>
public sealed class Stars : Target;
