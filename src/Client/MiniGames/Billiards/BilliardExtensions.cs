namespace Client;

/// <summary>Converts three-dimensional points to two-dimensional ones, because billiard balls stay at the same height.</summary>
internal static class BilliardExtensions
{
    public static Vector2 DropZ(this Vector3 point) => new(point.X, point.Y);
}
