using System.Numerics;

namespace Engine;

/// <summary>
/// The ground on which one can walk, in cells, any number above each other. Neighbours are linked where one can walk from one to the
/// other. It never changes, so that all who walk in scenes of one kind share it.
/// </summary>
public sealed partial class Ground
{
    public const uint AllAreas = uint.MaxValue;

    private const int None = -1;
    private const byte NoLink = 255;

    private readonly Vector2 origin;
    private readonly float cell;
    private readonly int width;
    private readonly int depth;

    /// <summary>The first piece of ground of each column, and one more for the end of the last.</summary>
    private readonly int[] starts;

    private Piece[] pieces;

    /// <summary>Four for each piece of ground, toward +x, +z, -x, -z: which of the next column's pieces it leads to.</summary>
    private byte[] links = [];

    /// <summary>From a column to the next ones, in the same order.</summary>
    private readonly int[] strides;

    /// <summary>Which pieces hang together; 0 for those too small to matter.</summary>
    private int[] islands = [];

    private readonly IReadOnlyDictionary<string, int> areas;

    private int columns;
    private int count;

    internal Ground(Vector2 origin, float cell, int width, int depth, IReadOnlyDictionary<string, int> areas)
    {
        this.areas = areas;
        (this.origin, this.cell, this.width, this.depth) = (origin, cell, width, depth);
        strides = [1, width, -1, -width];
        starts = new int[width * depth + 1];
        pieces = new Piece[width * depth];
    }

    /// <summary>Goes on to the next column, row by row: what is added now lies there.</summary>
    internal void BeginColumn() => starts[columns++] = count;

    internal void Add(in NavBaker.Spot spot)
    {
        if (count == pieces.Length) Array.Resize(ref pieces, count * 5 / 4 + 16);
        pieces[count++] = new Piece(columns - 1, spot.Y, (Half)spot.RiseX, (Half)spot.RiseZ, (byte)spot.Area);
    }

    /// <summary>Finds out what hangs together, once all ground is there.</summary>
    internal void Finish(float step, float smallestIsland)
    {
        starts[^1] = count;
        Array.Resize(ref pieces, count);
        links = new byte[count * 4];
        islands = new int[count];
        Link(step);
        FindIslands((int)(smallestIsland / (cell * cell)));
    }

    /// <summary>The areas from a named one upward in their order; none when no ground has that name.</summary>
    public uint AreasFrom(string name) => areas.TryGetValue(name, out var index) ? AllAreas << index : 0;

    /// <summary>The point of the ground that is nearest to another point, if one lies within a distance.</summary>
    public bool FindNearest(Vector3 point, float distance, out Vector3 found, uint within = AllAreas) =>
        FindNearest(point, distance, within, out found) >= 0;

    /// <summary>The ground nearest to a point, or -1.</summary>
    /// <param name="island">Only ground that hangs together with this; 0 for any.</param>
    private int FindNearest(Vector3 point, float distance, uint within, out Vector3 found, int island = 0)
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
                if (islands[i] == 0 || island != 0 && islands[i] != island || !pieces[i].IsWithin(within)) continue;
                var on = Closest(i, point);
                var away = Vector3.DistanceSquared(on, point);
                if (away > nearest || best >= 0 && away == nearest) continue;
                (best, nearest, found) = (i, away, on);
            }
        }
    }

    private Vector2 Middle(int ground)
    {
        var column = pieces[ground].Column;
        return new Vector2(origin.X + (column % width + 0.5f) * cell, origin.Y + (column / width + 0.5f) * cell);
    }

    /// <summary>The point of a piece of ground that lies closest to another point, seen from above.</summary>
    private Vector3 Closest(int ground, Vector3 point)
    {
        var middle = Middle(ground);
        var x = Math.Clamp(point.X - middle.X, -cell / 2, cell / 2);
        var z = Math.Clamp(point.Z - middle.Y, -cell / 2, cell / 2);
        ref readonly var at = ref pieces[ground];
        return new Vector3(middle.X + x, at.Y + (float)at.RiseX * x + (float)at.RiseZ * z, middle.Y + z);
    }

    private void Link(float step)
    {
        Array.Fill(links, NoLink);
        for (var i = 0; i < count; i++)
        {
            ref readonly var at = ref pieces[i];
            var x = at.Column % width;
            if (x + 1 < width) Join(i, at.Column + 1, 0, at.Y + (float)at.RiseX * cell / 2, step);
            if (x > 0) Join(i, at.Column - 1, 2, at.Y - (float)at.RiseX * cell / 2, step);
            if (at.Column + width < width * depth) Join(i, at.Column + width, 1, at.Y + (float)at.RiseZ * cell / 2, step);
            if (at.Column >= width) Join(i, at.Column - width, 3, at.Y - (float)at.RiseZ * cell / 2, step);
        }
    }

    /// <summary>Links to the ground next door whose edge lies closest in height, if a step leads there.</summary>
    private void Join(int from, int column, int side, float edge, float step)
    {
        var least = step + 0.01f;
        for (var i = 0; i < Math.Min(starts[column + 1] - starts[column], NoLink); i++)
        {
            ref readonly var next = ref pieces[starts[column] + i];
            var rise = (float)((side & 1) == 0 ? next.RiseX : next.RiseZ);
            var gap = MathF.Abs(next.Y + (side < 2 ? -rise : rise) * cell / 2 - edge);
            if (gap > least) continue;
            least = gap;
            links[from * 4 + side] = (byte)i;
        }
    }

    /// <summary>The ground that one comes to on a side, or -1.</summary>
    private int Next(int from, int side) =>
        links[from * 4 + side] is not NoLink and var piece ? starts[pieces[from].Column + strides[side]] + piece : None;

    private void FindIslands(int smallest)
    {
        var members = new int[count];
        var islandCount = 0;
        for (var i = 0; i < count; i++)
        {
            if (islands[i] != 0) continue;
            islands[i] = ++islandCount;
            members[0] = i;
            var found = 1;
            for (var j = 0; j < found; j++)
                for (var side = 0; side < 4; side++)
                {
                    var next = Next(members[j], side);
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

    private readonly record struct Piece(int Column, float Y, Half RiseX, Half RiseZ, byte Area)
    {
        public bool IsWithin(uint areas) => (areas >> Area & 1) != 0;
    }
}
