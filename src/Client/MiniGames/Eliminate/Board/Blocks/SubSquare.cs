namespace Mellowfig.Scripts.Blocks;

/// <summary>A block: one layer on a square.</summary>
public sealed class SubSquare : Square;
