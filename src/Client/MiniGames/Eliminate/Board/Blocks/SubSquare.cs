namespace Mellowfig.Scripts.Blocks;

/// <summary>A block that lies on a square of the match-three board.</summary>
public sealed class SubSquare : Square;
