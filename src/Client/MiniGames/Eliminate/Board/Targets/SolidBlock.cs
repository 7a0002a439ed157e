namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Solid blocks go.</summary>
public sealed class SolidBlock : Target;
