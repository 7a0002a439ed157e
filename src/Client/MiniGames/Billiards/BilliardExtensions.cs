namespace Client;

/// <summary>Converts positions on the billiards table to two dimensions, because all balls lie at the same depth.</summary>
internal static class BilliardExtensions
{
    public static Vector2 Flat(this Vector3 point) => new(point.X, point.Y);
}
