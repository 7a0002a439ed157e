using System.Numerics;

namespace Engine;

public sealed partial class Ground
{
    /// <summary>How far the ends of a path may be from the ground, in units.</summary>
    private const float Reach = 2;

    /// <summary>How far a standing character may be from the ground, in units.</summary>
    private const float Step = 0.4f;

    // PERF: Overestimating the remaining distance makes long searches eight times as fast. The paths only become 2% longer.
    private const float Haste = 1.1f;

    /// <summary>Working memory of the last path search, for reuse. Searches that run at the same time need their own.</summary>
    private Notes? spare;

    /// <summary>
    /// Finds the path between two points that are on the ground, or at most 2 units away. The path is a list of corners, including both
    /// ends.
    /// </summary>
    /// <returns>False if the goal can't be reached. The path then ends near it.</returns>
    public bool FindPath(Vector3 from, Vector3 to, List<Vector3> corners, uint within = AllAreas)
    {
        corners.Clear();
        var start = FindNearest(from, Reach, within, out from);
        if (start < 0) return false;
        var goal = FindNearest(to, Reach, within, out var end);
        var isReached = goal >= 0 && islands[goal] == islands[start];
        // The goal can't be reached from the start. Go to the nearest point that can.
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
    /// Returns whether a character can walk straight to a nearby place, and finds the ground there. From a seat, which isn't on the ground,
    /// they can reach any nearby place.
    /// </summary>
    public bool CanStep(Vector3 from, Vector3 to, out Vector3 found)
    {
        // Allow more difference in height over longer distances, because the ground may slope.
        var goal = FindNearest(to, Step + Vector3.Distance(from, to) / 2, AllAreas, out found);
        if (goal < 0 || Vector3.Distance(found with { Y = 0 }, to with { Y = 0 }) > cell) return false;
        var start = FindNearest(from, Step, AllAreas, out from);
        return start < 0 || Sees(start, from, goal, found, AllAreas);
    }

    /// <summary>
    /// Returns whether the ground connects two places. It is always true if there is no ground at the start, such as on a seat.
    /// </summary>
    public bool Leads(Vector3 from, Vector3 to)
    {
        var (start, goal) = (FindNearest(from, Reach, AllAreas, out _), FindNearest(to, Step, AllAreas, out _));
        return start < 0 || goal >= 0 && islands[goal] == islands[start];
    }

    /// <summary>Searches for a path between two pieces of ground.</summary>
    /// <returns>The goal, or the nearest piece to it that can be reached.</returns>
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
            // Skip this entry, because the search has found a shorter path to the same piece of ground.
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

    /// <summary>
    /// Returns the shortest possible path between two pieces of ground, in grid cells. A diagonal step counts as 1.41 cells.
    /// </summary>
    private float Left(int from, int to)
    {
        var (a, b) = (pieces[from].Column, pieces[to].Column);
        var x = Math.Abs(a % width - b % width);
        var z = Math.Abs(a / width - b / width);
        return Math.Max(x, z) + 0.41421356f * Math.Min(x, z);
    }

    /// <summary>
    /// Returns the piece of ground diagonally next to another one. It is -1 if the way around one side of the corner is blocked.
    /// </summary>
    private int Across(int from, int side, int other)
    {
        var first = Next(from, side);
        var second = Next(from, other);
        if (first < 0 || second < 0) return None;
        var corner = Next(first, other);
        return corner == Next(second, side) ? corner : None;
    }

    /// <summary>Straightens a path. It keeps only the corners that are needed to walk around obstacles.</summary>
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

    /// <summary>Returns whether a character can walk in a straight line from one point to another.</summary>
    private bool Sees(int from, Vector3 start, int to, Vector3 end, uint within)
    {
        var (x, z) = (pieces[from].Column % width, pieces[from].Column / width);
        var (lastX, lastZ) = (pieces[to].Column % width, pieces[to].Column / width);
        var sideX = lastX > x ? 0 : 2;
        var sideZ = lastZ > z ? 1 : 3;
        var (stepsX, stepsZ) = (Math.Abs(lastX - x), Math.Abs(lastZ - z));
        var run = new Vector2(MathF.Abs(end.X - start.X), MathF.Abs(end.Z - start.Z)) / cell;
        // The fractions of the line at which it enters the next column and the next row of the grid.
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

    /// <summary>
    /// Working memory of a path search. For each piece of ground, it contains the length of the path to it, and the piece before it.
    /// </summary>
    private sealed class Notes(int pieces)
    {
        public PriorityQueue<int, float> Open { get; } = new();

        public float[] Costs { get; } = new float[pieces];

        public int[] Before { get; } = new int[pieces];

        /// <summary>The number of the last search that visited each piece of ground. Data from earlier searches is ignored.</summary>
        public int[] Searched { get; } = new int[pieces];

        public int Search { get; set; }

        public List<int> Way { get; } = [];
    }
}
