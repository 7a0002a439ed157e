namespace Client;

/// <summary>Drops the height from billiard positions, because the balls never leave the table's surface.</summary>
internal static class BilliardExtensions
{
    public static Vector2 DropZ(this Vector3 point) => new(point.X, point.Y);
}
