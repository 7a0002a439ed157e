namespace DefProto;

/// <summary>A position or direction in a message. A missing value counts as zero.</summary>
public sealed partial class Vector3
{
    public static implicit operator System.Numerics.Vector3(Vector3? told) => told is null ? default : new(told.X, told.Y, told.Z);

    public static implicit operator Vector3(System.Numerics.Vector3 point) => new() { X = point.X, Y = point.Y, Z = point.Z };
}
