namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Jelly spreads.</summary>
public sealed class JellyBlock : Target;
