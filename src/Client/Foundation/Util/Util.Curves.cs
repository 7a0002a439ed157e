using System.Numerics;

namespace Client;

public static partial class Util
{
    /// <summary>Returns a point on a curve that bends towards the middle point.</summary>
    /// <param name="t">The position on the curve, from 0 at the start to 1 at the end.</param>
    public static Vector3 GetCurvePos(Vector3 start, Vector3 middle, Vector3 end, float t) =>
        Maths.Lerp(Maths.Lerp(start, middle, t), Maths.Lerp(middle, end, t), t);

    /// <summary>Returns the value at a given time on a curve that consists of straight lines.</summary>
    /// <param name="corners">The points that the lines connect, each with a time and a value.</param>
    public static float SampleCurve(Vector2[] corners, float time)
    {
        for (var i = 1; i < corners.Length; i++)
        {
            var (from, to) = (corners[i - 1], corners[i]);
            if (time <= to.X) return Maths.Lerp(from.Y, to.Y, Maths.InverseLerp(from.X, to.X, time));
        }
        return corners.Length > 0 ? corners[^1].Y : Math.Clamp(time, 0, 1);
    }

    /// <summary>Returns a point on the Bézier curve that is defined by the given control points.</summary>
    public static Vector3 Bezier_interpolation_func(float t, IReadOnlyList<Vector3> points, int count)
    {
        var sum = Vector3.Zero;
        for (var i = 0; i < count; i++)
            sum += points[i] * (float)(calc_combination_number(count - 1, i) * Math.Pow(1 - t, count - 1 - i) * Math.Pow(t, i));
        return sum;
    }

    /// <summary>Returns the number of ways to choose k of n items.</summary>
    public static ulong calc_combination_number(int n, int k)
    {
        var row = new ulong[n + 1];
        row[0] = 1;
        for (var i = 1; i <= n; i++)
            for (var j = i; j > 0; j--) row[j] += row[j - 1];
        return row[k];
    }

    public static List<Vector3> Draw_bezier_curves(IReadOnlyList<Vector3> points, int count, float step)
    {
        var curve = new List<Vector3>();
        for (var t = 0f; t <= 1; t += step)
        {
            curve.Add(Bezier_interpolation_func(t, points, count));
            if (count < 2) break;
        }
        return curve;
    }

    /// <summary>
    /// Returns a curve from <paramref name="mid"/> to <paramref name="end"/> that bends towards <paramref name="start"/>.
    /// </summary>
    public static List<Vector2> Beizier_2d_fun(Vector2 start, Vector2 mid, Vector2 end, int segments)
    {
        var curve = new List<Vector2> { mid };
        for (var i = 1; i < segments; i++)
        {
            var a = 1f / segments * i;
            var b = 1 - a;
            curve.Add(mid * b * b + start * 2 * a * b + end * a * a);
        }
        curve.Add(end);
        return curve;
    }

    /// <summary>Turns a rotation smoothly towards another one. Call this in every frame.</summary>
    /// <param name="deriv">The current speed. Pass the same variable each time.</param>
    public static Quaternion SmoothDamp(Quaternion rotation, Quaternion target, ref Vector4 deriv, float time)
    {
        var delta = World.Current.Time.Delta;
        if (delta <= float.Epsilon) return rotation;
        if (Quaternion.Dot(rotation, target) <= 0) target = Quaternion.Negate(target);
        var next = Vector4.Normalize(new Vector4(
            Maths.SmoothDamp(rotation.X, target.X, ref deriv.X, time, delta),
            Maths.SmoothDamp(rotation.Y, target.Y, ref deriv.Y, time, delta),
            Maths.SmoothDamp(rotation.Z, target.Z, ref deriv.Z, time, delta),
            Maths.SmoothDamp(rotation.W, target.W, ref deriv.W, time, delta)));
        deriv -= next * Vector4.Dot(deriv, next);
        return new Quaternion(next.X, next.Y, next.Z, next.W);
    }
}
