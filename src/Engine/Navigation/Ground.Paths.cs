using System.Numerics;

namespace Engine;

public sealed partial class Ground
{
    /// <summary>How far the ends of a path may be from the ground, in units.</summary>
    private const float MaxPathEndDistance = 2;

    /// <summary>How far a standing character may be from the ground, in units.</summary>
    private const float Step = 0.4f;

    // PERF: Overestimating the remaining distance makes long searches eight times as fast, but paths 2% longer.
    private const float HeuristicWeight = 1.1f;

    /// <summary>The working memory of the last path search, for reuse by the next one.</summary>
    private SearchData? spareSearchData;

    /// <summary>
    /// Finds a path between two points on the ground. Returns false if the goal can't be reached. The path then ends at the nearest point
    /// that can be reached.
    /// </summary>
    /// <param name="corners">Receives the corners of the path, including both ends.</param>
    public bool FindPath(Vector3 from, Vector3 to, List<Vector3> corners, uint allowedAreas = AllAreas)
    {
        corners.Clear();
        var start = FindNearest(from, MaxPathEndDistance, allowedAreas, out from);
        if (start < 0) return false;
        var goal = FindNearest(to, MaxPathEndDistance, allowedAreas, out var end);
        var isReached = goal >= 0 && islands[goal] == islands[start];
        // Go to the nearest point that can be reached from the start.
        if (!isReached) goal = FindNearest(to, float.MaxValue, allowedAreas, out end, islands[start]);

        corners.Add(from);
        if (!IsLineWalkable(start, from, goal, end, allowedAreas))
        {
            var searchData = Interlocked.Exchange(ref spareSearchData, null) ?? new SearchData(count);
            var last = SearchPathAndGetEnd(searchData, start, goal, allowedAreas);
            if (last != goal)
            {
                isReached = false;
                end = GetClosestPoint(last, end);
            }
            StraightenPath(searchData, start, from, last, end, allowedAreas, corners);
            spareSearchData = searchData;
        }
        corners.Add(end);
        return isReached;
    }

    /// <summary>Returns whether a character can walk to a place in a straight line.</summary>
    /// <param name="groundPoint">Receives the point on the ground at that place.</param>
    public bool CanWalkStraight(Vector3 from, Vector3 to, out Vector3 groundPoint)
    {
        // Allow more difference in height over longer distances, because the ground may slope.
        var goal = FindNearest(to, Step + Vector3.Distance(from, to) / 2, AllAreas, out groundPoint);
        if (goal < 0 || Vector3.Distance(groundPoint with { Y = 0 }, to with { Y = 0 }) > cell) return false;
        var start = FindNearest(from, Step, AllAreas, out from);
        return start < 0 || IsLineWalkable(start, from, goal, groundPoint, AllAreas);
    }

    /// <summary>
    /// Returns whether the ground connects two places. Also returns true if the first place isn't on the ground, such as a seat.
    /// </summary>
    public bool IsConnected(Vector3 from, Vector3 to)
    {
        var (start, goal) = (FindNearest(from, MaxPathEndDistance, AllAreas, out _), FindNearest(to, Step, AllAreas, out _));
        return start < 0 || goal >= 0 && islands[goal] == islands[start];
    }

    /// <summary>
    /// Searches for a path between two pieces of ground, and stores it in the search data. Returns the last piece of the path, which is the
    /// goal or the nearest piece that can be reached.
    /// </summary>
    private int SearchPathAndGetEnd(SearchData searchData, int startPiece, int goalPiece, uint allowedAreas)
    {
        var (open, costs, before, searched) = (searchData.Open, searchData.Costs, searchData.Before, searchData.Searched);
        var search = ++searchData.Search;
        open.Clear();
        costs[startPiece] = 0;
        before[startPiece] = None;
        searched[startPiece] = search;
        open.Enqueue(startPiece, 0);
        var closest = startPiece;
        var least = float.MaxValue;
        while (open.TryDequeue(out var at, out var expected))
        {
            if (at == goalPiece) return goalPiece;
            var left = Left(at, goalPiece);
            // Skip this entry if the search has already found a shorter path to the same piece of ground.
            if (expected > costs[at] + HeuristicWeight * left + 0.001f) continue;
            if (left < least) (closest, least) = (at, left);
            for (var side = 0; side < 4; side++)
            {
                var next = GetNeighbour(at, side);
                if (next < 0) continue;
                Try(next, 1);
                var corner = GetDiagonalNeighbour(at, side, (side + 1) & 3);
                if (corner >= 0) Try(corner, 1.41421356f);
            }

            void Try(int next, float length)
            {
                if (!pieces[next].IsInAnyArea(allowedAreas)) return;
                var cost = costs[at] + length;
                if (searched[next] == search && costs[next] <= cost) return;
                searched[next] = search;
                costs[next] = cost;
                before[next] = at;
                open.Enqueue(next, cost + HeuristicWeight * Left(next, goalPiece));
            }
        }
        return closest;
    }

