using System.Numerics;

namespace Engine;

public sealed partial class Ground
{
    /// <summary>How far the ends of a path may lie from the ground.</summary>
    private const float Reach = 2;

    /// <summary>How far those who stand somewhere may be from the ground.</summary>
    private const float Step = 0.4f;

    // PERF: overrating what is left to go finds long ways eight times as fast, and makes them 2 % longer.
    private const float Haste = 1.1f;

    /// <summary>What the last search has left to write on; each that runs at the same time has its own.</summary>
    private Notes? spare;

    /// <summary>
    /// Finds the way between two points on the ground, or within 2 of it, as the corners where it turns, both ends
    /// included. When the goal can't be reached, the way ends near it and the answer is false.
    /// </summary>
    public bool FindPath(Vector3 from, Vector3 to, List<Vector3> corners, uint within = AllAreas)
    {
        corners.Clear();
        var start = FindNearest(from, Reach, within, out from);
        if (start < 0) return false;
        var goal = FindNearest(to, Reach, within, out var end);
        var isReached = goal >= 0 && islands[goal] == islands[start];
        // Somewhere else can't be walked to: the nearest point on this side will do.
        if (!isReached) goal = FindNearest(to, float.MaxValue, within, out end, islands[start]);

        corners.Add(from);
        if (!Sees(start, from, goal, end, within))
        {
            var notes = Interlocked.Exchange(ref spare, null) ?? new Notes(count);
            var last = Search(notes, start, goal, within);
            if (last != goal)
            {
                isReached = false;
                end = Closest(last, end);
            }
            Pull(notes, start, from, last, end, within, corners);
            spare = notes;
        }
        corners.Add(end);
        return isReached;
    }

    /// <summary>
    /// Whether one can walk straight to a place beside another one, and where the ground is there. Up to a seat, which stands on no ground,
    /// one walks from any side.
    /// </summary>
    public bool CanStep(Vector3 from, Vector3 to, out Vector3 found)
    {
        // It may lie on a slope.
        var goal = FindNearest(to, Step + Vector3.Distance(from, to) / 2, AllAreas, out found);
        if (goal < 0 || Vector3.Distance(found with { Y = 0 }, to with { Y = 0 }) > cell) return false;
        var start = FindNearest(from, Step, AllAreas, out from);
        return start < 0 || Sees(start, from, goal, found, AllAreas);
    }

    /// <summary>Whether ground leads from one place to another. From where there is none, such as a seat, one gets anywhere.</summary>
    public bool Leads(Vector3 from, Vector3 to)
    {
        var (start, goal) = (FindNearest(from, Reach, AllAreas, out _), FindNearest(to, Step, AllAreas, out _));
        return start < 0 || goal >= 0 && islands[goal] == islands[start];
    }

    /// <summary>Searches from cell to cell; answers the goal, or what came closest to it.</summary>
    private int Search(Notes notes, int start, int goal, uint within)
    {
        var (open, costs, before, searched) = (notes.Open, notes.Costs, notes.Before, notes.Searched);
        var search = ++notes.Search;
        open.Clear();
        costs[start] = 0;
        before[start] = None;
        searched[start] = search;
        open.Enqueue(start, 0);
        var closest = start;
        var least = float.MaxValue;
        while (open.TryDequeue(out var at, out var expected))
        {
            if (at == goal) return goal;
            var left = Left(at, goal);
            // Found again since by a shorter way.
            if (expected > costs[at] + Haste * left + 0.001f) continue;
            if (left < least) (closest, least) = (at, left);
            for (var side = 0; side < 4; side++)
            {
                var next = Next(at, side);
                if (next < 0) continue;
                Try(next, 1);
                var corner = Across(at, side, (side + 1) & 3);
                if (corner >= 0) Try(corner, 1.41421356f);
            }

            void Try(int next, float length)
            {
                if (!pieces[next].IsWithin(within)) return;
                var cost = costs[at] + length;
                if (searched[next] == search && costs[next] <= cost) return;
                searched[next] = search;
                costs[next] = cost;
                before[next] = at;
                open.Enqueue(next, cost + Haste * Left(next, goal));
            }
        }
        return closest;
    }

