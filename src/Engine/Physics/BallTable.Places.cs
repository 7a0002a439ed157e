using System.Numerics;

namespace Engine;

/// <summary>The size of the billiard table, the positions of its balls, and calculations of where a ball would go.</summary>
public sealed partial class BallTable
{
    private const float Corner = 0.5f;
    private const float Side = 0.37f;
    private const float Unevenness = 0.025f;

    // The places in the rack, by row and column. The last three are always for balls 1, 15 and 8.
    private static readonly (int Row, int Column)[] RackPlaces =
        [(0, 0), (1, 0), (1, 1), (2, 0), (2, 2), (3, 0), (3, 1), (3, 2), (3, 3), (4, 1), (4, 2), (4, 3), (4, 0), (4, 4), (2, 1)];

    /// <summary>The centre of the billiard table's playing surface.</summary>
    public static Vector2 Center { get; } = new(0, -0.7f);

    public static Vector2 HalfSize { get; } = new(2.4f, 4.8f);

    /// <summary>The position of the ball at the front of the rack.</summary>
    public static Vector2 RackPosition { get; } = new(0, 1.6f);

    /// <summary>The y coordinate of the line from which the first shot is played.</summary>
    public const float BreakLine = -3.395f;

    /// <summary>The centre of each pocket, and the distance from the centre at which a ball falls in.</summary>
    public static (Vector2 Place, float Width)[] Pockets { get; } = [.. FindPockets()];

    public static (Vector2 From, Vector2 To)[] Cushions { get; } = [.. FindCushions()];

    /// <summary>Arranges all balls for the first shot. The same seed always gives the same positions.</summary>
    public void RackBalls(int seed)
    {
        // A Random with a seed returns the same numbers on every player's machine.
        var random = new Random(seed);
        var free = RackPlaces.ToList();
        for (var ball = 1; ball < Count; ball++)
        {
            var drawn = random.Next(0, ball < 10 ? free.Count - 4 : free.Count - 1);
            var slot = ball switch
            {
                1 => free.Count - 3,
                8 => free.Count - 1,
                9 => free.Count - 2,
                _ => drawn,
            };
            var (row, column) = free[slot];
            free.RemoveAt(slot);
            PlaceBall(ball, RackPosition + Radius * new Vector2(row - 2 * column, 1.8f * row));
        }
        // Move each ball a little. In a perfect rack, a straight first shot may send fewer than four balls to a cushion, which is a foul.
        for (var ball = 1; ball < Count; ball++)
            Balls[ball].Position += Unevenness * new Vector2(random.NextSingle() * 2 - 1, random.NextSingle() * 2 - 1);
        PlaceBall(0, new Vector2(0, BreakLine));
    }

    /// <summary>Puts a ball on the table, at rest.</summary>
    public void PlaceBall(int ballNumber, Vector2 position)
    {
        Balls[ballNumber].Position = position;
        Balls[ballNumber].IsOnTable = true;
        Balls[ballNumber].Stop();
    }

    public bool IsFreeForWhiteBall(Vector2 position)
    {
        for (var i = 1; i < Count; i++)
            if (Balls[i].IsOnTable && Vector2.Distance(Balls[i].Position, position) < 2 * Radius) return false;
        return true;
    }

    /// <summary>Returns a free place for the white ball, at the centre of the table or on the line for the first shot.</summary>
    public Vector2 FindWhiteBallPosition(bool atCenter)
    {
        var spot = new Vector2(0, atCenter ? Center.Y : BreakLine);
        while (!IsFreeForWhiteBall(spot) && spot.X > -HalfSize.X) spot.X -= 0.1f;
        return spot;
    }

