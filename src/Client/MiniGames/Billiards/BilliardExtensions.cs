namespace Client;

/// <summary>Converts positions on the flat billiards table from three to two dimensions.</summary>
internal static class BilliardExtensions
{
    public static Vector2 Flat(this Vector3 point) => new(point.X, point.Y);
}
