using DefProto;

namespace Client;

/// <summary>Vectors as messages carry them.</summary>
internal static class BilliardExtensions
{
    public static System.Numerics.Vector3 ToVector(this DefProto.Vector3? told) => told is null ? default : new(told.X, told.Y, told.Z);

    public static Quaternion ToQuaternion(this Vector4? told) => told is null ? Quaternion.Identity : new Quaternion(told.X, told.Y, told.Z, told.W);

    public static DefProto.Vector3 ToMessage(this System.Numerics.Vector3 vector) => new() { X = vector.X, Y = vector.Y, Z = vector.Z };

    public static Vector4 ToMessage(this Quaternion turn) => new() { X = turn.X, Y = turn.Y, Z = turn.Z, W = turn.W };

    public static System.Numerics.Vector2 Flat(this System.Numerics.Vector3 point) => new(point.X, point.Y);
}
