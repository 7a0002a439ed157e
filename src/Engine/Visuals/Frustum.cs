using System.Numerics;

namespace Engine;

/// <summary>The part of the world that a camera sees. It is used to skip objects outside it.</summary>
public readonly struct Frustum
{
    // The six planes around the visible part of the world. The values of the first four are stored together, so that one calculation tests
    // all four.
    private readonly Vector4 x, y, z, w;
    private readonly Vector4 near, far;

    /// <param name="matrix">Converts world coordinates to positions in the picture, which are from -1 to 1 on all axes.</param>
    public Frustum(in Matrix4x4 matrix)
    {
        var m = Matrix4x4.Transpose(matrix);
        var (right, up, ahead, share) = (GetRow(m, 0), GetRow(m, 1), GetRow(m, 2), GetRow(m, 3));
        var (a, b, c, d) = (
            NormalizePlane(share + right), NormalizePlane(share - right), NormalizePlane(share + up), NormalizePlane(share - up));
        x = new Vector4(a.X, b.X, c.X, d.X);
        y = new Vector4(a.Y, b.Y, c.Y, d.Y);
        z = new Vector4(a.Z, b.Z, c.Z, d.Z);
        w = new Vector4(a.W, b.W, c.W, d.W);
        near = NormalizePlane(share + ahead);
        far = NormalizePlane(share - ahead);
    }

    /// <summary>Returns whether a sphere may be visible.</summary>
    public bool IsInView(Vector3 center, float radius)
    {
        var distances = x * center.X + y * center.Y + z * center.Z + w + new Vector4(radius);
        return Vector4.Min(distances, Vector4.Zero) == Vector4.Zero
            && Vector4.Dot(near, new Vector4(center, 1)) > -radius
            && Vector4.Dot(far, new Vector4(center, 1)) > -radius;
    }

    /// <summary>Returns whether a moving sphere may become visible.</summary>
    /// <param name="movement">The distance and direction in which the sphere moves.</param>
    public bool IsInView(Vector3 center, float radius, Vector3 movement)
    {
        var start = x * center.X + y * center.Y + z * center.Z + w;
        var nearest = Vector4.Max(start, start + x * movement.X + y * movement.Y + z * movement.Z) + new Vector4(radius);
        return Vector4.Min(nearest, Vector4.Zero) == Vector4.Zero && Sees(near) && Sees(far);

        bool Sees(Vector4 plane) =>
            Vector4.Dot(plane, new Vector4(center, 1)) + MathF.Max(Vector4.Dot(plane, new Vector4(movement, 0)), 0) > -radius;
    }

    private static Vector4 GetRow(in Matrix4x4 matrix, int rowIndex) =>
        new(matrix[rowIndex, 0], matrix[rowIndex, 1], matrix[rowIndex, 2], matrix[rowIndex, 3]);

    private static Vector4 NormalizePlane(Vector4 plane) => plane / new Vector3(plane.X, plane.Y, plane.Z).Length();
}
