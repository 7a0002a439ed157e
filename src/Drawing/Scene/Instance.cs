using System.Numerics;
using System.Runtime.InteropServices;
using Engine;

namespace Drawing;

/// <summary>The data of one copy of a mesh, in the format for the graphics card.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct Instance
{
    public const int Size = 64;

    public Vector4 PlaceX;
    public Vector4 PlaceY;
    public Vector4 PlaceZ;
    public uint Tint;
    public uint Glow;
    public uint Rim;

    /// <summary>The width of the outline around the copy.</summary>
    public float Outline;

    public Instance(in Matrix4x4 place, uint tint)
    {
        PlaceX = new Vector4(place.M11, place.M21, place.M31, place.M41);
        PlaceY = new Vector4(place.M12, place.M22, place.M32, place.M42);
        PlaceZ = new Vector4(place.M13, place.M23, place.M33, place.M43);
        Tint = tint;
    }

    public Instance(Model model) : this(model.Transform.Matrix, model.Color.Rgba)
    {
        Glow = model.Glow.Rgba;
        Rim = model.Rim.Rgba;
    }

    /// <summary>Returns a more transparent version of the copy.</summary>
    public Instance ReduceOpacity(float factor) => this with { Tint = Tint & 0xffffff | (uint)((Tint >> 24) * factor) << 24 };
}
