namespace Mellowfig.Scripts.Level;

/// <summary>One layer on a square.</summary>
/// <param name="anotherSquare">It belongs to a big block that stands on the square at <paramref name="originalPos"/>.</param>
public readonly record struct SquareTypeLayer(
    SquareTypes squareType, bool anotherSquare = false, Vector2 originalPos = default, bool rotate = false, Vector2 size = default);
