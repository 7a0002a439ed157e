namespace DefProto;

/// <summary>A rotation in a message. A missing value counts as no rotation.</summary>
public sealed partial class Vector4
{
    public static implicit operator System.Numerics.Quaternion(Vector4? told) =>
        told is null ? System.Numerics.Quaternion.Identity : new(told.X, told.Y, told.Z, told.W);

    public static implicit operator Vector4(System.Numerics.Quaternion turn) => new() { X = turn.X, Y = turn.Y, Z = turn.Z, W = turn.W };
}
