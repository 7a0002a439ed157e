using System.Numerics;

namespace Engine;

/// <summary>Functions for numbers and vectors.</summary>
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

    public static float Lerp(float from, float to, float amount) => from + (to - from) * Math.Clamp(amount, 0, 1);

    public static Vector2 Lerp(Vector2 from, Vector2 to, float amount) => Vector2.Lerp(from, to, Math.Clamp(amount, 0, 1));

    public static Vector3 Lerp(Vector3 from, Vector3 to, float amount) => Vector3.Lerp(from, to, Math.Clamp(amount, 0, 1));

    /// <summary>Returns where a value lies between two others, from 0 at the first to 1 at the second.</summary>
    public static float InverseLerp(float from, float to, float value) => from == to ? 0 : Math.Clamp((value - from) / (to - from), 0, 1);

    public static float MoveTowards(float from, float to, float maxChange) =>
        MathF.Abs(to - from) <= maxChange ? to : from + MathF.Sign(to - from) * maxChange;

    public static Vector3 MoveTowards(Vector3 from, Vector3 to, float maxChange)
    {
        var way = to - from;
        var distance = way.Length();
        return distance <= maxChange || distance == 0 ? to : from + way / distance * maxChange;
    }

    /// <summary>Returns whether two rectangles overlap. Each one is given by its centre and half its size.</summary>
    public static bool DoOverlap(Vector2 center, Vector2 halfSize, Vector2 otherCenter, Vector2 otherHalfSize)
    {
        var way = Vector2.Abs(center - otherCenter);
        return way.X < halfSize.X + otherHalfSize.X && way.Y < halfSize.Y + otherHalfSize.Y;
    }

    /// <summary>Returns whether two positions are so close that no difference is visible.</summary>
    public static bool AreClose(Vector3 a, Vector3 b) => Vector3.DistanceSquared(a, b) < 1e-10f;

    /// <summary>Moves a value smoothly towards a target.</summary>
    /// <param name="velocity">The current speed, which the caller must pass to the next call.</param>
    /// <param name="smoothTime">The approximate duration of the movement, in seconds.</param>
    public static float SmoothDamp(
        float from, float to, ref float velocity, float smoothTime, float deltaSeconds, float maxSpeed = float.PositiveInfinity)
    {
        if (deltaSeconds <= 0) return from;
        smoothTime = MathF.Max(0.0001f, smoothTime);
        var omega = 2 / smoothTime;
        var x = omega * deltaSeconds;
        var decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
        var change = Math.Clamp(from - to, -maxSpeed * smoothTime, maxSpeed * smoothTime);
        var target = from - change;
        var push = (velocity + omega * change) * deltaSeconds;
        velocity = (velocity - omega * push) * decay;
        var result = target + (change + push) * decay;
        if (to - from > 0 != result > to) return result;
        velocity = 0;
        return to;
    }

    public static Vector3 SmoothDamp(Vector3 from, Vector3 to, ref Vector3 velocity, float smoothTime, float deltaSeconds) => new(
        SmoothDamp(from.X, to.X, ref velocity.X, smoothTime, deltaSeconds),
        SmoothDamp(from.Y, to.Y, ref velocity.Y, smoothTime, deltaSeconds),
        SmoothDamp(from.Z, to.Z, ref velocity.Z, smoothTime, deltaSeconds));

    /// <summary>Moves an angle in degrees smoothly towards another one, in the shorter direction.</summary>
    public static float SmoothDampAngle(float from, float to, ref float velocity, float smoothTime, float deltaSeconds) =>
        SmoothDamp(from, from + Angle.GetShortestTurn(from, to), ref velocity, smoothTime, deltaSeconds);
}
