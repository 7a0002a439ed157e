using System.Numerics;

namespace Engine;

/// <summary>
/// Small functions for numbers and vectors. Interpolation never goes beyond the two given values, and a normalised zero vector stays zero.
/// </summary>
public static class Maths
{
    public static Vector3 Normalize(Vector3 v)
    {
        var length = v.Length();
        return length > 1e-5f ? v / length : default;
    }

    public static Vector2 Normalize(Vector2 v)
    {
        var length = v.Length();
        return length > 1e-5f ? v / length : default;
    }

    public static float Lerp(float from, float to, float share) => from + (to - from) * Math.Clamp(share, 0, 1);

    public static Vector2 Lerp(Vector2 from, Vector2 to, float share) => Vector2.Lerp(from, to, Math.Clamp(share, 0, 1));

    public static Vector3 Lerp(Vector3 from, Vector3 to, float share) => Vector3.Lerp(from, to, Math.Clamp(share, 0, 1));

    /// <summary>Returns where a value lies between two others, from 0 at the first to 1 at the second.</summary>
    public static float InverseLerp(float from, float to, float value) => from == to ? 0 : Math.Clamp((value - from) / (to - from), 0, 1);

    public static float MoveTowards(float from, float to, float atMost) =>
        MathF.Abs(to - from) <= atMost ? to : from + MathF.Sign(to - from) * atMost;

    public static Vector3 MoveTowards(Vector3 from, Vector3 to, float atMost)
    {
        var way = to - from;
        var distance = way.Length();
        return distance <= atMost || distance == 0 ? to : from + way / distance * atMost;
    }

    /// <summary>Returns whether two rectangles overlap. Each one is given by its centre and half of its size.</summary>
    public static bool Overlap(Vector2 middle, Vector2 half, Vector2 otherMiddle, Vector2 otherHalf)
    {
        var way = Vector2.Abs(middle - otherMiddle);
        return way.X < half.X + otherHalf.X && way.Y < half.Y + otherHalf.Y;
    }

    /// <summary>Returns whether two positions are so close that no difference is visible.</summary>
    public static bool Near(Vector3 a, Vector3 b) => Vector3.DistanceSquared(a, b) < 1e-10f;

    /// <summary>
    /// Moves a value towards a target smoothly, like a damped spring. The caller must keep the velocity for the next call.
    /// </summary>
    public static float SmoothDamp(
        float from, float to, ref float velocity, float smoothTime, float delta, float maxSpeed = float.PositiveInfinity)
    {
        if (delta <= 0) return from;
        smoothTime = MathF.Max(0.0001f, smoothTime);
        var omega = 2 / smoothTime;
        var x = omega * delta;
        var decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
        var change = Math.Clamp(from - to, -maxSpeed * smoothTime, maxSpeed * smoothTime);
        var target = from - change;
        var push = (velocity + omega * change) * delta;
        velocity = (velocity - omega * push) * decay;
        var result = target + (change + push) * decay;
        if (to - from > 0 != result > to) return result;
        velocity = 0;
        return to;
    }

    public static Vector3 SmoothDamp(Vector3 from, Vector3 to, ref Vector3 velocity, float smoothTime, float delta) => new(
        SmoothDamp(from.X, to.X, ref velocity.X, smoothTime, delta),
        SmoothDamp(from.Y, to.Y, ref velocity.Y, smoothTime, delta),
        SmoothDamp(from.Z, to.Z, ref velocity.Z, smoothTime, delta));

    /// <summary>
    /// Works like <see cref="SmoothDamp(float, float, ref float, float, float, float)"/>, but for angles in degrees. It turns in the
    /// shorter direction.
    /// </summary>
    public static float SmoothDampAngle(float from, float to, ref float velocity, float smoothTime, float delta) =>
        SmoothDamp(from, from + Angle.Difference(from, to), ref velocity, smoothTime, delta);
}
