using System.Numerics;

namespace Engine;

/// <summary>
/// The ground that characters can walk on, divided into grid cells. A cell can contain several pieces of ground, such as a bridge and the
/// path below it.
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

    /// <summary>For each grid cell, the index of its first piece of ground. One more entry marks the end of the last cell.</summary>
    private readonly int[] starts;

    private Piece[] pieces;

    /// <summary>For each piece of ground, four links to its neighbours in the directions +x, +z, -x and -z.</summary>
    private byte[] links = [];

    /// <summary>The differences between a grid cell's index and those of its neighbours in the directions +x, +z, -x and -z.</summary>
    private readonly int[] strides;

    /// <summary>For each piece of ground, the number of its connected area, or 0 if that area is too small to use.</summary>
    private int[] islands = [];

    /// <summary>The number of pieces in each connected area. Its first entry isn't used.</summary>
    private readonly List<int> islandSizes = [0];

    private readonly IReadOnlyDictionary<string, int> areas;

    private readonly uint seaMask;
    private int columns;
    private int count;

    internal Ground(Vector2 origin, float cell, int width, int depth, IReadOnlyDictionary<string, int> areas)
    {
        this.areas = areas;
        seaMask = GetAreaMaskFrom("SeaLevel");
        (this.origin, this.cell, this.width, this.depth) = (origin, cell, width, depth);
        strides = [1, width, -1, -width];
        starts = new int[width * depth + 1];
        pieces = new Piece[width * depth];
    }

    /// <summary>Starts the next grid cell. Ground that is added afterwards belongs to it.</summary>
    internal void BeginCell() => starts[columns++] = count;

    internal void AddToCell(in NavBaker.Spot spot)
    {
        if (count == pieces.Length) Array.Resize(ref pieces, count * 5 / 4 + 16);
        pieces[count++] = new Piece(columns - 1, spot.Y, (Half)spot.RiseX, (Half)spot.RiseZ, (byte)spot.Area);
    }

    /// <summary>Links all neighbouring pieces of ground after the last one has been added.</summary>
    internal void Finish(float maxStep, float minIslandSize)
    {
        starts[^1] = count;
        Array.Resize(ref pieces, count);
        links = new byte[count * 4];
        islands = new int[count];
        LinkPieces(maxStep);
        FindIslands((int)(minIslandSize / (cell * cell)));
    }

    /// <summary>Returns a bit mask of the named area and all areas with a higher index, or 0 if the name is unknown.</summary>
    public uint GetAreaMaskFrom(string lowestAreaName) => areas.TryGetValue(lowestAreaName, out var index) ? AllAreas << index : 0;

    /// <summary>
    /// Finds the point on the ground that is nearest to another point. Returns false if there is no ground within the distance.
    /// </summary>
    public bool FindNearest(Vector3 point, float distance, out Vector3 groundPoint, uint allowedAreas = AllAreas) =>
        FindNearest(point, distance, allowedAreas, out groundPoint) >= 0;

    /// <summary>
    /// Returns the heights of the lowest and the highest ground on which a player can stand at a place. Under a lamp or a tree, the ground
    /// beside it counts, and so does the ground at the foot of a wall for players who stand close to it. Returns null if there is none.
    /// </summary>
    public (float Lowest, float Highest)? FindHeights(Vector3 place)
    {
        const int Directions = 8;
        var found = FindHeightsInCell(place.X, place.Z);
        if (found?.Lowest <= place.Y) return found;
        foreach (var distance in (ReadOnlySpan<float>)[0.5f, 1, 2, 4, 8])
        {
            for (var i = 0; i < Directions; i++)
            {
                var (sin, cos) = MathF.SinCos(i * 2 * MathF.PI / Directions);
                if (FindHeightsInCell(place.X + sin * distance, place.Z + cos * distance) is var (lowest, highest))
                    found = found is { } other ? (MathF.Min(other.Lowest, lowest), other.Highest) : (lowest, highest);
            }
            if (found is not null) break;
        }
        return found;
    }

    private (float Lowest, float Highest)? FindHeightsInCell(float worldX, float worldZ)
    {
        var (x, z) = ((int)MathF.Floor((worldX - origin.X) / cell), (int)MathF.Floor((worldZ - origin.Y) / cell));
        if (x < 0 || x >= width || z < 0 || z >= depth) return null;
        var (first, end, top) = (starts[z * width + x], starts[z * width + x + 1], None);
        for (var i = first; i < end; i++)
            if (islands[i] != 0 && (top == None || pieces[i].Y > pieces[top].Y)) top = i;
        if (top == None) return null;
        var lowest = pieces[top].Y;
        for (var i = first; i < end; i++)
            // Skip small areas below a larger one, because hills are hollow, and nobody can reach the ground inside them.
            if (islands[i] != 0 && (islandSizes[islands[i]] >= islandSizes[islands[top]] || pieces[i].IsInAnyArea(seaMask)))
                lowest = MathF.Min(lowest, pieces[i].Y);
        return (lowest, pieces[top].Y);
    }

    /// <summary>Returns the piece of ground that is nearest to a point, or -1 if there is none within the distance.</summary>
    /// <param name="island">The connected area to search, or 0 for all areas.</param>
    private int FindNearest(Vector3 point, float distance, uint allowedAreas, out Vector3 groundPoint, int island = 0)
    {
        groundPoint = point;
        var best = None;
        var nearest = distance * distance;
        var x = (int)MathF.Floor((point.X - origin.X) / cell);
        var z = (int)MathF.Floor((point.Z - origin.Y) / cell);
        // Search in growing rings around the point's cell, beginning with the first ring that touches the grid.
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
                    if (column >= 0 && column < width) Look(row * width + column, ref groundPoint);
            }
        }
        return best;

        void Look(int column, ref Vector3 groundPoint)
        {
            for (var i = starts[column]; i < starts[column + 1]; i++)
            {
                if (islands[i] == 0 || island != 0 && islands[i] != island || !pieces[i].IsInAnyArea(allowedAreas)) continue;
                var on = GetClosestPoint(i, point);
                var away = Vector3.DistanceSquared(on, point);
                if (away > nearest || best >= 0 && away == nearest) continue;
                (best, nearest, groundPoint) = (i, away, on);
            }
        }
    }

    private Vector2 Middle(int pieceIndex)
    {
        var column = pieces[pieceIndex].Column;
        return new Vector2(origin.X + (column % width + 0.5f) * cell, origin.Y + (column / width + 0.5f) * cell);
    }

    /// <summary>Returns the point on a piece of ground that is closest to another point, ignoring the height.</summary>
    private Vector3 GetClosestPoint(int pieceIndex, Vector3 point)
    {
        var middle = Middle(pieceIndex);
        var x = Math.Clamp(point.X - middle.X, -cell / 2, cell / 2);
        var z = Math.Clamp(point.Z - middle.Y, -cell / 2, cell / 2);
        ref readonly var at = ref pieces[pieceIndex];
        return new Vector3(middle.X + x, at.Y + (float)at.RiseX * x + (float)at.RiseZ * z, middle.Y + z);
    }

    private void LinkPieces(float maxStep)
    {
        Array.Fill(links, NoLink);
        for (var i = 0; i < count; i++)
        {
            ref readonly var at = ref pieces[i];
            var x = at.Column % width;
            if (x + 1 < width) LinkToNeighbour(i, at.Column + 1, 0, at.Y + (float)at.RiseX * cell / 2, maxStep);
            if (x > 0) LinkToNeighbour(i, at.Column - 1, 2, at.Y - (float)at.RiseX * cell / 2, maxStep);
            if (at.Column + width < width * depth) LinkToNeighbour(i, at.Column + width, 1, at.Y + (float)at.RiseZ * cell / 2, maxStep);
            if (at.Column >= width) LinkToNeighbour(i, at.Column - width, 3, at.Y - (float)at.RiseZ * cell / 2, maxStep);
        }
    }

    /// <summary>Links a piece of ground to the neighbour at the most similar height, unless the step is too high.</summary>
    private void LinkToNeighbour(int pieceIndex, int neighbourCell, int side, float edgeHeight, float maxStep)
    {
        var least = maxStep + 0.01f;
        for (var i = 0; i < Math.Min(starts[neighbourCell + 1] - starts[neighbourCell], NoLink); i++)
        {
            ref readonly var next = ref pieces[starts[neighbourCell] + i];
            var rise = (float)((side & 1) == 0 ? next.RiseX : next.RiseZ);
            var gap = MathF.Abs(next.Y + (side < 2 ? -rise : rise) * cell / 2 - edgeHeight);
            if (gap > least) continue;
            least = gap;
            links[pieceIndex * 4 + side] = (byte)i;
        }
    }

    /// <summary>Returns the neighbouring piece of ground on one side, or -1 if a character can't walk there.</summary>
    private int GetNeighbour(int pieceIndex, int side) =>
        links[pieceIndex * 4 + side] is not NoLink and var piece ? starts[pieces[pieceIndex].Column + strides[side]] + piece : None;

    private void FindIslands(int minPieceCount)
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
                    var next = GetNeighbour(members[j], side);
                    if (next < 0 || islands[next] != 0) continue;
                    islands[next] = islandCount;
                    members[found++] = next;
                }
            islandSizes.Add(found);
            if (found >= minPieceCount) continue;
            // Don't mark small areas with 0 yet. Otherwise, the search would visit them again.
            for (var j = 0; j < found; j++) islands[members[j]] = None;
        }
        for (var i = 0; i < islands.Length; i++)
            if (islands[i] < 0) islands[i] = 0;
    }

    private readonly record struct Piece(int Column, float Y, Half RiseX, Half RiseZ, byte Area)
    {
        public bool IsInAnyArea(uint areaMask) => (areaMask >> Area & 1) != 0;
    }
}
