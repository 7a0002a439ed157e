namespace Mellowfig.Scripts.TargetScripts;

/// <summary>The score grows.</summary>
public sealed class Stars : Target;