    /// <summary>Returns the distance between two pieces of ground in grid cells, ignoring obstacles.</summary>
    private float Left(int fromPiece, int toPiece)
    {
        var (a, b) = (pieces[fromPiece].Column, pieces[toPiece].Column);
        var x = Math.Abs(a % width - b % width);
        var z = Math.Abs(a / width - b / width);
        return Math.Max(x, z) + 0.41421356f * Math.Min(x, z);
    }

    /// <summary>Returns the diagonal neighbour of a piece of ground, or -1 if the corner between them is blocked.</summary>
    private int GetDiagonalNeighbour(int pieceIndex, int side, int otherSide)
    {
        var first = GetNeighbour(pieceIndex, side);
        var second = GetNeighbour(pieceIndex, otherSide);
        if (first < 0 || second < 0) return None;
        var corner = GetNeighbour(first, otherSide);
        return corner == GetNeighbour(second, side) ? corner : None;
    }

    /// <summary>Keeps only those corners of a path that are needed to walk around obstacles.</summary>
    private void StraightenPath(
        SearchData searchData, int startPiece, Vector3 startPoint, int endPiece, Vector3 endPoint, uint allowedAreas, List<Vector3> corners)
    {
        var way = searchData.Way;
        way.Clear();
        for (var at = endPiece; at != None; at = searchData.Before[at]) way.Add(at);
        way.Reverse();
        var (anchor, place) = (startPiece, startPoint);
        for (var i = 1; i < way.Count; i++)
        {
            var next = i == way.Count - 1 ? endPoint : GetClosestPoint(way[i], Flat(way[i]));
            if (IsLineWalkable(anchor, place, way[i], next, allowedAreas)) continue;
            anchor = way[i - 1];
            place = GetClosestPoint(anchor, Flat(anchor));
            if (place != corners[^1]) corners.Add(place);
        }

        Vector3 Flat(int ground)
        {
            var middle = Middle(ground);
            return new Vector3(middle.X, 0, middle.Y);
        }
    }

    /// <summary>Returns whether a character can walk in a straight line from one point to another.</summary>
    private bool IsLineWalkable(int startPiece, Vector3 start, int endPiece, Vector3 end, uint allowedAreas)
    {
        var (x, z) = (pieces[startPiece].Column % width, pieces[startPiece].Column / width);
        var (lastX, lastZ) = (pieces[endPiece].Column % width, pieces[endPiece].Column / width);
        var sideX = lastX > x ? 0 : 2;
        var sideZ = lastZ > z ? 1 : 3;
        var (stepsX, stepsZ) = (Math.Abs(lastX - x), Math.Abs(lastZ - z));
        var run = new Vector2(MathF.Abs(end.X - start.X), MathF.Abs(end.Z - start.Z)) / cell;
        // Where the line enters the next column and the next row of the grid, as a fraction of its length.
        var nextX = run.X > 0 ? Edge(start.X - origin.X, x, sideX == 0) / run.X : float.MaxValue;
        var nextZ = run.Y > 0 ? Edge(start.Z - origin.Y, z, sideZ == 1) / run.Y : float.MaxValue;
        var at = startPiece;
        while (stepsX > 0 || stepsZ > 0)
        {
            if (stepsX > 0 && stepsZ > 0 && MathF.Abs(nextX - nextZ) < 1e-5f)
            {
                at = GetDiagonalNeighbour(at, sideX, sideZ);
                stepsX--;
                stepsZ--;
                nextX += 1 / run.X;
                nextZ += 1 / run.Y;
            }
            else if (stepsZ == 0 || stepsX > 0 && nextX < nextZ)
            {
                at = GetNeighbour(at, sideX);
                stepsX--;
                nextX += 1 / run.X;
            }
            else
            {
                at = GetNeighbour(at, sideZ);
                stepsZ--;
                nextZ += 1 / run.Y;
            }
            if (at < 0 || !pieces[at].IsInAnyArea(allowedAreas)) return false;
        }
        return at == endPiece;

        float Edge(float place, int index, bool forward) => MathF.Max(forward ? index + 1 - place / cell : place / cell - index, 0);
    }

    /// <summary>The working memory of a path search, with one entry for each piece of ground.</summary>
    private sealed class SearchData(int pieceCount)
    {
        public PriorityQueue<int, float> Open { get; } = new();

        public float[] Costs { get; } = new float[pieceCount];

        public int[] Before { get; } = new int[pieceCount];

        /// <summary>For each piece of ground, the number of the last search that visited it.</summary>
        public int[] Searched { get; } = new int[pieceCount];

        public int Search { get; set; }

        public List<int> Way { get; } = [];
    }
}
