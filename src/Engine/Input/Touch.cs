using System.Numerics;

namespace Engine;

/// <summary>One finger, or a held mouse button in its place.</summary>
public readonly record struct Touch(int Id, TouchPhase Phase, Vector2 Position, Vector2 Start, bool BeganOverUi)
{
    /// <summary>The right mouse button's id, behind those of the fingers.</summary>
    public const int RightButton = 2;
}
