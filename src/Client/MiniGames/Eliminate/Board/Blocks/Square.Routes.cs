using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Blocks;

/// <summary>Determines the path on which pieces fall through a square of the match-three board.</summary>
public partial class Square
{
    private const float ArrivalDistance = 0.3f;

    /// <summary>The direction in which pieces fall from this square.</summary>
    public Vector2 direction { get; internal set; } = Down;

    /// <summary>Whether new pieces enter the board at this square.</summary>
    public bool isEnterPoint { get; internal set; }

    /// <summary>The square at which the pieces for this square enter the board.</summary>
    public Square? enterSquare { get; internal set; }

    public Square? nextSquare { get; private set; }

    public Vector2 teleportDestinationCoord { get; internal set; } = new(-1);

    public Square? teleportDestination { get; private set; }

    public Square? teleportOrigin { get; private set; }

    /// <summary>Whether new pieces enter this square's path, and no indestructible block lies anywhere on that path.</summary>
    public bool linkedEnterSquare { get; internal set; }

    /// <summary>Neighbouring squares from which pieces fall in the same direction.</summary>
    public List<Square>? squaresGroup { get; internal set; }

    /// <summary>Position of this square on the path of falling pieces. 0 is the end of the path.</summary>
    public int orderInSequence { get; internal set; }

    /// <summary>The squares on the path of falling pieces, starting at the end of the path.</summary>
    public List<Square> sequence { get; internal set; } = [];

    /// <summary>The squares from which pieces fall into this one, starting with the nearest.</summary>
    public Square[] sequenceBeforeThisSquare { get; internal set; } = [];

    public bool bottomRow { get; private set; }

    public Square[] GetSeqBeforeFromThis() =>
        [.. sequence.Where(square => square.orderInSequence > orderInSequence).OrderBy(square => square.orderInSequence)];

    public void SetTeleports()
    {
        if (teleportDestinationCoord.X < 0 || field?.GetSquare(teleportDestinationCoord) is not { } destination) return;
        teleportDestination = destination;
        destination.teleportOrigin = this;
    }

    public void SetDirection()
    {
        nextSquare = teleportDestination ?? GetNeighbor(direction);
        CreateTeleports();
        CreateSpawner();
    }

    public Square? GetPreviousSquare(bool safe = false)
    {
        if (teleportOrigin is not null) return teleportOrigin;
        if (GetNeighborBottom(true, safe) is { } below && IsSameDirection(below.direction, Up)) return below;
        if (GetNeighborTop(true, safe) is { } above && IsSameDirection(above.direction, Down)) return above;
        if (GetNeighborLeft(true, safe) is { } left && IsSameDirection(left.direction, Right)) return left;
        return GetNeighborRight(true, safe) is { } right && IsSameDirection(right.direction, Left) ? right : null;
    }

    public Vector2 GetReverseDirection() =>
        IsSameDirection(direction, Up) ? Down : IsSameDirection(direction, Left) ? Right : IsSameDirection(direction, Right) ? Left : Up;

    /// <summary>Returns whether a piece that may fall into this square is still at rest above it.</summary>
    public bool IsHaveFallingItemsAbove() => HasSquareAbove(static square => square.item is { falling: false, needFall: false });

    public bool IsHaveItemsAbove() => HasSquareAbove(static square => square.item is not null);

    public bool IsHaveSolidAbove() =>
        HasSquareAbove(static square => square.IsNone() || !square.GetSubSquare().canMoveIn || !square.GetSubSquare().canMoveOut);

    /// <summary>Returns the next piece that can fall into this square, or null.</summary>
    public Item? GetItemAbove()
    {
        if (isEnterPoint) return null;
        if (sequenceBeforeThisSquare.Length == 0) return GetPreviousSquare()?.item;
        foreach (var square in sequenceBeforeThisSquare)
        {
            if (square.IsNone() || square.IsObstacle()) return null;
            if (square.item is not null) return square.item;
        }
        return null;
    }

    /// <summary>Lets the square's piece fall if there is room below.</summary>
    public void CheckFallOut()
    {
        if (Manager.StopFall || item is not { } piece || nextSquare is not { item: null } || !CanGoOut()) return;
        if (Vector2.Distance(DropZ(piece.Transform.Position), DropZ(Transform.Position)) > ArrivalDistance) return;
        var target = GetNextSquareRecursively(this);
        if (target.item is null && target.CanGoInto()) piece.ReplaceCurrentSquareToFalling(target);
    }

    /// <summary>Returns the farthest free square to which this square's piece can fall.</summary>
    public Square GetNextSquareRecursively(Square originSquare)
    {
        var current = this;
        while (current.nextSquare is { item: null } next && !next.IsNone() && next.CanGoInto())
        {
            var isJump = Vector2.Distance(next.GetPosition(), current.GetPosition()) >= 2;
            if (isJump && originSquare.orderInSequence - next.orderInSequence >= 2) break;
            current = next;
        }
        return current;
    }

    /// <summary>Groups this square with its neighbours where pieces fall in the same direction.</summary>
    public List<List<Square>> GetGroupsSquare(List<List<Square>> groups, List<Square>? group = null, bool forPair = true)
    {
        var isHorizontal = direction.Y == 0;
        var similarNeighbours = GetAllNeghborsCross().FindAll(
            square => IsSameDirection(square.direction, direction) && (!forPair || (isHorizontal ? square.col == col : square.row == row)));
        if (group is null)
        {
            foreach (var square in similarNeighbours) group = groups.Find(known => known.Contains(square));
            if (group is null) groups.Add(group = []);
        }
        if (!group.Contains(this)) group.Add(this);
        foreach (var square in similarNeighbours)
            if (!group.Contains(square)) square.GetGroupsSquare(groups, group);
        return groups;
    }

    internal static Vector2 DropZ(Vector3 position) => new(position.X, position.Y);

    private bool HasSquareAbove(Func<Square, bool> condition)
    {
        if (isEnterPoint) return false;
        foreach (var square in sequenceBeforeThisSquare)
            if (condition(square)) return true;
        return false;
    }
}
