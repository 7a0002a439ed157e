using System.Numerics;

namespace Engine;

/// <summary>One finger, or a held mouse button in its place.</summary>
/// <param name="BeganOverUi">A window has it, or whoever has <see cref="InputState.Take(Touch)">taken</see> it.</param>
public readonly record struct Touch(int Id, TouchPhase Phase, Vector2 Position, Vector2 Start, bool BeganOverUi)
{
    /// <summary>The right mouse button's id, behind those of the fingers.</summary>
    public const int RightButton = 2;

    /// <summary>Where it goes, in units a second; zero once it rests.</summary>
    public Vector2 Speed { get; init; }
}