    /// <summary>The least number of cells between two pieces of ground, those across a corner counted by their length.</summary>
    private float Left(int from, int to)
    {
        var (a, b) = (pieces[from].Column, pieces[to].Column);
        var x = Math.Abs(a % width - b % width);
        var z = Math.Abs(a / width - b / width);
        return Math.Max(x, z) + 0.41421356f * Math.Min(x, z);
    }

    /// <summary>The ground across a corner, when both ways around lead to it.</summary>
    private int Across(int from, int side, int other)
    {
        var first = Next(from, side);
        var second = Next(from, other);
        if (first < 0 || second < 0) return None;
        var corner = Next(first, other);
        return corner == Next(second, side) ? corner : None;
    }

    /// <summary>Draws the way tight: it turns only where the straight line is not free.</summary>
    private void Pull(Notes notes, int start, Vector3 from, int last, Vector3 end, uint within, List<Vector3> corners)
    {
        var way = notes.Way;
        way.Clear();
        for (var at = last; at != None; at = notes.Before[at]) way.Add(at);
        way.Reverse();
        var (anchor, place) = (start, from);
        for (var i = 1; i < way.Count; i++)
        {
            var next = i == way.Count - 1 ? end : Closest(way[i], Flat(way[i]));
            if (Sees(anchor, place, way[i], next, within)) continue;
            anchor = way[i - 1];
            place = Closest(anchor, Flat(anchor));
            if (place != corners[^1]) corners.Add(place);
        }

        Vector3 Flat(int ground)
        {
            var middle = Middle(ground);
            return new Vector3(middle.X, 0, middle.Y);
        }
    }

    /// <summary>Whether one can walk straight from one point to another.</summary>
    private bool Sees(int from, Vector3 start, int to, Vector3 end, uint within)
    {
        var (x, z) = (pieces[from].Column % width, pieces[from].Column / width);
        var (lastX, lastZ) = (pieces[to].Column % width, pieces[to].Column / width);
        var sideX = lastX > x ? 0 : 2;
        var sideZ = lastZ > z ? 1 : 3;
        var (stepsX, stepsZ) = (Math.Abs(lastX - x), Math.Abs(lastZ - z));
        var run = new Vector2(MathF.Abs(end.X - start.X), MathF.Abs(end.Z - start.Z)) / cell;
        // The share of the way at which the line enters the next column and the next row.
        var nextX = run.X > 0 ? Edge(start.X - origin.X, x, sideX == 0) / run.X : float.MaxValue;
        var nextZ = run.Y > 0 ? Edge(start.Z - origin.Y, z, sideZ == 1) / run.Y : float.MaxValue;
        var at = from;
        while (stepsX > 0 || stepsZ > 0)
        {
            if (stepsX > 0 && stepsZ > 0 && MathF.Abs(nextX - nextZ) < 1e-5f)
            {
                at = Across(at, sideX, sideZ);
                stepsX--;
                stepsZ--;
                nextX += 1 / run.X;
                nextZ += 1 / run.Y;
            }
            else if (stepsZ == 0 || stepsX > 0 && nextX < nextZ)
            {
                at = Next(at, sideX);
                stepsX--;
                nextX += 1 / run.X;
            }
            else
            {
                at = Next(at, sideZ);
                stepsZ--;
                nextZ += 1 / run.Y;
            }
            if (at < 0 || !pieces[at].IsWithin(within)) return false;
        }
        return at == to;

        float Edge(float place, int index, bool forward) => MathF.Max(forward ? index + 1 - place / cell : place / cell - index, 0);
    }

    /// <summary>What a search notes down: how far it is to each piece, and from where one comes there.</summary>
    private sealed class Notes(int pieces)
    {
        public PriorityQueue<int, float> Open { get; } = new();

        public float[] Costs { get; } = new float[pieces];

        public int[] Before { get; } = new int[pieces];

        /// <summary>The search that has been at a piece last: what older ones have noted there counts no more.</summary>
        public int[] Searched { get; } = new int[pieces];

        public int Search { get; set; }

        public List<int> Way { get; } = [];
    }
}
