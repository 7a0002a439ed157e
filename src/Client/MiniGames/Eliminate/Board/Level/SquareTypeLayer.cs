namespace Mellowfig.Scripts.Level;

/// <summary>One layer on a square of the match-three board.</summary>
/// <param name="anotherSquare">Whether the layer belongs to a large block that starts on another square.</param>
public readonly record struct SquareTypeLayer(
    SquareTypes squareType, bool anotherSquare = false, Vector2 originalPos = default, bool rotate = false, Vector2 size = default);