    /// <summary>Returns how far a ball can roll in a straight line until it touches something.</summary>
    /// <param name="touchedBall">The number of the ball that it would touch, or -1 for a cushion or a pocket.</param>
    public float FindFirstContact(Vector2 from, Vector2 direction, out int touchedBall, int movingBall = 0)
    {
        touchedBall = -1;
        var nearest = HalfSize.Length() * 2;
        for (var i = 0; i < Count; i++)
        {
            if (i == movingBall
                || !Balls[i].IsOnTable
                || GetDistanceToRange(from, direction, Balls[i].Position, 2 * Radius) is not { } distance
                || distance >= nearest)
                continue;
            (nearest, touchedBall) = (distance, i);
        }
        foreach (var (a, b) in Cushions)
        {
            if (Vector2.Dot(GetClosestPoint(a, b, from) - from, direction) < 0 && Vector2.Dot(b - from, direction) < 0
                && Vector2.Dot(a - from, direction) < 0)
                continue;
            if (GetDistanceToCushion(from, direction, a, b) is not { } distance || distance >= nearest) continue;
            (nearest, touchedBall) = (distance, -1);
        }
        foreach (var (place, width) in Pockets)
            if (GetDistanceToRange(from, direction, place, width) is { } distance && distance < nearest)
                (nearest, touchedBall) = (distance, -1);
        return nearest;
    }

    private static float? GetDistanceToCushion(Vector2 from, Vector2 direction, Vector2 cushionStart, Vector2 cushionEnd)
    {
        var nearest = float.MaxValue;
        var along = Vector2.Normalize(cushionEnd - cushionStart);
        var normal = new Vector2(-along.Y, along.X);
        if (Vector2.Dot(from - cushionStart, normal) < 0) normal = -normal;
        var speed = -Vector2.Dot(direction, normal);
        if (speed > 1e-6f)
        {
            var distance = (Vector2.Dot(from - cushionStart, normal) - Radius) / speed;
            var place = Vector2.Dot(from + direction * distance - cushionStart, along);
            if (distance >= 0 && place >= 0 && place <= Vector2.Distance(cushionStart, cushionEnd)) nearest = distance;
        }
        nearest = MathF.Min(nearest, GetDistanceToRange(from, direction, cushionStart, Radius) ?? nearest);
        nearest = MathF.Min(nearest, GetDistanceToRange(from, direction, cushionEnd, Radius) ?? nearest);
        return nearest < float.MaxValue ? nearest : null;
    }

    /// <summary>
    /// Returns how far a point can move in a direction until it is within range of another point, or null if it never is.
    /// </summary>
    private static float? GetDistanceToRange(Vector2 from, Vector2 direction, Vector2 point, float range)
    {
        var along = Vector2.Dot(point - from, direction);
        var aside = (point - from).LengthSquared() - along * along;
        if (along <= 0 || aside >= range * range) return null;
        return MathF.Max(0, along - MathF.Sqrt(range * range - aside));
    }

    private static IEnumerable<(Vector2, float)> FindPockets()
    {
        for (var y = 1; y >= -1; y--)
            for (var x = -1; x <= 1; x += 2)
                yield return y == 0
                    ? (Center + new Vector2(x * (HalfSize.X + 0.22f), 0), 0.32f)
                    : (Center + new Vector2(x * (HalfSize.X + 0.08f), y * (HalfSize.Y + 0.08f)), 0.37f);
    }

    private static IEnumerable<(Vector2, Vector2)> FindCushions()
    {
        for (var x = -1; x <= 1; x += 2)
        {
            for (var y = -1; y <= 1; y += 2)
            {
                // Each quarter of the table has half a long cushion, and three slanted cushion ends next to the pockets.
                var (near, far) = (At(HalfSize.X, Side), At(HalfSize.X, HalfSize.Y - Corner));
                yield return (near, far);
                yield return (near, At(HalfSize.X + 0.35f, Side - 0.08f));
                yield return (far, At(HalfSize.X + 0.4f, HalfSize.Y - Corner + 0.3f));
                yield return (At(HalfSize.X - Corner, HalfSize.Y), At(HalfSize.X - Corner + 0.3f, HalfSize.Y + 0.4f));

                Vector2 At(float across, float along) => Center + new Vector2(x * across, y * along);
            }
        }
        for (var y = -1; y <= 1; y += 2)
            yield return (
                Center + new Vector2(Corner - HalfSize.X, y * HalfSize.Y), Center + new Vector2(HalfSize.X - Corner, y * HalfSize.Y));
    }
}
