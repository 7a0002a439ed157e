namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Level target that players reach by collecting pieces.</summary>
public sealed class CollectItems : Target;
