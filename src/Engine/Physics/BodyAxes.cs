namespace Engine;

/// <summary>Ways in which a <see cref="Body"/> moves along and turns about the axes of the world.</summary>
[Flags]
public enum BodyAxes
{
    None = 0,
    MoveX = 1,
    MoveY = 2,
    MoveZ = 4,
    Move = MoveX | MoveY | MoveZ,
    TurnX = 8,
    TurnY = 16,
    TurnZ = 32,
    Turn = TurnX | TurnY | TurnZ,
    All = Move | Turn,
}
