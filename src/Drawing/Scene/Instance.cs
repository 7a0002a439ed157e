using System.Numerics;
using System.Runtime.InteropServices;
using Engine;

namespace Drawing;

/// <summary>One model as the shader gets it: the columns of its matrix, its tint and its glow.</summary>
[StructLayout(LayoutKind.Sequential)]
internal readonly struct Instance(in Matrix4x4 matrix, Vector4 color, Vector4 glow)
{
    public const int Size = 5 * 16;

    public readonly Vector4 X = new(matrix.M11, matrix.M21, matrix.M31, matrix.M41);
    public readonly Vector4 Y = new(matrix.M12, matrix.M22, matrix.M32, matrix.M42);
    public readonly Vector4 Z = new(matrix.M13, matrix.M23, matrix.M33, matrix.M43);
    public readonly Vector4 Color = color;
    public readonly Vector4 Glow = glow;

    public Instance(Model model) : this(model.Transform.Matrix, model.Color.Vector, model.Glow.Vector) { }
}
