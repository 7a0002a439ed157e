namespace DefProto;

/// <summary>A turn on the wire. What nobody has filled in reads as no turn.</summary>
public sealed partial class Vector4
{
    public static implicit operator System.Numerics.Quaternion(Vector4? told) =>
        told is null ? System.Numerics.Quaternion.Identity : new(told.X, told.Y, told.Z, told.W);

    public static implicit operator Vector4(System.Numerics.Quaternion turn) => new() { X = turn.X, Y = turn.Y, Z = turn.Z, W = turn.W };
}
