using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Level;

/// <summary>The ways on which pieces fall.</summary>
public sealed partial class FieldBoard
{
    /// <summary>The stops from one square to another below it.</summary>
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
        // Beside the way: straight there.
        return startSquare is null ? [] : [Waypoint.At(startSquare), Waypoint.At(destSquare)];
    }

    /// <summary>Where the pieces of a square come in.</summary>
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

    /// <summary>Numbers the squares of each way from its lower end.</summary>
    private void SetOrderInSequence()
    {
        var known = new HashSet<Square>();
        foreach (var square in squaresArray)
            if (square.isEnterPoint) Follow(square);
        foreach (var square in squaresArray)
        {
            if (known.Contains(square)) continue;
            var top = square;
            while (top.GetPreviousSquare() is { } previous && !previous.IsNone() && previous != square) top = previous;
            Follow(top);
        }
        foreach (var square in squaresArray)
        {
            square.sequenceBeforeThisSquare = square.GetSeqBeforeFromThis();
            square.linkedEnterSquare = square.sequence.Count > 0
                && square.sequence.TrueForAll(one => one.IsAvailable())
                && square.sequence.Exists(one => one.isEnterPoint);
        }

        void Follow(Square top)
        {
            var way = new List<Square> { top };
            while (way[^1].nextSquare is { } next && !next.IsNone() && !way.Contains(next)) way.Add(next);
            way.Reverse();
            for (var i = 0; i < way.Count; i++) (way[i].orderInSequence, way[i].sequence) = (i, way);
            known.UnionWith(way);
        }
    }

    /// <summary>Squares in a line across the way that they fall move together when they are nudged.</summary>
    private void SetGroups()
    {
        var groups = new List<List<Square>>();
        foreach (var square in squaresArray) square.GetGroupsSquare(groups);
        foreach (var group in groups)
            foreach (var square in group) square.squaresGroup = group;
    }
}
