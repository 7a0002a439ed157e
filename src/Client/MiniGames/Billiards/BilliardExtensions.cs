namespace Client;

/// <summary>The table is flat: places on it need no depth.</summary>
internal static class BilliardExtensions
{
    public static Vector2 Flat(this Vector3 point) => new(point.X, point.Y);
}
