namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Level target that players reach by spreading jelly over the board.</summary>
public sealed class JellyBlock : Target;
