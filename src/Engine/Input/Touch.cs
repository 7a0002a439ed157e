using System.Numerics;

namespace Engine;

/// <summary>A finger on the screen, or a held mouse button.</summary>
/// <param name="BeganOverUi">Whether the touch began over the UI, or has been marked as handled.</param>
public readonly record struct Touch(int Id, TouchPhase Phase, Vector2 Position, Vector2 Start, bool BeganOverUi)
{
    /// <summary>The ID of the right mouse button. Fingers have the IDs 0 and 1.</summary>
    public const int RightButton = 2;

    /// <summary>The speed in surface units per second.</summary>
    public Vector2 Speed { get; init; }
}
