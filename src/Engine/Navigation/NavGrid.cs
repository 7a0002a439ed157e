using System.Numerics;

namespace Engine;

/// <summary>
/// Ground in cells, any number above each other. Neighbours are linked where one can walk from one to the other.
/// </summary>
internal sealed partial class NavGrid
{
    private const int None = -1;

    private readonly Vector2 origin;
    private readonly float cell;
    private readonly int width;
    private readonly int depth;

    /// <summary>The first piece of ground of each column, and one more for the end of the last.</summary>
    private readonly int[] starts;

    private readonly Ground[] grounds;

    /// <summary>Four for each piece of ground: toward +x, +z, -x, -z.</summary>
    private readonly int[] links;

    /// <summary>Which pieces hang together; 0 for those too small to matter.</summary>
    private readonly int[] islands;

    /// <param name="first">The first spot of each column; each spot names the next one.</param>
    public NavGrid(Vector2 origin, float cell, int width, int depth, int[] first, NavBaker.Spot[] spots, float step, float smallestIsland)
    {
        (this.origin, this.cell, this.width, this.depth) = (origin, cell, width, depth);
        starts = new int[first.Length + 1];
        var count = 0;
        for (var column = 0; column < first.Length; column++)
        {
            starts[column] = count;
            for (var i = first[column]; i >= 0; i = spots[i].Next) count++;
        }
        starts[^1] = count;
        grounds = new Ground[count];
        links = new int[count * 4];
        islands = new int[count];
        for (var column = 0; column < first.Length; column++)
        {
            var at = starts[column];
            for (var i = first[column]; i >= 0; i = spots[i].Next)
                grounds[at++] = new Ground(column, spots[i].Y, spots[i].RiseX, spots[i].RiseZ, 1u << spots[i].Area);
        }
        Link(step);
        FindIslands((int)(smallestIsland / (cell * cell)));
        costs = new float[count];
        before = new int[count];
        searched = new int[count];
    }

    /// <summary>The ground nearest to a point, or -1.</summary>
    /// <param name="island">Only ground that hangs together with this; 0 for any.</param>
    public int FindNearest(Vector3 point, float distance, uint within, out Vector3 found, int island = 0)
    {
        found = point;
        var best = None;
        var nearest = distance * distance;
        var x = (int)MathF.Floor((point.X - origin.X) / cell);
        var z = (int)MathF.Floor((point.Z - origin.Y) / cell);
        // Ring after ring around the point's own cell; those that lie wholly outside the grid are left out.
        var ring = Math.Max(0, Math.Max(Math.Max(-x, x - width + 1), Math.Max(-z, z - depth + 1)));
        var last = Math.Max(Math.Max(x, width - 1 - x), Math.Max(z, depth - 1 - z));
        for (; ring <= last; ring++)
        {
            var gap = MathF.Max(ring - 1, 0) * cell;
            if (gap * gap > nearest) break;
            for (var row = Math.Max(z - ring, 0); row <= Math.Min(z + ring, depth - 1); row++)
            {
                var stride = row == z - ring || row == z + ring || ring == 0 ? 1 : 2 * ring;
                for (var column = x - ring; column <= x + ring; column += stride)
                    if (column >= 0 && column < width) Look(row * width + column, ref found);
            }
        }
        return best;

        void Look(int column, ref Vector3 found)
        {
            for (var i = starts[column]; i < starts[column + 1]; i++)
            {
                if (islands[i] == 0 || island != 0 && islands[i] != island || (grounds[i].Area & within) == 0) continue;
                var on = Closest(i, point);
                var away = Vector3.DistanceSquared(on, point);
                if (away > nearest || best >= 0 && away == nearest) continue;
                (best, nearest, found) = (i, away, on);
            }
        }
    }

    private Vector2 Middle(int ground)
    {
        var column = grounds[ground].Column;
        return new Vector2(origin.X + (column % width + 0.5f) * cell, origin.Y + (column / width + 0.5f) * cell);
    }

    /// <summary>The point of a piece of ground that lies closest to another point, seen from above.</summary>
    private Vector3 Closest(int ground, Vector3 point)
    {
        var middle = Middle(ground);
        var x = Math.Clamp(point.X - middle.X, -cell / 2, cell / 2);
        var z = Math.Clamp(point.Z - middle.Y, -cell / 2, cell / 2);
        ref readonly var at = ref grounds[ground];
        return new Vector3(middle.X + x, at.Y + at.RiseX * x + at.RiseZ * z, middle.Y + z);
    }

    private void Link(float step)
    {
        Array.Fill(links, None);
        for (var i = 0; i < grounds.Length; i++)
        {
            ref readonly var at = ref grounds[i];
            var x = at.Column % width;
            if (x + 1 < width) Join(i, at.Column + 1, 0, at.Y + at.RiseX * cell / 2, step);
            if (x > 0) Join(i, at.Column - 1, 2, at.Y - at.RiseX * cell / 2, step);
            if (at.Column + width < width * depth) Join(i, at.Column + width, 1, at.Y + at.RiseZ * cell / 2, step);
            if (at.Column >= width) Join(i, at.Column - width, 3, at.Y - at.RiseZ * cell / 2, step);
        }
    }

    /// <summary>Links to the ground next door whose edge lies closest in height, if a step leads there.</summary>
    private void Join(int from, int column, int side, float edge, float step)
    {
        var least = step + 0.01f;
        for (var i = starts[column]; i < starts[column + 1]; i++)
        {
            ref readonly var next = ref grounds[i];
            var rise = (side & 1) == 0 ? next.RiseX : next.RiseZ;
            var gap = MathF.Abs(next.Y + (side < 2 ? -rise : rise) * cell / 2 - edge);
            if (gap > least) continue;
            least = gap;
            links[from * 4 + side] = i;
        }
    }

    private void FindIslands(int smallest)
    {
        var members = new int[grounds.Length];
        var islandCount = 0;
        for (var i = 0; i < grounds.Length; i++)
        {
            if (islands[i] != 0) continue;
            islands[i] = ++islandCount;
            members[0] = i;
            var found = 1;
            for (var j = 0; j < found; j++)
                for (var side = 0; side < 4; side++)
                {
                    var next = links[members[j] * 4 + side];
                    if (next < 0 || islands[next] != 0) continue;
                    islands[next] = islandCount;
                    members[found++] = next;
                }
            if (found >= smallest) continue;
            // A mark of its own for now, or it would be visited again and again.
            for (var j = 0; j < found; j++) islands[members[j]] = None;
        }
        for (var i = 0; i < islands.Length; i++)
            if (islands[i] < 0) islands[i] = 0;
    }

    private readonly record struct Ground(int Column, float Y, float RiseX, float RiseZ, uint Area);
}
