namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Level target that players reach by destroying solid blocks.</summary>
public sealed class SolidBlock : Target;
