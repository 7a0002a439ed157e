using System.Numerics;

namespace Engine;

/// <summary>Converts between rotations and angles in degrees.</summary>
public static class Angle
{
    public const float ToRadians = MathF.PI / 180;
    public const float ToDegrees = 180 / MathF.PI;

    public static Quaternion ToRotation(Vector3 angles) => ToRotation(angles.X, angles.Y, angles.Z);

    public static Quaternion ToRotation(float pitch, float yaw, float roll) =>
        Quaternion.CreateFromYawPitchRoll(yaw * ToRadians, pitch * ToRadians, roll * ToRadians);

    public static Quaternion YawToRotation(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitY, degrees * ToRadians);

    /// <summary>Returns the yaw of a direction in degrees, ignoring how steep the direction is.</summary>
    public static float GetYaw(Vector3 direction) => MathF.Atan2(direction.X, direction.Z) * ToDegrees;

    /// <summary>Returns the pitch, yaw and roll of a rotation, each from 0 to 360 degrees.</summary>
    public static Vector3 ToAngles(Quaternion rotation)
    {
        var sine = 2 * (rotation.W * rotation.X - rotation.Y * rotation.Z);
        float pitch, yaw, roll;
        if (MathF.Abs(sine) > 0.99999f)
        {
            // When looking straight up or down, yaw and roll turn around the same axis. Return the whole angle as yaw.
            pitch = MathF.CopySign(90, sine);
            yaw = 2 * MathF.Atan2(rotation.Y, rotation.W) * ToDegrees;
            roll = 0;
        }
        else
        {
            pitch = MathF.Asin(sine) * ToDegrees;
            yaw = MathF.Atan2(2 * (rotation.W * rotation.Y + rotation.Z * rotation.X),
                1 - 2 * (rotation.X * rotation.X + rotation.Y * rotation.Y)) * ToDegrees;
            roll = MathF.Atan2(2 * (rotation.W * rotation.Z + rotation.X * rotation.Y),
                1 - 2 * (rotation.X * rotation.X + rotation.Z * rotation.Z)) * ToDegrees;
        }
        return new Vector3(WrapTo360(pitch), WrapTo360(yaw), WrapTo360(roll));
    }

    /// <summary>Returns the rotation that faces a direction.</summary>
    public static Quaternion Look(Vector3 forward) => Look(forward, Vector3.UnitY);

    public static Quaternion Look(Vector3 forward, Vector3 up)
    {
        var z = Maths.Normalize(forward);
        if (z == default) return Quaternion.Identity;
        var x = Maths.Normalize(Vector3.Cross(up, z));
        if (x == default) x = Maths.Normalize(Vector3.Cross(MathF.Abs(z.Y) > 0.5f ? Vector3.UnitZ : Vector3.UnitY, z));
        var y = Vector3.Cross(z, x);
        return Quaternion.CreateFromRotationMatrix(new Matrix4x4(x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, 0, 0, 0, 1));
    }

    /// <summary>Returns the angle between two rotations, from 0 to 180 degrees.</summary>
    public static float GetAngleBetween(Quaternion a, Quaternion b) =>
        2 * MathF.Acos(Math.Clamp(MathF.Abs(Quaternion.Dot(a, b)), 0, 1)) * ToDegrees;

    /// <summary>Turns a rotation towards another one, but not further than the given number of degrees.</summary>
    public static Quaternion TurnTowards(Quaternion from, Quaternion to, float maxDegrees)
    {
        var angle = GetAngleBetween(from, to);
        return angle <= maxDegrees ? to : Quaternion.Slerp(from, to, maxDegrees / angle);
    }

    /// <summary>Returns the same angle in the range from 0 to 360 degrees.</summary>
    public static float WrapTo360(float degrees)
    {
        degrees %= 360;
        return degrees < 0 ? degrees + 360 : degrees;
    }

    /// <summary>Returns the shortest turn from one angle to another, from -180 to 180 degrees.</summary>
    public static float GetShortestTurn(float from, float to)
    {
        var difference = WrapTo360(to - from);
        return difference > 180 ? difference - 360 : difference;
    }
}
