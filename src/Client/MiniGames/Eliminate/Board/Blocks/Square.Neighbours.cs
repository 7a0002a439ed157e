namespace Mellowfig.Scripts.Blocks;

/// <summary>Finds the neighbours of a square on the match-three board. A square behind a wall isn't a neighbour.</summary>
public partial class Square
{
    internal static readonly Vector2 Down = new(0, -1);
    internal static readonly Vector2 Up = new(0, 1);
    internal static readonly Vector2 Left = new(-1, 0);
    internal static readonly Vector2 Right = new(1, 0);

    private const float DirectionTolerance = 1e-10f;

    internal List<Vector2> directionRestriction { get; } = [];

    public bool IsDirectionRestricted(Vector2 direction)
    {
        foreach (var restricted in directionRestriction)
            if (IsSameDirection(restricted, direction)) return true;
        return false;
    }

    /// <summary>Returns the square below, or null if there is none.</summary>
    /// <param name="safe">Whether to return this square instead of null at the edge of the board.</param>
    public Square? GetNeighborBottom(bool considerRestrictions = true, bool safe = false) =>
        GetNeighbor(Down, 0, 1, considerRestrictions, safe);

    public Square? GetNeighborTop(bool considerRestrictions = true, bool safe = false) =>
        GetNeighbor(Up, 0, -1, considerRestrictions, safe);

    public Square? GetNeighborLeft(bool considerRestrictions = true, bool safe = false) =>
        GetNeighbor(Left, -1, 0, considerRestrictions, safe);

    public Square? GetNeighborRight(bool considerRestrictions = true, bool safe = false) =>
        GetNeighbor(Right, 1, 0, considerRestrictions, safe);

    /// <summary>Returns the neighbours below, above, to the left and to the right. Holes in the board are left out.</summary>
    public List<Square> GetAllNeghborsCross()
    {
        var found = new List<Square>(4);
        foreach (var square in (ReadOnlySpan<Square?>)[GetNeighborBottom(), GetNeighborTop(), GetNeighborLeft(), GetNeighborRight()])
            if (square is not null && !square.IsNone()) found.Add(square);
        return found;
    }

    internal static bool IsSameDirection(Vector2 a, Vector2 b) => Vector2.DistanceSquared(a, b) < DirectionTolerance;

    /// <summary>Returns the neighbour in a direction on the screen, such as <see cref="Down"/>.</summary>
    private Square? GetNeighbor(Vector2 direction, bool considerRestrictions = true) =>
        IsSameDirection(direction, Down) ? GetNeighborBottom(considerRestrictions)
        : IsSameDirection(direction, Up) ? GetNeighborTop(considerRestrictions)
        : IsSameDirection(direction, Left) ? GetNeighborLeft(considerRestrictions)
        : IsSameDirection(direction, Right) ? GetNeighborRight(considerRestrictions)
        : null;

    private Square? GetNeighbor(Vector2 direction, int columnOffset, int rowOffset, bool considerRestrictions, bool safe) =>
        considerRestrictions && IsDirectionRestricted(direction) ? null : field?.GetSquare(col + columnOffset, row + rowOffset, safe);
}
