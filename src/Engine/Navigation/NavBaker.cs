using System.Collections.Concurrent;
using System.Numerics;
using System.Runtime.InteropServices;
using System.Security.Cryptography;

namespace Engine;

/// <summary>Calculates where characters can stand, by searching each cell of a grid for ground and obstacles.</summary>
internal sealed class NavBaker(float slope, float step, float height, float radius)
{
    private const float FinestCell = 0.25f;
    private const int MostCells = 1_500_000;

    /// <summary>The smallest connected area that counts as ground, in square units. Boxes, benches and roofs are usually smaller.</summary>
    private const float SmallestIsland = 4;

    private static readonly Vector3[] Round = CreateCubeDirections();

    /// <summary>The ground that scenes are using, stored under a hash of its colliders.</summary>
    private static readonly ConcurrentDictionary<string, WeakReference<Ground>> SharedGround = [];

    private readonly float flattest = MathF.Cos(slope * Angle.ToRadians) - 0.001f;
    private readonly float rise = MathF.Tan(slope * Angle.ToRadians);
    private readonly List<Part> parts = [];
    private readonly List<Side> sides = [];
    private readonly List<Solid> solids = [];
    private readonly Dictionary<string, int> areas = [];

    private Vector2 origin;
    private float cell;
    private int width;
    private int depth;

    /// <summary>For each cell in the current row of the grid, the index of its first entry in <see cref="spots"/>.</summary>
    private int[] first = [];
    private readonly List<Spot> spots = [];

    /// <summary>Collects the colliders of an object and all objects below it.</summary>
    public void Add(SceneObject at, int area = 0)
    {
        // Skip objects that can move, and everything attached to them.
        if (!at.IsActive || at.IsDying || at.Get<Body>() is { Enabled: true } || at.Get<CapsuleCharacter>() is not null) return;
        if (at.Get<NavArea>() is { Enabled: true } named)
        {
            if (named.IsIgnored) return;
            area = named.Index;
            areas[named.Area] = area;
        }
        foreach (var component in at.ComponentList)
        {
            if (component is not Collider { IsTrigger: false, Enabled: true, IsDying: false } collider) continue;
            var place = at.Transform;
            parts.Add(new Part(collider, place.Position, place.Scale, place.Rotation, area));
        }
        foreach (var child in at.ChildList) Add(child, area);
    }

    private void AddSolids(in Part part)
    {
        var (collider, position, scale, turn, area) = part;
        switch (collider)
        {
            case BoxCollider box:
                AddBox(Middle(), Vector3.Max(box.Size * scale / 2, new Vector3(0.0005f)), turn, area);
                break;
            case SphereCollider ball:
                AddRoundSolid(Middle(), ball.Radius * MathF.Max(scale.X, MathF.Max(scale.Y, scale.Z)), default, area);
                break;
            case CapsuleCollider capsule:
                var radius = capsule.Radius * MathF.Max(scale.X, scale.Z);
                AddRoundSolid(
                    Middle(), radius, Vector3.Transform(new Vector3(0, MathF.Max(capsule.Height * scale.Y / 2 - radius, 0), 0), turn),
                    area);
                break;
            case MeshCollider { Mesh: { } mesh }:
                var corners = Array.ConvertAll(
                    mesh.Vertices, vertex => Vector3.Transform((vertex.Position + collider.Center) * scale, turn) + position);
                for (var i = 0; i + 2 < mesh.Indices.Length; i += 3)
                    AddTriangle(corners[mesh.Indices[i]], corners[mesh.Indices[i + 1]], corners[mesh.Indices[i + 2]], area);
                break;
        }

        Vector3 Middle() => position + Vector3.Transform(collider.Center * scale, turn);
    }

    /// <summary>Calculates the ground from the collected colliders. Scenes with the same colliders share it.</summary>
    public Ground Bake()
    {
        foreach (var part in parts) AddSolids(part);
        var known = SharedGround.GetOrAdd(ComputeHash(), _ => new WeakReference<Ground>(null!));
        lock (known)
        {
            if (!known.TryGetTarget(out var ground)) known.SetTarget(ground = CreateGround());
            return ground;
        }
    }

