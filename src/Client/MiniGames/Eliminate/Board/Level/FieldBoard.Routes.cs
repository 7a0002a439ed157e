using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>Determines the routes on which pieces fall through the match-three board.</summary>
public sealed partial class FieldBoard
{
    /// <summary>Returns the stops on the route from one square to a lower one.</summary>
    public List<Waypoint> GetWaypoints(Square? startSquare, Square destSquare)
    {
        var path = new List<Waypoint>();
        for (var at = startSquare;
            at is not null && path.Count <= squaresArray.Length;
            at = at.nextSquare is { } next && (next.IsFree() || next.CanGoInto()) ? next : null)
        {
            path.Add(Waypoint.At(at));
            if (at == destSquare) return path;
        }
        // The route doesn't lead to the destination, so let the piece move there directly.
        return startSquare is null ? [] : [Waypoint.At(startSquare), Waypoint.At(destSquare)];
    }

    /// <summary>Returns the square at which new pieces enter the board before they fall to the given square.</summary>
    private static Square GetEnterPoint(Square square)
    {
        var at = square;
        while (at.GetPreviousSquare() is { } previous && previous != square)
        {
            at = previous;
            if (at.isEnterPoint && !at.IsNone()) break;
        }
        return at;
    }

    /// <summary>Numbers the squares of each route, starting at the lower end.</summary>
    private void SetOrderInSequence()
    {
        var known = new HashSet<Square>();
        foreach (var square in squaresArray)
            if (square.isEnterPoint) AddRoute(square);
        foreach (var square in squaresArray)
        {
            if (known.Contains(square)) continue;
            var top = square;
            while (top.GetPreviousSquare() is { } previous && !previous.IsNone() && previous != square) top = previous;
            AddRoute(top);
        }
        foreach (var square in squaresArray)
        {
            square.sequenceBeforeThisSquare = square.GetSeqBeforeFromThis();
            square.linkedEnterSquare = square.sequence.Count > 0
                && square.sequence.TrueForAll(one => one.IsAvailable())
                && square.sequence.Exists(one => one.isEnterPoint);
        }

        void AddRoute(Square top)
        {
            var route = new List<Square> { top };
            while (route[^1].nextSquare is { } next && !next.IsNone() && !route.Contains(next)) route.Add(next);
            route.Reverse();
            for (var i = 0; i < route.Count; i++) (route[i].orderInSequence, route[i].sequence) = (i, route);
            known.UnionWith(route);
        }
    }

    /// <summary>Groups neighbouring squares whose pieces fall in the same direction.</summary>
    private void GroupSquaresByDirection()
    {
        var groups = new List<List<Square>>();
        foreach (var square in squaresArray) square.GetGroupsSquare(groups);
        foreach (var group in groups)
            foreach (var square in group) square.squaresGroup = group;
    }
}
