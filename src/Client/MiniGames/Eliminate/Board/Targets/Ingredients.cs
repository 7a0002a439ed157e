namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Ingredients reach the bottom.</summary>
public sealed class Ingredients : Target;
