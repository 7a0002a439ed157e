namespace Mellowfig.Scripts.TargetScripts;

/// <summary>Pieces are collected.</summary>
public sealed class CollectItems : Target;
