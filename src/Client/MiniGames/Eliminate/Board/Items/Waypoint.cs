using Mellowfig.Scripts.Blocks;

namespace Mellowfig.Scripts.Items;

/// <summary>One stop on the route of a falling piece.</summary>
public readonly record struct Waypoint(Vector3 destPosition, Square? square)
{
    /// <summary>Whether the piece reaches this stop through a teleport.</summary>
    public bool instant => square?.teleportOrigin is not null;

    public static Waypoint At(Square square, bool isStop = true) =>
        new(square.Transform.Position + new Vector3(0, 0, Square.PieceDepth), isStop ? square : null);
}