    private string ComputeHash()
    {
        using var sum = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        sum.AppendData(MemoryMarshal.AsBytes<float>([slope, step, height, radius]));
        sum.AppendData(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(sides)));
        sum.AppendData(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan(solids)));
        return Convert.ToHexString(sum.GetHashAndReset()) + string.Join(',', areas.Select(area => $"{area.Key} {area.Value}"));
    }

    private Ground CreateGround()
    {
        MeasureGrid();
        var grid = new Ground(origin, cell, width, depth, areas);
        // Work row by row to save memory.
        for (var z = 0; z < depth; z++)
        {
            spots.Clear();
            Array.Fill(first, -1);
            foreach (ref readonly var solid in CollectionsMarshal.AsSpan(solids)) AddWalkableTops(solid, z);
            foreach (ref readonly var solid in CollectionsMarshal.AsSpan(solids)) Clear(solid, z);
            for (var x = 0; x < width; x++)
            {
                grid.BeginCell();
                for (var i = first[x]; i >= 0; i = spots[i].Next) grid.AddToCell(spots[i]);
            }
        }
        grid.Finish(step, SmallestIsland);
        return grid;
    }

    private void AddBox(Vector3 center, Vector3 halfSize, Quaternion rotation, int area)
    {
        var x = Vector3.Transform(Vector3.UnitX, rotation);
        var y = Vector3.Transform(Vector3.UnitY, rotation);
        var z = Vector3.Transform(Vector3.UnitZ, rotation);
        var start = sides.Count;
        AddPair(x, halfSize.X);
        AddPair(y, halfSize.Y);
        AddPair(z, halfSize.Z);
        var reach = Vector3.Abs(x) * halfSize.X + Vector3.Abs(y) * halfSize.Y + Vector3.Abs(z) * halfSize.Z;
        solids.Add(new Solid(start, sides.Count - start, center - reach, center + reach, area));

        void AddPair(Vector3 axis, float size)
        {
            AddSide(axis, Vector3.Dot(axis, center) + size);
            AddSide(-axis, size - Vector3.Dot(axis, center));
        }
    }

    /// <summary>Adds a sphere or a capsule.</summary>
    /// <param name="endOffset">The offset from the capsule's middle to the centre of each end. It is zero for a sphere.</param>
    private void AddRoundSolid(Vector3 center, float radius, Vector3 endOffset, int area)
    {
        var start = sides.Count;
        // Treat round sides as walls, not as ramps. Otherwise, characters would try to walk between two bushes that stand close together.
        foreach (var normal in Round)
            sides.Add(new Side(
                normal, Vector3.Dot(normal, center) + radius + MathF.Abs(Vector3.Dot(normal, endOffset)),
                normal is { X: 0, Z: 0 } ? 0 : 1));
        var reach = new Vector3(radius) + Vector3.Abs(endOffset);
        solids.Add(new Solid(start, sides.Count - start, center - reach, center + reach, area));
    }

    private void AddTriangle(Vector3 a, Vector3 b, Vector3 c, int area)
    {
        var normal = Maths.Normalize(Vector3.Cross(b - a, c - a));
        if (normal == default) return;
        var start = sides.Count;
        AddSide(normal, Vector3.Dot(normal, a));
        AddSide(-normal, -Vector3.Dot(normal, a));
        AddEdge(a, b);
        AddEdge(b, c);
        AddEdge(c, a);
        solids.Add(new Solid(start, sides.Count - start, Vector3.Min(a, Vector3.Min(b, c)), Vector3.Max(a, Vector3.Max(b, c)), area));

        void AddEdge(Vector3 from, Vector3 to)
        {
            var outward = Maths.Normalize(Vector3.Cross(to - from, normal));
            // Make each triangle slightly larger, so that there are no gaps between neighbouring triangles.
            AddSide(outward, Vector3.Dot(outward, from) + 0.001f);
        }
    }

    private void AddSide(Vector3 normal, float distance) =>
        // Keep characters away from walls, but not from ramps, because they must be able to walk onto a ramp.
        sides.Add(new Side(normal, distance, normal.Y >= flattest ? 0 : MathF.Sqrt(normal.X * normal.X + normal.Z * normal.Z)));

    private void MeasureGrid()
    {
        var min = new Vector3(float.MaxValue);
        var max = new Vector3(float.MinValue);
        foreach (var solid in solids)
        {
            min = Vector3.Min(min, solid.Min);
            max = Vector3.Max(max, solid.Max);
        }
        if (solids.Count == 0) min = max = default;
        origin = new Vector2(min.X, min.Z);
        cell = MathF.Max(FinestCell, MathF.Sqrt((max.X - min.X) * (max.Z - min.Z) / MostCells));
        width = (int)((max.X - min.X) / cell) + 1;
        depth = (int)((max.Z - min.Z) / cell) + 1;
        first = new int[width];
    }

    private void AddWalkableTops(in Solid solid, int row)
    {
        if (!IsInRow(solid, row, 0)) return;
        var (left, right) = GetCellRange(solid, 0);
        for (var x = left; x <= right; x++)
        {
            if (!IntersectsVerticalLine(solid, x, row, 0, out _, out var top, out var side) || side < 0) continue;
            var normal = sides[side].Normal;
            if (normal.Y >= flattest) AddSpot(x, new Spot(top, -normal.X / normal.Y, -normal.Z / normal.Y, solid.Area));
        }
    }

    private void AddSpot(int column, Spot spot)
    {
        var known = CollectionsMarshal.AsSpan(spots);
        for (var i = first[column]; i >= 0; i = known[i].Next)
        {
            if (MathF.Abs(known[i].Y - spot.Y) > 0.01f) continue;
            if (spot.Area > known[i].Area) known[i].Area = spot.Area;
            return;
        }
        spot.Next = first[column];
        first[column] = spots.Count;
        spots.Add(spot);
    }

    /// <summary>Removes the ground that is inside a solid, or too close to it for a character.</summary>
    private void Clear(in Solid solid, int row)
    {
        if (!IsInRow(solid, row, radius)) return;
        var known = CollectionsMarshal.AsSpan(spots);
        var (left, right) = GetCellRange(solid, radius);
        for (var x = left; x <= right; x++)
        {
            ref var link = ref first[x];
            while (link >= 0)
            {
                ref var spot = ref known[link];
                if (IsBlockedBy(solid, x, row, spot.Y)) link = spot.Next;
                else link = ref spot.Next;
            }
        }
    }

    private bool IsBlockedBy(in Solid solid, int x, int z, float groundHeight)
    {
        if (solid.Max.Y <= groundHeight + 0.01f || solid.Min.Y >= groundHeight + height) return false;
        // Low obstacles block only the ground below them. Higher ones also block the ground around them.
        return IntersectsVerticalLine(solid, x, z, radius, out var bottom, out var top, out _) && IsBetween(step + radius * rise)
            || IntersectsVerticalLine(solid, x, z, cell / 2, out bottom, out top, out _) && IsBetween(step + cell / 2 * rise)
            || IntersectsVerticalLine(solid, x, z, 0, out bottom, out top, out _) && IsBetween(0.01f);

        bool IsBetween(float allowed) => top > groundHeight + allowed && bottom < groundHeight + height;
    }

    private bool IsInRow(in Solid solid, int row, float margin) =>
        row >= (int)((solid.Min.Z - margin - origin.Y) / cell) && row <= (int)((solid.Max.Z + margin - origin.Y) / cell);

    private (int Left, int Right) GetCellRange(in Solid solid, float margin) => (
        Math.Max((int)((solid.Min.X - margin - origin.X) / cell), 0),
        Math.Min((int)((solid.Max.X + margin - origin.X) / cell), width - 1));

    /// <summary>Finds where the vertical line through a grid cell enters and leaves a solid.</summary>
    /// <param name="margin">How far the solid is widened, in units.</param>
    /// <param name="topSide">The index of the side through which the line leaves the solid at the top, or -1 if there is none.</param>
    private bool IntersectsVerticalLine(in Solid solid, int x, int z, float margin, out float bottom, out float top, out int topSide)
    {
        var at = new Vector2(origin.X + (x + 0.5f) * cell, origin.Y + (z + 0.5f) * cell);
        (bottom, top, topSide) = (solid.Min.Y - 0.001f, solid.Max.Y + 0.001f, -1);
        var around = CollectionsMarshal.AsSpan(sides).Slice(solid.Start, solid.Count);
        for (var i = 0; i < around.Length; i++)
        {
            ref readonly var side = ref around[i];
            var left = side.Distance + margin * side.Growth - side.Normal.X * at.X - side.Normal.Z * at.Y;
            if (side.Normal.Y > 0.0001f)
            {
                var y = left / side.Normal.Y;
                if (y >= top) continue;
                top = y;
                topSide = solid.Start + i;
            }
            else if (side.Normal.Y < -0.0001f) bottom = MathF.Max(bottom, left / side.Normal.Y);
            else if (left < 0) return false;
        }
        return bottom <= top + 0.0005f;
    }

    /// <summary>Returns the directions from the centre of a cube to its 26 sides, edges and corners.</summary>
    private static Vector3[] CreateCubeDirections()
    {
        var normals = new List<Vector3>();
        for (var x = -1; x <= 1; x++)
            for (var y = -1; y <= 1; y++)
                for (var z = -1; z <= 1; z++)
                    if ((x, y, z) != (0, 0, 0)) normals.Add(Vector3.Normalize(new Vector3(x, y, z)));
        return [.. normals];
    }

    private readonly record struct Part(Collider Collider, Vector3 Position, Vector3 Scale, Quaternion Turn, int Area);

    /// <summary>A plane that limits a solid.</summary>
    /// <param name="Growth">How far the plane moves outwards when the solid is widened by one unit.</param>
    private readonly record struct Side(Vector3 Normal, float Distance, float Growth);

    private readonly record struct Solid(int Start, int Count, Vector3 Min, Vector3 Max, int Area);

    /// <summary>A piece of ground in a grid cell, with its height in the middle and its slope along x and z.</summary>
    internal struct Spot(float y, float riseX, float riseZ, int area)
    {
        public float Y = y;
        public float RiseX = riseX;
        public float RiseZ = riseZ;
        public int Area = area;
        public int Next = -1;
    }
}
